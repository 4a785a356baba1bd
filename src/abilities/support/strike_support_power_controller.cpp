/*
 * Sends several craft across a point and times their missiles to arrive together. `deliver` fixes
 * one arrival time in a `Strike`, which the callbacks of the flights share. Each position a craft
 * reports goes to `isDue`; when that agrees, `spawnAttacks` fires a volley through `launch`, which
 * sets the speed of each missile from the time left.
 */
#include "abilities/support/strike_support_power_controller.h"

#include "engine/engine.h"
#include "engine/math/random.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<StrikeSupportPowerController> registered;

void StrikeSupportPowerController::fields(Fields& f) {
    SupportPowerController::fields(f);
    f("missile", missile);
    f("accuracy", accuracy);
    f("attackShipCount", attackShipCount);
    f("attacksPerShip", attacksPerShip);
    f("attackLaunchDistMin", attackLaunchDistMin);
    f("attackLaunchDistMax", attackLaunchDistMax);
}

/// Some of the craft fly lower and on the other side. A craft fires as soon as it is near enough, and perhaps once more
/// for one that is not there yet.
Routine StrikeSupportPowerController::deliver(Vector3 location) {
    constexpr float aside = 37.5f, ahead = 17.5f, higher = 50;
    generateNewEntryPoint();
    const Vector3 way = normalized(location - supplyShipEntryPoint());
    const Vector3 lift = normalized(cross(way, rightward)) * higher;
    // With a `startDelay` of 10 and a `blastDelay` of 2, the missiles are due 8 seconds from now
    // and hurt at 10.
    const auto strike = std::make_shared<Strike>(location, clock().gameSeconds + startDelay() - blastDelay());
    for (int i = 0; i < attackShipCount; ++i) {
        // Subtracting `location` leaves a bare offset, so that negating it mirrors both side and
        // height.
        const Vector3 place = placeInFormation(location, i, aside, ahead) - location + lift;
        performSupplyShipDropOff(location + (Random::chance(0.5f) ? place : -place), [this, strike](Vector3 craft) {
            // The count is shared: with three craft, a fourth volley is refused, whichever craft
            // asks.
            if (strike->volleys >= attackShipCount || !isDue(*strike, craft)) return;
            ++strike->volleys;
            spawnAttacks(strike, craft);
        });
    }
    return {};
}

bool StrikeSupportPowerController::isDue(const Strike& strike, Vector3 craft) const {
    const float away = distance(strike.location, craft), left = float(strike.arrival - clock().gameSeconds);
    // From 300 units at a `maxSpeed` of 100 a missile needs 3 seconds, so the craft holds its fire
    // while more than that is left.
    return away < Random::real(attackLaunchDistMin, attackLaunchDistMax) && left <= away / missile.maxSpeed;
}

Routine StrikeSupportPowerController::spawnAttacks(std::shared_ptr<Strike> strike, Vector3 from) {
    constexpr double interval = 0.2;
    for (int i = 0; i < attacksPerShip; ++i) {
        if (i > 0) co_await seconds(interval);
        launch(strike, from);
    }
}

void StrikeSupportPowerController::launch(const std::shared_ptr<Strike>& strike, Vector3 from) {
    constexpr float below = 10, margin = 1.5f;
    MissileLaunch launch{.projectile = missile,
                         .owner = MissileOwner(Faction::Friendly, object().number()),
                         .from = from - upward * below,
                         .heading = looking(strike->location - from),
                         .targetPoint = BaseWeaponController::addVarianceToPoint(strike->location, accuracy)};
    const float way = distance(launch.from, *launch.targetPoint);
    // At least one frame, so that a late missile gets neither a division by zero nor a negative
    // speed.
    const double left = std::max(strike->arrival - clock().gameSeconds, Clock::frameSeconds);
    // Over 300 units, 3 seconds left give a speed of 100; a missile launched 0.2 seconds later
    // gets about 107.
    launch.projectile.initialSpeed = launch.projectile.maxSpeed = way / float(left);
    // The missile passes over everybody on its way, and arms itself when it goes off.
    launch.projectile.minArmingDistance = 2 * way;
    auto& fired = WeaponSpawnController::current().spawnProjectile(std::move(launch));
    fired.targetErrorMargin = margin;
    fired.onSpawnExplosionEffect.subscribe(*this, [this, strike, &fired] {
        fired.projectile.minArmingDistance = 0;
        onMslExplode(strike->location, strike->exploded++ == 0);
    });
    onMslLaunch(fired, strike->location, strike->launched++ == 0);
}
