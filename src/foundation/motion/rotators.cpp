/*
 * Turns, tumbles or moves an object by four independent components. TransformRotator and
 * TransformRotationSetter write the rotation afresh in each frame. RigidbodySpinner acts only when
 * it is enabled or disabled: it gives one push and leaves the rest to physics. MoveRandom splits
 * its work: a routine picks a target speed and heading from time to time, and onFrame eases
 * towards them through shared fields.
 */
#include "foundation/motion/rotators.h"

#include "engine/math/random.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/clock.h"

static const RegisterComponent<TransformRotator> rotator;
static const RegisterComponent<TransformRotationSetter> setter;
static const RegisterComponent<RigidbodySpinner> spinner;
static const RegisterComponent<MoveRandom> wanderer;

void TransformRotator::fields(Fields& f) {
    f("axis", axis);
    f("speed", speed);
    f("useUnscaledTime", useUnscaledTime);
}

void TransformRotator::onFrame(float seconds) {
    const float degrees = speed * (useUnscaledTime ? float(Clock::frameSeconds) : seconds);
    // The new turn stands on the right of the product, so it goes around the object's own axis as
    // it is turned now, not around the world's.
    transform().setRotation(transform().rotation() * aroundAxis(toVector(axis), degrees));
}

void TransformRotationSetter::fields(Fields& f) {
    f("rotation", rotation);
    f("axis", axis);
    f("useLocal", useLocal);
}

void TransformRotationSetter::onFrame(float) {
    const Quaternion now = useLocal ? transform().localPose().rotation : transform().rotation();
    // The axis serves as a weight for each angle: 1 takes the wanted angle, 0 keeps the present
    // one. With axis Y, rotation (0, 90, 0) and present angles (10, 20, 30) it gives (10, 90, 30).
    const Quaternion kept = fromAngles(glm::mix(toAngles(now), rotation, toVector(axis)));
    useLocal ? transform().setLocalRotation(kept) : transform().setRotation(kept);
}

void RigidbodySpinner::fields(Fields& f) {
    f("torque", torque);
    f("useMass", useMass);
    f("useDrag", useDrag);
}

void RigidbodySpinner::onCreate() {
    body = object().getInChildren<RigidBody>(Which::All);
    if (body && !useDrag) body->angularDrag = 0;
}

void RigidbodySpinner::onEnable() {
    if (!body) return;
    // Left-over motion is cleared first, otherwise the new push would add to the spin from the
    // last time.
    rest();
    body->freeMovement = body->freeRotation = {1, 1, 1};
    body->twist(torque, useMass ? Push::Impulse : Push::Speed);
}

void RigidbodySpinner::onDisable() { rest(); }

void RigidbodySpinner::rest() {
    if (!body) return;
    body->setVelocity({});
    body->setAngularVelocity({});
}

void MoveRandom::fields(Fields& f) {
    f("minSpeed", minSpeed);
    f("maxSpeed", maxSpeed);
    f("maxYawAngle", maxYawAngle);
    f("yawDamping", yawDamping);
    f("speedSmoothTime", speedSmoothTime);
    f("minChangeInterval", minChangeInterval);
    f("maxChangeInterval", maxChangeInterval);
}

void MoveRandom::onEnable() { wandering = wander(); }
void MoveRandom::onDisable() { wandering.stop(); }

Routine MoveRandom::wander() {
    for (;;) {
        targetSpeed = Random::real(minSpeed, maxSpeed);
        // The new yaw counts from the present one: at 30 degrees with a maxYawAngle of 90 it lies
        // between -60 and 120. Pitch and roll of the goal are 0, so a tilted object levels out.
        heading = fromAngles({0, toAngles(transform().rotation()).y + Random::real(-maxYawAngle, maxYawAngle), 0});
        co_await seconds(Random::real(minChangeInterval, maxChangeInterval));
    }
}

void MoveRandom::onFrame(float seconds) {
    currentSpeed = follow(currentSpeed, targetSpeed, acceleration, speedSmoothTime, seconds);
    transform().setRotation(approach(transform().rotation(), heading, yawDamping, seconds));
    // This comes after the turn, so the step follows the forward direction of this frame.
    transform().move(transform().forward() * currentSpeed * seconds);
}
