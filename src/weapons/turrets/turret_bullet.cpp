/*
 * Flies a round from the muzzle along the barrel and strikes the first unit it meets that it is
 * meant for. All it needs is copied from the gun in create, so it can go on when the gun is gone.
 * Each physics step waits out the delay, sweeps the way ahead, then moves, until a hit or the end
 * of the range ends it.
 */
#include "weapons/turrets/turret_bullet.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"
#include "weapons/weapon_sides.h"

static const RegisterComponent<TurretBullet> registered;

TurretBullet& TurretBullet::create(TurretController& gun, const ShipController* intendedTarget) {
    auto& effects = gun.require<TurretEffects>();
    Pose muzzle = effects.muzzle();
    auto& bullet =
        gun.scene().create("bullet", {.position = muzzle.position, .rotation = muzzle.rotation}).add<TurretBullet>();
    bullet.turretController = gun;
    bullet.intendedTarget = intendedTarget;
    bullet.side = gun.faction();
    bullet.damage = gun.turret.calculateFinalShipDamage();
    bullet.radius = gun.bullet.size / 2;
    bullet.speed = gun.bullet.speed;
    bullet.delay = gun.bullet.delay;
    bullet.wayLeft = gun.range();
    bullet.debug = gun.debug;
    effects.showRoundOn(bullet.object());
    return bullet;
}

void TurretBullet::onPhysicsStep(float seconds) {
    delay -= seconds;
    if (delay > 0) return;
    // The last step is cut to what is left: with 10 units to go and 4 a step, it flies 4, 4 and 2.
    float way = std::min(speed * seconds, wayLeft);
    Vector3 ahead = transform().forward();
    // The whole way of the step is swept, so a fast round cannot jump over a narrow hull.
    for (const Hit& met :
         engine().physics.sweep(transform().position(), radius, ahead, way, {.layers = WeaponSides::units()}))
        if (auto* unit = ShipController::of(*met.collider); unit && isMeantFor(*unit)) return hit(*unit);
    transform().move(ahead * way);
    wayLeft -= way;
    // Without speed the way left would not shrink, and the round would stay for good.
    if (wayLeft <= 0 || speed <= 0) end();
}

bool TurretBullet::isMeantFor(const ShipController& unit) const {
    // Once the gun or the target is gone, any unit hostile to the stored side will do.
    if (turretController && intendedTarget) return &unit == intendedTarget.get();
    return isHostile(unit.faction(), side);
}

void TurretBullet::hit(ShipController& unit) {
    // A living gun deals the hit itself, with its own roll and buffs; otherwise the stored roll
    // counts.
    if (turretController) turretController->fireAtShip(unit, true);
    else unit.onPureDamageReceived(damage.value);
    end();
}

void TurretBullet::end() {
    if (debug)
        ProjectileDebugUtils::drawDebugSphere(transform().position(), 2 * radius, ProjectileDebugUtils::magenta)
            .destroyAfter(0.5);
    object().destroy();
}
