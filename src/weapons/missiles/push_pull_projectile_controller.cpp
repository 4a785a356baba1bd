/*
 * Steers a missile until it touches a ship or rock of another side, then turns it into a hook
 * fixed to that prey. The contact handler sorts what was touched and hands it to one of two
 * methods, which push the prey and end in the shared bite step. That step sets the flag by which
 * the physics step stops flying and merely counts down, braking a held ship meanwhile. Going off
 * gives up rope and condition again.
 */
#include "weapons/missiles/push_pull_projectile_controller.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "ships/conditions/unit_condition.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<PushPullProjectileController> registered;

// Both are defined here because the header only declares `UnitCondition`, and a `unique_ptr` needs
// the whole type to delete it.
PushPullProjectileController::PushPullProjectileController() = default;
PushPullProjectileController::~PushPullProjectileController() = default;

void PushPullProjectileController::fields(Fields& f) {
    LockOnProjectileController::fields(f);
    f("isPull", isPull);
    f("effectDuration", effectDuration);
    f("force", force);
    f("forceMultiplierPerLvl", forceMultiplierPerLvl);
    f("penaltySpeedMultiplier", penaltySpeedMultiplier);
    f("penaltyRotateMultiplier", penaltyRotateMultiplier);
    f("penaltyDmgReceivedMultiplier", penaltyDmgReceivedMultiplier);
    f("ropeEffect", ropeEffect);
    f("biteEffect", biteEffect);
    f("biteSound", biteSound);
}

void PushPullProjectileController::onStart() {
    LockOnProjectileController::onStart();
    if (shooter() && !ropeEffect.empty())
        ropeNumber = engine().effects.play(ropeEffect, {.on = object(), .targetOn = shooter()});
}

SceneObject* PushPullProjectileController::shooter() const {
    // The cast is unchecked: whatever is found under the owner's number has to be a `SceneObject`.
    // Null stays null, so callers test the result.
    return static_cast<SceneObject*>(Owner::find(owner().id));
}

/// The claw's fuse burns twice as fast until it has bitten.
void PushPullProjectileController::onPhysicsStep(float seconds) {
    age += seconds;
    if (!hasCollidedWithValidObject) return LockOnProjectileController::onPhysicsStep(seconds);
    auto* ship = shooter() ? shooter()->get<ShipController>() : nullptr;
    if (held && ship) held->brakeBefore(*ship);
    if (age > projectile.maxLifeTime) onDestroyProjectile();
}

void PushPullProjectileController::onContactEnter(const Contact& contact) {
    // The base class marks the missile as destroyed before it switches the blast on, so contacts
    // of that blast end here and the claw bites nobody with it.
    if (isDeadOrDestroyed()) return;
    auto* obstacle = ObstacleController::of(contact.other);
    auto* ship = ShipController::of(contact.other);
    // Ships and rocks are not passed on to the base class, so its arming distance does not count
    // for them: the claw can bite right out of the tube.
    if (ship && ship->object().number() != owner().id && ship->faction() != faction()) onCollidedWithShip(*ship);
    else if (obstacle && obstacle->faction() != faction()) onCollidedWithObstacle(*obstacle);
    else if (!ship && !obstacle) LockOnProjectileController::onContactEnter(contact);
}

void PushPullProjectileController::onDestroyProjectile() {
    LockOnProjectileController::onDestroyProjectile();
    engine().effects.stop(std::exchange(ropeNumber, 0));
    hold.reset();
}

void PushPullProjectileController::onCollidedWithShip(ShipController& ship) {
    // The clock starts anew and the missile's own record gets a new limit: with an
    // `effectDuration` of 5 the claw goes off once 5 seconds have passed since the bite, however
    // long it flew.
    age = 0;
    projectile.maxLifeTime = effectDuration;
    // Fighters are dragged and slowed, but take no damage from the bite itself.
    if (ship.unitType != UnitType::Fighter) collideWithShip(ship);
    held = ship;
    ship.shove(pull());
    hold = std::make_unique<UnitCondition>(
        ship, UnitCondition::Changes{{BuffType::ForwardSpeed, penaltySpeedMultiplier},
                                     {BuffType::RotateSpeed, penaltyRotateMultiplier},
                                     {BuffType::BaseDamageReceived, penaltyDmgReceivedMultiplier}});
    bite(ship.object());
}

/// The claw holds a rock until its own time is up.
void PushPullProjectileController::onCollidedWithObstacle(ObstacleController& obstacle) {
    // Unlike with a ship, `age` runs on: with a `maxLifeTime` of 10 and a bite at an `age` of 6, a
    // rock is held for 4 more seconds.
    obstacle.slowToStop();
    obstacle.pushed.hold(*this);
    obstacle.require<RigidBody>().push(pull(), Push::Speed);
    bite(obstacle.object());
}

// Level 3 with a `force` of 20 and a multiplier of 0.5 gives 30, or -30 for a pull, which is
// against the claw's heading. Height is dropped so that the prey stays on its level.
Vector3 PushPullProjectileController::pull() const {
    const float strength = forceMultiplierPerLvl * float(projectile.display.level) * force;
    const Vector3 ahead = transform().forward();
    return normalized({ahead.x, 0, ahead.z}) * (isPull ? -strength : strength);
}

void PushPullProjectileController::bite(SceneObject& prey) {
    hasCollidedWithValidObject = true;
    // Without this the claw could bite again while it is hanging on its prey.
    require<Collider>().setEnabled(false);
    removeMarks();
    stopAllTrailEffects();
    if (!biteEffect.empty())
        engine().effects.play(biteEffect,
                              {.position = transform().position(), .rotation = looking(-transform().forward())});
    if (!biteSound.empty()) engine().sound.play(biteSound, {.position = transform().position()});
    object().setParent(&prey);
    onImpact.raise(prey);
}
