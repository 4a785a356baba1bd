/*
 * Keeps objects placed, turned or scaled in relation to another object or to the camera. The
 * orbiter and RotateToFaceObject work in onFrame(), the other three in onLateFrame(). Those with a
 * target do nothing while it is missing, so the object stays as it was. Smoothed movement keeps
 * its velocity from frame to frame.
 */
#include "foundation/motion/followers.h"

#include "engine/engine.h"

static const RegisterComponent<SceneObjectFollower> follower;
static const RegisterComponent<TransformOrbiter> orbiter;
static const RegisterComponent<RotateToFaceObject> facesObject;
static const RegisterComponent<RotateToFaceCamera> facesCamera;
static const RegisterComponent<ScaleWithDistanceToCamera> scales;

void SceneObjectFollower::fields(Fields& f) {
    f("objectToFollow", objectToFollow);
    f("offset", offset);
    f("followRotation", followRotation);
    f("enableSmoothing", enableSmoothing);
    f("smoothTime", smoothTime);
}

void SceneObjectFollower::onLateFrame(float seconds) {
    constexpr float turnRate = 5;
    if (!objectToFollow) return;
    const Pose followed = objectToFollow->transform.drawn();
    // One unit ahead of the other's nose, then the offset, which does not turn with it.
    const Vector3 goal = followed.position + followed.rotation * forward + offset;
    transform().setPosition(enableSmoothing ? follow(transform().position(), goal, velocity, smoothTime, seconds)
                                            : goal);
    // smoothTime counts for the position only; a smoothed rotation uses the fixed turnRate.
    if (followRotation)
        transform().setRotation(enableSmoothing ? approach(transform().rotation(), followed.rotation, turnRate, seconds)
                                                : followed.rotation);
}

void TransformOrbiter::fields(Fields& f) {
    f("target", target);
    f("axis", axis);
    f("radius", radius);
    f("speed", speed);
    f("smoothTime", smoothTime);
    f("useUnscaledTime", useUnscaledTime);
}

void TransformOrbiter::onFrame(float seconds) {
    if (!target) return;
    // Replaced before its first use, so that both turning and smoothing run on the same time.
    if (useUnscaledTime) seconds = float(Clock::frameSeconds);
    const Quaternion turn = aroundAxis(axis, speed * seconds);
    const Vector3 centre = target->transform.position(), arm = turn * (transform().position() - centre);
    // The velocity turns along with the arm; otherwise it would still point along the arm of the
    // last frame and push the object off its circle.
    velocity = turn * velocity;
    transform().setRotation(turn * transform().rotation());
    // Only the distance is smoothed: with an arm of 6 and a radius of 10 the goal lies 4 further
    // out on the same arm.
    transform().setPosition(follow(centre + arm, centre + normalized(arm) * radius, velocity, smoothTime, seconds));
}

void RotateToFaceObject::fields(Fields& f) {
    f("target", target);
    f("speed", speed);
    f("useLocalUp", useLocalUp);
    f("useUnscaledTime", useUnscaledTime);
}

void RotateToFaceObject::onFrame(float seconds) {
    if (!target) return;
    const Vector3 nose = transform().forward(), way = target->transform.position() - transform().position();
    // Speed counts as radians a second here: 5 for 0.02 s is 0.1, handed on as about 5.7 degrees.
    const Vector3 next = turnTowards(nose, way, glm::degrees(speed * seconds));
    const Quaternion goal = looking(next, useLocalUp ? transform().up() : upward);
    transform().setRotation(
        approach(transform().rotation(), goal, speed, useUnscaledTime ? float(Clock::frameSeconds) : seconds));
}

void RotateToFaceCamera::fields(Fields& f) {
    f("offset", offset);
    f("ignoreX", ignoreX);
    f("ignoreY", ignoreY);
    f("ignoreZ", ignoreZ);
}

void RotateToFaceCamera::onLateFrame(float) {
    const Vector3 own = toAngles(transform().rotation()), camera = toAngles(engine().cameras.view().eye.rotation);
    const Vector3 angles{ignoreX ? own.x : camera.x, ignoreY ? own.y : camera.y, ignoreZ ? own.z : camera.z};
    // Multiplied from the right, the offset turns about the object's own axes after the camera's
    // angles.
    transform().setRotation(fromAngles(angles) * fromAngles(offset));
}

float ScaleWithDistanceToCamera::distanceToCamera() const {
    return distance(engine().cameras.view().eye.position, transform().position());
}

void ScaleWithDistanceToCamera::onStart() {
    startingDistance = distanceToCamera();
    startingScale = transform().localPose().scale;
}

void ScaleWithDistanceToCamera::onLateFrame(float) {
    // Starting 20 away, it is twice its first scale at 40. Reckoning from the first scale keeps
    // errors from adding up, and a start at distance 0 would divide by zero.
    if (startingDistance > 0) transform().setLocalScale(startingScale * (distanceToCamera() / startingDistance));
}
