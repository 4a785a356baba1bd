/*
 * Changes sizes over time in two ways. TransformScaler runs one routine that leads the scale from
 * the first one to a goal, once or in a loop, with scaleTo as its single stretch. ColliderScaler
 * multiplies the measures of the colliders at once and, after a while, multiplies them by the
 * inverse.
 */
#include "foundation/motion/scalers.h"

#include "engine/physics/collider.h"

static const RegisterComponent<TransformScaler> scaler;
static const RegisterComponent<ColliderScaler> colliderScaler;

void TransformScaler::fields(Fields& f) {
    f("axis", axis);
    f("value", value);
    f("duration", duration);
    f("delay", delay);
    f("repeat", repeat);
    f("pingPong", pingPong);
    f("easeBounce", easeBounce);
    f("autoPlay", autoPlay);
}

// Kept once, so that a run that was broken off half-way doesn't make its half-way scale the next
// start.
void TransformScaler::onCreate() { startingScale = transform().localPose().scale; }

void TransformScaler::onEnable() {
    if (autoPlay) startScaling();
}

void TransformScaler::onDisable() { running.stop(); }

void TransformScaler::startScaling() {
    // Two routines at the same time would both write the scale, so the old one ends first.
    running.stop();
    running = scale();
}

Routine TransformScaler::scale() {
    // Axes that are not chosen keep their first scale: (1, 2, 3) with axis Y and value 5 has the
    // goal (1, 5, 3).
    const Vector3 goal = glm::mix(startingScale, Vector3(value), toVector(axis));
    transform().setLocalScale(startingScale);
    // A repeating run starts without this wait, since its delay comes at the end of each turn.
    if (!repeat) co_await seconds(delay);
    do {
        co_await scaleTo(goal);
        if (!repeat) co_return;
        if (pingPong) co_await scaleTo(startingScale);
        else transform().setLocalScale(startingScale);
        co_await seconds(delay);
    } while (true);
}

Routine TransformScaler::scaleTo(Vector3 to) {
    const Vector3 from = transform().localPose().scale;
    const Curve curve = easeBounce ? Curve::BackIn : Curve::QuadraticOut;
    co_await over(*this, duration, [=, this](float part) {
        // The last step sets the goal itself, so no rounding of the curve remains.
        transform().setLocalScale(part == 1 ? to : glm::mix(from, to, along(curve, part)));
    });
}

void ColliderScaler::fields(Fields& f) {
    f("scaleFactor", scaleFactor);
    f("duration", duration);
    f("doOnCollisionEnter", doOnCollisionEnter);
}

void ColliderScaler::onStart() {
    if (!doOnCollisionEnter) scaleCollidersForDuration(scaleFactor, duration);
}

void ColliderScaler::onContactEnter(const Contact&) {
    if (doOnCollisionEnter) scaleCollidersForDuration(scaleFactor, duration);
}

void ColliderScaler::scaleCollidersForDuration(float factor, float seconds) {
    scaleColliders(factor);
    if (seconds < 0) return;
    after(object(), seconds, [self = Handle(*this), factor] {
        // Factor 2 is undone by 0.5. Calls may overlap, because each one takes back just its own
        // captured factor, in whatever order they end.
        if (self) self->scaleColliders(1 / factor);
    });
}

void ColliderScaler::scaleColliders(float factor) {
    for (auto& part : object().components()) {
        if (auto* sphere = castTo<SphereCollider>(*part)) sphere->radius *= factor;
        if (auto* box = castTo<BoxCollider>(*part)) box->size *= factor;
        if (auto* capsule = castTo<CapsuleCollider>(*part)) {
            capsule->radius *= factor;
            capsule->length *= factor;
        }
    }
}
