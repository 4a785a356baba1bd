/*
 * Steers the missile on the same object by answering its turning event with a new aim point. Each
 * call first brings the end of the path up to date, then either weaves towards it through random
 * points or, close to it or too far out, heads straight there. The end is kept in the missile's
 * own `finalTargetPoint`, while the point of the moment goes through `setTargetPoint`.
 */
#include "weapons/missiles/zigzag_projectile_controller.h"

#include "engine/math/random.h"
#include "engine/time/clock.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "weapons/missiles/pid_rotation_controller.h"
#include "weapons/missiles/projectile_controller.h"

static const RegisterComponent<ZigzagProjectileController> registered;

/// How much harder the missile turns in its last stretch, and how much sooner it goes off, for each second.
static constexpr float harderTurn = 10, widerMargin = 1;

void ZigzagProjectileController::fields(Fields& f) {
    f("distanceStopLimit", distanceStopLimit);
    f("jitterSpreadAngleMin", jitterSpreadAngleMin);
    f("jitterSpreadAngleMax", jitterSpreadAngleMax);
    f("jitterProjectionDist", jitterProjectionDist);
    f("jitterIntervalMin", jitterIntervalMin);
    f("jitterIntervalMax", jitterIntervalMax);
    f("jitterRotationMultiplier", jitterRotationMultiplier);
    f("enableSmoothing", enableSmoothing);
    f("lookaheadHoming", lookaheadHoming);
    f("debug", debug);
}

void ZigzagProjectileController::onCreate() {
    auto& missile = require<ProjectileController>();
    missile.onRotateToTarget.subscribe(*this, &ZigzagProjectileController::onRotateToTarget);
    // Kept because the final approach overwrites the missile's margin at every step and has to
    // reckon from the first value.
    initialErrorMargin = missile.targetErrorMargin;
    // A helmsman who swings by himself needs the whole rudder.
    if (get<PIDRotationController>()) jitterRotationMultiplier = 1;
}

void ZigzagProjectileController::onRotateToTarget() {
    auto& missile = require<ProjectileController>();
    const Vector3 here = transform().position();
    // This must come before the first jitter: from then on `targetPoint()` gives back the jittered
    // point, not the real goal.
    if (!missile.finalTargetPoint) missile.finalTargetPoint = missile.targetPoint();
    Vector3& end = *missile.finalTargetPoint;
    if (const SceneObject* prey = missile.targetTransform.get()) {
        end = prey->transform.position();
        if (lookaheadHoming) end += prey->transform.forward() * lookahead(*prey);
    } else if (lookaheadHoming) {
        // Without `lookaheadHoming`, a missile whose prey is gone flies on to the last place
        // stored in `end`.
        return missile.onDestroyProjectile();
    }

    const float wholeWay = distance(missile.startPoint(), end);
    // With the end 300 units from the tube and a limit of 40, weaving stops within 40 units of the
    // end, or beyond 300 units from the tube. If the prey moves so that neither holds, weaving
    // resumes, and the time gathered so far is kept.
    if (missile.distanceTravelled() > wholeWay || distance(here, end) < distanceStopLimit) {
        timeSinceFinalApproach += clock().frameTime;
        // After half a second the missile turns 6 times as hard, and a margin of 0.5 has grown to
        // 0.75. A missile that circles its target thus gets near enough in the end.
        missile.turnSpeedMultiplier = timeSinceFinalApproach * harderTurn + 1;
        missile.targetErrorMargin = initialErrorMargin * (timeSinceFinalApproach * widerMargin + 1);
        missile.setTargetPoint(end);
        return;
    }
    addTargetPointJitter();
    missile.turnSpeedMultiplier = jitterRotationMultiplier;
}

/// How far ahead of its prey the missile aims: less as it closes in. A ship that comes towards it is met halfway.
float ZigzagProjectileController::lookahead(const SceneObject& prey) {
    const Vector3 way = transform().position() - prey.transform.position();
    // Zero means not yet measured. The first distance is kept, at least 1, so that the division
    // below holds. From 200 units at first, the lead is 200, then 50 at 100 units and 12.5 at 50.
    if (distToHomingTarget == 0) distToHomingTarget = std::max(length(way), 1.f);
    const float ahead = dot(way, way) / distToHomingTarget, oncoming = dot(way, prey.transform.forward());
    return oncoming > 0 ? std::min(ahead, oncoming / 2) : ahead;
}

/// Directions near the axis are likelier than others.
static Vector3 directionInCone(Vector3 axis, float degrees) {
    const float aside = Random::real(0, degrees), around = Random::real(0, 360);
    // Read from the right: tilt away from forward, spin around it, then turn the result onto the
    // axis.
    return looking(axis) * aroundAxis(forward, around) * aroundAxis(upward, aside) * forward;
}

void ZigzagProjectileController::addTargetPointJitter() {
    if (!nextJitter.isDue(clock())) return;
    const float interval = Random::real(jitterIntervalMin, jitterIntervalMax);
    nextJitter = {clock(), interval};
    auto& missile = require<ProjectileController>();
    // The cone's axis runs from the tube to the end, not from the missile, so swinging aside does
    // not bend the general course. The caller has to have set `finalTargetPoint`.
    const Vector3 end = *missile.finalTargetPoint,
                  ahead = directionInCone(end - missile.startPoint(),
                                          Random::real(jitterSpreadAngleMin, jitterSpreadAngleMax)),
                  jitter = transform().position() + ahead * jitterProjectionDist;
    Vector3 point = jitter;
    // Smoothing starts from the followed object or, without one, from the point last given to the
    // missile.
    if (enableSmoothing)
        point = follow(missile.targetTransform ? missile.targetTransform->transform.position() : missile.targetPoint(),
                       jitter, tgtJitterSmoothVelocity, clock().frameTime, clock().frameTime);
    missile.setTargetPoint(point);
    if (!debug) return;
    using namespace ProjectileDebugUtils;
    // The markers last as long as the interval, so they give way to those of the next point.
    drawDebugSphere(jitter, 3, magenta).destroyAfter(interval);
    drawDebugSphere(end, 5, red).destroyAfter(interval);
}
