#include <cmath>

#include "abilities/modules/missile_barrage_ability_controller.h"
#include "abilities/perks/counted_buffs.h"
#include "engine/engine.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// The more hit points a ship has lost, the harder it is to hurt and the harder it strikes. Its hull pays for its
/// strongest tools: for each barrage, and for every second of a fight in which the crew drives a room. It mends by
/// itself, slowly.
class BerserkerBuffAbilityController : public AbilityController {
public:
    /// What a ship gains that has lost all its hit points; one that has lost half of them gains half.
    OrderedMap<BuffType, float> buffs;
    /// Parts of all hit points: mended each second, and paid for each second of a boost among enemies and for each
    /// barrage.
    float hpRepair = 0, subsystemBoostHpCost = 0, barrageAbilityHpCost = 0;
    float barrageDmgMultiplier = 1, superBoostMultiplier = 1;
    /// Below these parts of its hit points the ship shows the effect: weakly, more, and in full.
    float weakDmgThreshold = 0.8f, mediumDmgThreshold = 0.45f, intenseDmgThreshold = 0.275f;
    std::string persistEffect;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("buffs", buffs);
        f("hpRepair", hpRepair);
        f("subsystemBoostHpCost", subsystemBoostHpCost);
        f("barrageAbilityHpCost", barrageAbilityHpCost);
        f("barrageDmgMultiplier", barrageDmgMultiplier);
        f("superBoostMultiplier", superBoostMultiplier);
        f("weakDmgThreshold", weakDmgThreshold);
        f("mediumDmgThreshold", mediumDmgThreshold);
        f("intenseDmgThreshold", intenseDmgThreshold);
        f("persistEffect", persistEffect);
    }

    void onStart() override {
        AbilityController::onStart();
        ship().onHpUpdated.subscribe(*this, &BerserkerBuffAbilityController::onHpUpdated);
        onHpUpdated(ship().currentHitPoints(), ship().ship.getMaxHp());
        if (auto* barrage = ship().object().getInChildren<MissileBarrageAbilityController>(Which::All)) {
            barrage->onBarrage.subscribe(*this, [this](Projectile* missile) {
                missile->minDamage *= barrageDmgMultiplier;
                missile->maxDamage *= barrageDmgMultiplier;
            });
            barrage->onExecute.subscribe(*this, [this] { pay(barrageAbilityHpCost); });
        }
        if (auto* rooms = ship().subsystemsController()) {
            rooms->superBoostMultiplier = superBoostMultiplier;
            rooms->focus(rooms->focused());
        }
    }

    void onFrame(float) override {
        if (ship().isDeadOrDestroyed() || !nextHpUpdate.every(1, clock())) return;
        const auto* rooms = ship().subsystemsController();
        const auto* units = ShipInstanceManager::instance();
        if (rooms && rooms->isBoosted(rooms->focused()) && units && units->hasActiveEnemyShips())
            pay(subsystemBoostHpCost);
        const float most = ship().ship.getMaxHp();
        if (ship().currentHitPoints() < most) ship().mend(hpRepair * most);
    }

    void onDisable() override {
        AbilityController::onDisable();
        counted.clear();
        engine().effects.stop(std::exchange(rage, 0));
    }

private:
    /// The ship never sinks itself, and pays nothing while nobody could hurt it.
    void pay(float part) {
        if (ship().damageOff.held()) return;
        const float left = ship().currentHitPoints() - part * ship().ship.getMaxHp();
        if (ship().currentHitPoints() > 1) ship().setHitPoints(std::max(1.f, left));
    }

    void onHpUpdated(float hitPoints, float most) {
        if (!running() || most <= 0) return;
        const float left = hitPoints / most;
        // Counts hundredths; an exact half goes to the even one.
        counted.set(ship(), buffs, std::nearbyint((1 - left) * 100) / 100);
        show(left < intenseDmgThreshold ? 1 : left < mediumDmgThreshold ? 0.6f : left < weakDmgThreshold ? 0.3f : 0);
    }

    void show(float power) {
        if (persistEffect.empty() || std::exchange(shown, power) == power) return;
        const fx::Setting setting{.on = ship().object(), .power = power, .extent = ship().extent()};
        if (power == 0) engine().effects.stop(std::exchange(rage, 0));
        else if (rage) engine().effects.change(rage, setting);
        else rage = engine().effects.play(persistEffect, setting);
    }

    CountedBuffs counted;
    GameTimer nextHpUpdate;
    float shown = 0;
    int rage = 0;
};
static const RegisterComponent<BerserkerBuffAbilityController> registered;
