// How a missile flies. What it meets, and how it ends: projectile_hits.cpp.

#include "weapons/missiles/projectile_controller.h"

#include <algorithm>

#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/missiles/pid_rotation_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/weapon_sides.h"

static const RegisterComponent<ProjectileController> registered;

/// How often a missile looks for a ship at its point, and how far from it: above and below, and beside.
static constexpr int elevationFrames = 30;
static constexpr float elevationReach = 27.5f, elevationRadius = 1;
/// How loud a launch of the player's is, and anybody else's.
static constexpr float ownLaunchVolume = 0.66f, otherLaunchVolume = 0.33f;
static constexpr float flightVolume = 0.7f;

void ProjectileController::fields(Fields& f) {
    f("launchEffect", launchEffect);
    f("trailEffect", trailEffect);
    f("impactEffect", impactEffect);
    f("explosionEffect", explosionEffect);
    f("explosionEffectReach", explosionEffectReach);
    f("shotDownEffect", shotDownEffect);
    f("launchSound", launchSound);
    f("flightSound", flightSound);
    f("explosionSound", explosionSound);
    f("impactSound", impactSound);
    f("launchSoundVolumeMultiplier", launchSoundVolumeMultiplier);
    f("explosionSoundVolumeMultiplier", explosionSoundVolumeMultiplier);
    f("cursor", cursor);
    f("trailEffectsStartDelay", trailEffectsStartDelay);
    f("destroyDelay", destroyDelay);
    f("isOnChart", isOnChart);
    f("debug", debug);
}

// Must come before onStart(), which reads the origin, the cursor and the point set here. The owner
// is taken over before the tag and the layer, which follow from the missile's side.
void ProjectileController::setup(MissileLaunch&& launch) {
    projectile = std::move(launch.projectile);
    hitPoints = projectile.maxHitPoints;
    origin = launch.from;
    aimPoint = launch.targetPoint;
    targetTransform = launch.targetTransform;
    if (!launch.showsCursor) cursor.clear();
    firedBy = launch.owner;
    object().tag = tagOf(faction());
    object().layer = layerOf(faction());
}

void ProjectileController::onStart() {
    // Looked up before the early return, so that it is set even for a missile that has ended
    // before its start.
    helmsman = get<PIDRotationController>();
    if (isDestroyed) return;
    if (!launchEffect.empty())
        engine().effects.play(launchEffect,
                              {.position = origin, .rotation = transform().rotation(), .scale = transform().scale().x});
    float volume = (isPlayerOwned() ? ownLaunchVolume : otherLaunchVolume) * launchSoundVolumeMultiplier;
    if (!launchSound.empty()) engine().sound.play(launchSound, {.volume = volume, .position = origin});
    addCursor(cursor, targetPoint());
    if (debug) drawDebugInfo();
    tryMatchShipElevationNearTarget();
}

void ProjectileController::drawDebugInfo() {
    using namespace ProjectileDebugUtils;
    Colour colour = faction() == Faction::Friendly ? green : isEnemyOwned() ? red : white;
    debugMarkers = {drawDebugSphere(targetPoint(), projectile.explosionRadius, colour),
                    drawDebugLine(transform().position(), targetPoint(), colour)};
}

// Puts a new mark in place of the old one; an empty name just removes the old one. The template
// needs a RingRenderer on its root, whose radius becomes that of the blast.
void ProjectileController::addCursor(const std::string& templateName, Vector3 place) {
    if (cursorInstance) cursorInstance->destroy();
    if (templateName.empty()) return;
    cursorInstance = scene().instantiate(templateName, {.position = place});
    cursorInstance->require<RingRenderer>().radius = projectile.explosionRadius;
    // The mark of an enemy's missile has his colour: where it goes is not a place that the player has aimed at.
    if (isEnemyOwned())
        for (RingRenderer* ring : cursorInstance->allInChildren<RingRenderer>())
            ring->colour = Vector4(Vector3(SideColours::sign(faction(), true)), ring->colour.a);
}

// Called at every step of the flight, but the trail's handle lets it act once. A missile without a
// trail effect has no flight sound either, since it returns before that.
void ProjectileController::lightMotor() {
    if (trail || trailEffect.empty() || age < trailEffectsStartDelay) return;
    trail = engine().effects.play(trailEffect, {.on = object(), .tint = SideColours::light(faction())});
    if (!flightSound.empty())
        hum = engine().sound.play(flightSound, {.volume = flightVolume, .loop = true, .on = object(), .fadeIn = 0.3f});
}

