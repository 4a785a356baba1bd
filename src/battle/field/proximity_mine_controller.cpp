/*
 * Steers a woken mine towards its target and deals out its blast. Control runs through the events
 * of the base classes: breaking shortens what is left of the delay, and the start of the primary
 * explosion applies the damage. In between, physics steps set the velocity anew for as long as
 * there is a target.
 */
#include "battle/field/proximity_mine_controller.h"

#include <algorithm>

#include "engine/physics/rigid_body.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"

static const RegisterComponent<ProximityMineController> registered;

/// From the last beep to the blast, in seconds.
static constexpr float lastMoment = 0.1f;
/// A mine that is made larger wakes at this many radii of its blast.
static constexpr float detectionPerBlast = 1.25f;

void ProximityMineController::fields(Fields& f) {
    TrapController::fields(f);
    f("homingForwardSpeed", homingForwardSpeed);
}

void ProximityMineController::resize(float newExplosionRadius) {
    // Needs the old radius, so it comes before the base call. From radius 4 to 8, a speed of 3
    // becomes 6, and the detection radius below becomes 10. An old radius of 0 gives no ratio, and
    // the speed stays.
    if (explosionRadius > 0) homingForwardSpeed *= newExplosionRadius / explosionRadius;
    TrapController::resize(newExplosionRadius);
    detectionRadius = detectionPerBlast * explosionRadius;
}

void ProximityMineController::onCreate() {
    TrapController::onCreate();
    onBreaking.subscribe(*this, [this] {  // a mine that has beeped gives no second warning
        // A delay of 0.5 drops to 0.1, while the 0 that a neighbouring blast has set stays 0.
        if (isTriggered()) finalDelay = std::min(finalDelay, lastMoment);
    });
    onPrimaryExplosionStart.subscribe(*this, [this] { applyExplosionDamageInRadius(); });
}

bool ProximityMineController::canTrigger(const ShipController& unit) const {
    return !unit.isDeadOrDestroyed() && unit.unitType == UnitType::Ship && isHostile(unit.faction(), faction());
}

void ProximityMineController::onPhysicsStep(float seconds) {
    if (!isTriggered() || homingForwardSpeed <= 0 || !target) return;
    const Vector3 way = target->transform().position() - transform().position();
    // The cap keeps the mine from overshooting: 0.1 units away with a step of 0.02 seconds, it
    // flies at no more than 5.
    require<RigidBody>().setVelocity(normalized(way) * std::min(homingForwardSpeed, length(way) / seconds));
}

void ProximityMineController::applyExplosionDamageInRadius() {
    const InArea blast(transform().position(), explosionRadius);
    for (ShipController* unit : blast.units) unit->onObstacleCollisionReceived(*this, false);
    for (ProjectileController* missile : blast.missiles) missile->onDestroyProjectile();
    for (ObstacleController* obstacle : blast.obstacles) {
        obstacle->finalDelay = 0;  // another mine goes off with this one
        obstacle->onDestroyObstacle();
    }
}
