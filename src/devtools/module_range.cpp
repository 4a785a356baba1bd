#include "abilities/support/support_power_controller.h"
#include "battle/mission_config_service.h"
#include "battle/support_service.h"
#include "combat/battle_stage.h"
#include "combat/player_command.h"
#include "foundation/cameras/skybox.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"

/// A firing range for modules and support powers: the ship has all the power and all the points that it wants, and its
/// targets do not shoot.
class ModuleRange : public Component {
public:
    std::string playerShip, sky;
    std::vector<std::string> modules;
    /// The records of the ships that lie in a row across the bow.
    std::vector<std::string> targets;
    /// How far away the targets lie, in units.
    float distance = 60;
    /// What is aimed goes to the first target after so many seconds; 0 leaves it to whoever holds the mouse.
    float picksAfter = 0;
    /// A power that is called to the first target as soon as the battle has begun; empty is none.
    std::string support;

    void fields(Fields& f) override {
        f("playerShip", playerShip);
        f("sky", sky);
        f("modules", modules);
        f("targets", targets);
        f("distance", distance);
        f("picksAfter", picksAfter);
        f("support", support);
    }

    void onStart() override {
        constexpr float gap = 45, middle = 0.5f;
        setSky(*this, sky);
        MissionConfigService::instance()->missionConfig.skipAllIntro = true;
        Ship ship = *Ship::named(playerShip);
        ship.display.level = ship.display.maxLevel;
        ship.abilityLoadout.clear();
        for (const std::string& module : modules) ship.abilityLoadout.push_back({.prefabName = module});
        flagship = ShipSpawnService::spawnPlayerShip({}, &ship);
        for (size_t i = 0; i < targets.size(); ++i) {
            const float place = (float(i) - (float(targets.size()) - 1) * middle) * gap;
            ShipController& target =
                ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named(targets[i]),
                                            {.position = {place, 0, distance}, .rotation = fromAngles({0, 90, 0})}, {});
            target.turretsOff.hold(*this);
            target.setNpcEnabled(*this, false);
        }
    }

    void onFrame(float) override {
        PlayerCommand& command = PlayerCommand::current();
        command.supportPoints = PlayerCommand::maxSupportPoints;
        if (flagship) flagship->apController()->setCurrentAp(flagship->apController()->maxAp());
        if (BattleStage::isFought() && !support.empty()) callSupport();
        waited = command.isAnyAwaitingInteraction() ? waited + float(Clock::frameSeconds) : 0;
        if (picksAfter <= 0 || waited < picksAfter || !PlayerTarget::unit()) return;
        command.pick(PlayerTarget::unit()->transform().position());
    }

private:
    void callSupport() {
        for (SupportPowerController* power : SupportService::current().powers())
            if (power->supportPower.prefabName == support) power->execute(PlayerTarget::unit()->transform().position());
        support.clear();
    }

    Handle<ShipController> flagship;
    float waited = 0;
};
static const RegisterComponent<ModuleRange> registered;
