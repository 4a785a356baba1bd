/*
 * Lets a solid body drift over the ice, wears it down under fire and breaks it a single time.
 * onStart fills the hit points and draws course and spin; onFrame keeps the speed up and counts
 * the age. Contact, fire and age all end in onDestroyObstacle, where isDestroyed lets only the
 * first call through. From there blowUp waits out finalDelay, sets off the base class's explosion
 * and leaves the object in the scene until that is over.
 */
#include "ships/hull/obstacle_controller.h"

#include "engine/drawing/model_renderer.h"
#include "engine/effects/effect_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/constants.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ObstacleController> registered;

/// Frames between two pushes that keep an obstacle drifting.
static constexpr int framesBetweenPushes = 5;
/// How strongly an obstacle's spin is braked once it was stopped: the angular drag of its body.
static constexpr float brakedSpin = 5;

void Obstacle::fields(Fields& f) {
    f("spawnFrequency", spawnFrequency);
    f("minDamage", minDamage);
    f("maxDamage", maxDamage);
    f("percentDmg", percentDmg);
    f("maxHitPoints", maxHitPoints);
    f("initialSpeed", initialSpeed);
    f("maxSpeed", maxSpeed);
    f("acceleration", acceleration);
    f("minSpin", minSpin);
    f("maxSpin", maxSpin);
    f("critChance", critChance);
    f("critMultiplier", critMultiplier);
    f("maxLifeTime", maxLifeTime);
}

// The multiplier comes after the critical hit: a roll of 40 at 0.5 becomes 20 and keeps its
// critical mark. percentDmg is not in it; the unit that is struck adds that part itself.
DamageResult Obstacle::calculateFinalDamage(float multiplier) const {
    DamageResult roll = DamageUtils::calculateDamageWithCrit(minDamage, maxDamage, critChance, critMultiplier);
    roll.value *= multiplier;
    return roll;
}

float Obstacle::getRandomSpinValue() const { return Random::real(minSpin, maxSpin); }

void ObstacleController::fields(Fields& f) {
    BreakableController::fields(f);
    f("obstacle", obstacle);
    f("hitSound", hitSound);
    f("finalDelay", finalDelay);
    f("debug", debug);
}

ObstacleController* ObstacleController::of(const Collider& collider) {
    return collider.isTrigger ? nullptr : collider.object().getInParents<ObstacleController>();
}

ObstacleController& ObstacleController::lay(const std::string& templateName, Vector3 place, Faction side) {
    // Created inactive, so that the side's tag is in place before it is switched on.
    SceneObject& object = Engine::current().scene().instantiate(templateName, {.position = place, .active = false});
    object.tag = tagOf(side);
    object.setActive(true);
    return object.require<ObstacleController>();
}

Faction ObstacleController::faction() const { return sideOf(object()); }

void ObstacleController::resize(float newExplosionRadius) {
    // The force grows with the reach and needs the old radius before it is overwritten: from 4 to
    // 6 units, a force of 6 becomes 9. A radius of 0 gives no ratio, and the force stays.
    if (explosionRadius > 0) explosionForce *= newExplosionRadius / explosionRadius;
    explosionRadius = newExplosionRadius;
}

void ObstacleController::onCreate() {
    auto* hull = get<ConvexCollider>();
    if (hull && hull->model.empty()) hull->model = require<ModelRenderer>().model;
}

void ObstacleController::onStart() {
    hitPoints = obstacle.maxHitPoints;
    // Not brought to length 1: the draw also scales initialSpeed and each later push, so obstacles
    // of one kind differ in speed.
    direction = {Random::real(-1, 1), 0, Random::real(-1, 1)};
    auto& body = require<RigidBody>();
    body.freeMovement.y = 0;
    body.setVelocity(direction * obstacle.initialSpeed);
    body.setAngularVelocity(
        {obstacle.getRandomSpinValue(), obstacle.getRandomSpinValue(), obstacle.getRandomSpinValue()});
}

void ObstacleController::onFrame(float seconds) {
    if (debug) ProjectileDebugUtils::drawDrift(*this, direction);
    auto& body = require<RigidBody>();
    // One push makes up for five frames of acceleration. The limit only withholds pushes; an
    // obstacle that something else has made faster is not braked here.
    if (clock().everyGameFrames(framesBetweenPushes, ordinal()) && length(body.velocity()) < obstacle.maxSpeed)
        body.push(direction * obstacle.acceleration * (framesBetweenPushes * float(Clock::frameSeconds)), Push::Speed);
    lifeTime += seconds;
    if (lifeTime > obstacle.maxLifeTime) onDestroyObstacle();
}

bool ObstacleController::isInvalidCollision(const Collider& other) {
    const std::string& tag = other.object().tag;
    if (ShipController::of(other)) return false;  // neutral ones have the tag of scenery
    return tag == Constants::Tag::Boundary || tag == Constants::Tag::Environment || tag == Constants::Tag::UI;
}

/// Whatever is solid breaks an obstacle. Fighters slip past.
void ObstacleController::onContactEnter(const Contact& contact) {
    if (!running() || isDestroyed || contact.other.isTrigger || isInvalidCollision(contact.other)) return;
    if (ObstacleController* other = of(contact.other)) other->onDestroyObstacle();
    if (ShipController* unit = ShipController::of(contact.other)) {
        if (unit->unitType == UnitType::Fighter) return;
        // Struck before the obstacle breaks: the damage depends on isAimed, and whoever holds
        // `pushed` may let go at onBreaking.
        unit->onObstacleCollisionReceived(*this);
    }
    onDestroyObstacle();
}

bool ObstacleController::receiveDamage(float damage) {
    // With 10 hit points, a blow of 4 is withstood and gives false; another of 6 breaks it and
    // gives true.
    hitPoints -= damage;
    if (hitPoints <= 0) onDestroyObstacle();
    else if (damage > 0 && !hitSound.empty())
        engine().sound.play("Sound/" + hitSound, {.position = transform().position()});
    return hitPoints <= 0;
}

void ObstacleController::onDestroyObstacle() {
    if (std::exchange(isDestroyed, true)) return;
    for (Collider* collider : object().allInChildren<Collider>(Which::All)) collider->setEnabled(false);
    if (auto* trail = get<EffectPlayer>()) trail->stop();
    onBreaking.raise();
    blowUp();
}

/// An obstacle is gone when its blast is over.
Routine ObstacleController::blowUp() {
    // A shorter warning nobody could read.
    constexpr float shortestWarning = 0.5f;
    // A finalDelay of 0.3 is waited out without a ring, one of 0.5 with it, and at 0 nothing is
    // waited for.
    if (finalDelay >= shortestWarning) warn(finalDelay, explosionRadius);
    if (finalDelay > 0) co_await seconds(finalDelay);
    triggerExplosion();
    object().destroyAfter(explosionDelay() + explosionDuration);
}

void ObstacleController::slowToStop() {
    // With maxSpeed at 0, onFrame finds no speed low enough for a push. The spin is not cut but
    // dies away under the drag.
    obstacle.initialSpeed = obstacle.acceleration = obstacle.maxSpeed = 0;
    auto& body = require<RigidBody>();
    body.angularDrag = brakedSpin;
    body.setVelocity({});
}

void ObstacleController::applyForce(Vector3 force) { require<RigidBody>().push(force, Push::Force); }