// A fixed point goes before a followed object. With neither, for instance when the object is gone,
// the point lies ahead by the missile's range and moves along with it, so it flies straight on.
Vector3 ProjectileController::targetPoint() const {
    if (aimPoint) return *aimPoint;
    if (targetTransform) return targetTransform->transform.position();
    return transform().position() + transform().forward() * projectile.range;
}

// From 10 at the start, with an acceleration of 20 and a limit of 50, it is 30 after one second
// and 50 from the second one on. A missile that has ended stands still.
float ProjectileController::speed() const {
    return isDestroyed ? 0 : std::min(projectile.initialSpeed + age * projectile.acceleration, projectile.maxSpeed);
}

void ProjectileController::onPhysicsStep(float seconds) {
    if (isDestroyed) return;
    // Old age and lost hit points end it alike. Setting maxLifeTime to 0 is therefore a way to end
    // a missile at its next step.
    if (age > projectile.maxLifeTime || hitPoints <= 0) return onDestroyProjectile();
    if (clock().everyGameFrames(elevationFrames, ordinal())) tryMatchShipElevationNearTarget();
    // Until it has covered its minimum distance it flies straight. Once set, canRotate is not
    // tested against the distance again, and the first turn comes one step later.
    if (canRotate) rotateToTarget(seconds);
    else canRotate = distanceTravelled() > projectile.minTurningDistance;
    // Asked before the move, so a missile that has arrived does not go a step beyond its point.
    // Derived classes decide here what arriving means: a mine is laid, for example.
    if (hasReachedTarget()) return onHasReachedTarget();
    lightMotor();
    transform().move(velocity() * seconds);
    // Grows with the steps flown, and speed, trail delay and lifetime all count by it.
    age += seconds;
}

void ProjectileController::rotateToTarget(float seconds) {
    // Most of the way the missile is on course already.
    constexpr float onCourse = 0.999999f;
    onRotateToTarget.raise();
    // The turn speed is in radians a second: 2 over a step of 0.02 seconds allows about 2.3
    // degrees.
    const float most = glm::degrees(projectile.turnSpeed * turnSpeedMultiplier * seconds);
    // Those who listen to the event may have ended the missile, hence the test after it. A
    // helmsman who answers false leaves this step to the plain turn below.
    if (isDestroyed || (helmsman && helmsman->rotateToTarget(targetPoint(), most, seconds))) return;
    Vector3 ahead = transform().forward(), way = targetPoint() - transform().position();
    // The forward vector has length 1, so this compares the cosine of the angle between them: less
    // than about 0.08 degrees is on course. A point exactly at the missile also returns here,
    // before a direction is made from no distance.
    if (dot(ahead, way) >= onCourse * length(way)) return;
    // What lies astern, but within its turn, it would circle for ever: it gets some distance first.
    const float turn = speed() / (projectile.turnSpeed * turnSpeedMultiplier);
    // Tests whether the point lies inside the circle of the tightest turn. At speed 60 and 2
    // radians a second the radius is 30. A point 10 behind and 20 beside gives 500 < 2 * 30 * 20 =
    // 1200, so it flies on; at 50 behind it is 2900, and it turns.
    if (dot(ahead, way) < 0 && dot(way, way) < 2 * turn * length(cross(ahead, way))) return;
    transform().setRotation(looking(turnTowards(ahead, way, most)));
}

bool ProjectileController::hasReachedTarget() const {
    // A very fast missile must not jump over its point.
    float margin = std::max(targetErrorMargin, speed() * float(Clock::frameSeconds) / 2);
    return distance(transform().position(), finalTargetPoint.value_or(targetPoint())) <= margin;
}

// Lifts or lowers a fixed point to the height of a ship above or below it, so that a shot aimed at
// the plane meets the hull. A followed object has its own height and is left out.
void ProjectileController::tryMatchShipElevationNearTarget() {
    if (targetTransform || !aimPoint) return;
    Vector3 above = *aimPoint + upward * elevationReach;
    // Sweeps a small sphere from 27.5 units above the point down to 27.5 below it.
    for (const Hit& hit : engine().physics.sweep(above, elevationRadius, -upward, 2 * elevationReach,
                                                 {.layers = WeaponSides::units()})) {
        auto* unit = ShipController::of(*hit.collider);
        if (!unit) continue;
        // Height alone changes: the missile still goes to the place that was aimed at. The first
        // hit that belongs to a unit decides.
        aimPoint->y = unit->transform().position().y;
        return;
    }
}
