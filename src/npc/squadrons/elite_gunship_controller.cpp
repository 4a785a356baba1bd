/*
 * Adds two guns and moving shutters to a gunship. A shot of either added gun can start
 * openShutters, which launches one missile or a pair halfway through. The guns share that one
 * routine, so no second launch begins while the shutters move. In each frame the added guns take
 * over the main gun's multipliers.
 */
#include "npc/squadrons/elite_gunship_controller.h"

#include "engine/engine.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<EliteGunshipController> registered;

/// Seconds for which the shutters move. Missiles leave when half of that is over.
static constexpr double shutterSeconds = 0.8;

void EliteGunshipController::fields(Fields& f) {
    GunshipController::fields(f);
    f("backGun", backGun);
    f("railgun", railgun);
}

void EliteGunshipController::setupWeapons() {
    GunshipController::setupWeapons();
    if (backGun) backGun->onFiredAtShip.subscribe(*this, &EliteGunshipController::onFired);
    if (railgun)
        railgun->onFiredAtShip.subscribe(*this, [this](ShipController& target) {
            // A railgun shot asks for two missiles and, unlike onFired, spends no ammunition here.
            if (!shutters.running() && canFireMissileAt(target)) shutters = openShutters(target, true);
        });
}

void EliteGunshipController::onFired(ShipController& target) {
    if (!shutters.running() && canFireMissileAt(target)) shutters = openShutters(target, false);
    spendAmmo();
}

Routine EliteGunshipController::openShutters(Handle<ShipController> target, bool isVolley) {
    for (const auto& tube : unit().shotSpawns()) engine().effects.play("shutter_open", {.on = tube});
    // The target may be gone after this wait, so its handle is checked again. The shutters finish
    // their movement either way.
    co_await seconds(shutterSeconds / 2);
    if (target && isVolley) fireDualMissiles(*target);
    else if (target) fireSingleMissile(*target);
    co_await seconds(shutterSeconds / 2);
}

/// What makes the main gun of a gunship better helps its other guns, too.
void EliteGunshipController::onFrame(float) {
    for (TurretController* other : {backGun.get(), railgun.get()}) {
        if (!other) continue;
        if (!other->owner()) other->mountOn(unit());
        other->dmgMultiplier = gun().dmgMultiplier;
        other->shipRangeMultiplier = gun().shipRangeMultiplier;
    }
    if (!railgun) return;
    // The railgun reaches as far as the main gun, whatever its own template says.
    railgun->turret.range = gun().turret.range;
    railgun->setEnabled(railgunOn.held());
}
