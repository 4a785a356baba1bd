#include "abilities/support/support_power_controller.h"
#include "combat/battle_chatter_service.h"
#include "engine/engine.h"
#include "engine/time/tween.h"
#include "foundation/effects/destroy_by_time.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/weapon_disguise_controller.h"

/// Brings a squadron. Its craft come in side by side, harmless and out of everybody's reach, as if they were freight;
/// near the place they throw that off. They are the player's from the moment when all that are left have arrived.
class SummonSupportPowerController : public SupportPowerController {
public:
    /// The kind of craft that comes.
    std::string unit;
    /// The panels that hide each craft, and the effect where those of the last craft end.
    std::string disguise, ejectedPartsFx;
    /// What the guns of the craft have their figures multiplied by.
    float turretDmgScale = 0.75f, turretAccuracyMultiplier = 1, turretRangeMultiplier = 1.25f;

    void fields(Fields& f) override {
        SupportPowerController::fields(f);
        f("unit", unit);
        f("disguise", disguise);
        f("ejectedPartsFx", ejectedPartsFx);
        f("turretDmgScale", turretDmgScale);
        f("turretAccuracyMultiplier", turretAccuracyMultiplier);
        f("turretRangeMultiplier", turretRangeMultiplier);
    }

protected:
    Routine deliver(Vector3 location) override {
        generateNewEntryPoint();
        const Handle<FighterGroupController> squadron =
            FighterGroupController::create({.kind = unit, .isPlayerOwned = true, .place = supplyShipEntryPoint()});
        squadron->icon = supportPower.display.iconPath;
        squadron->doWithoutCarrier();
        co_await flyIn(squadron->fighters(), location);
        if (!squadron || squadron->fighters().empty()) co_return;
        for (FighterController* one : squadron->fighters()) arm(*one);
        FighterGroups::current().add(*squadron);
        BattleChatterService::playShip(ChatterInfo::Situation::ReinforcementsArrived);
    }

private:
    /// The craft are in the hands of whoever sends them. However the flight ends, they are free then.
    Routine flyIn(std::vector<FighterController*> crew, Vector3 location) {
        constexpr float half = 0.5f;
        const Scope flight;
        // The next call comes in from elsewhere, perhaps before these craft have arrived.
        const Vector3 entry = supplyShipEntryPoint();
        std::vector<std::pair<Handle<FighterController>, Vector3>> places;
        for (FighterController* one : crew) {
            places.emplace_back(*one, placeInFormation(location, int(places.size())));
            one->flightOff.hold(flight);
            one->unit().damageOff.hold(flight);
            one->unit().turretsOff.hold(flight);
            one->unit().boundaryOff.hold(flight);
            hide(one->object());
        }
        bool isAnnounced = false;
        co_await over(*this, startDelay(), [=, this](float part) mutable {
            for (const auto& [craft, place] : places)
                if (craft) bring(*craft, entry, place, part);
            if (part > half && !std::exchange(isAnnounced, true))
                BattleChatterService::playShip(ChatterInfo::Situation::ReinforcementsReady);
        });
    }

    void hide(SceneObject& craft) {
        auto& mask = craft.add<WeaponDisguiseController>();
        mask.disguisedParts = scene().instantiate(disguise, {.parent = &craft});
        mask.durationPerEject = 0.02f;
        mask.ejectEffect = "missile_split";
        mask.ejectSound = "Sound/disguise_eject";
    }

    /// Most panels drift away and are gone. Those of the last craft end with a bang.
    void reveal(WeaponDisguiseController& mask) {
        mask.setEnabled(false);
        lastPanels.emplace();
        for (SceneObject* panel : mask.disguisedParts->children())
            panel->require<DestroyByTime>().onDestroyByTime.subscribe(*lastPanels, [this, panel] {
                engine().effects.play(ejectedPartsFx, {.position = panel->transform.position()});
                engine().sound.play("Sound/fighter_explosion", {.position = panel->transform.position()});
            });
        mask.ejectDisguises();
    }

    /// Near its place the craft is masked no longer.
    void bring(FighterController& craft, Vector3 entry, Vector3 place, float part) {
        constexpr float unmaskingDistance = 150;
        craft.transform().setPosition(glm::mix(entry, place, along(Curve::CircularOut, part)));
        const Vector3 way = place - entry;
        // The craft come in steeply, and level out.
        const Vector3 level = normalized(way * Vector3(1, 0, 1));
        craft.transform().setRotation(looking(normalized(glm::mix(normalized(way), level, part * part))));
        auto& mask = craft.require<WeaponDisguiseController>();
        if (mask.running() && distance(craft.transform().position(), place) < unmaskingDistance) reveal(mask);
    }

    void arm(FighterController& craft) const {
        Turret arms = craft.gun().turret;
        for (float* damage : {&arms.armorDamage, &arms.shipMinDamage, &arms.shipMaxDamage}) *damage *= turretDmgScale;
        arms.accuracy *= turretAccuracyMultiplier;
        arms.range *= turretRangeMultiplier;
        craft.gun().setup(arms);
    }

    std::optional<Scope> lastPanels;
};
static const RegisterComponent<SummonSupportPowerController> registered;
