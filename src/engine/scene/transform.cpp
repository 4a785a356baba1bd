/*
 * Keeps a local pose together with an earlier one, so that drawing can glide between them. Setters
 * pass through `remember`, which saves the earlier pose and the period of the change, while jumps
 * switch that off. The drawn pose is blended from both, parent by parent.
 */
#include "engine/scene/transform.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include <glm/trigonometric.hpp>

uint32_t Transform::newest() { return DrawTime::period; }

void Transform::remember() {
    // A change right after a step keeps the start of that step: with a step in period 7 and a
    // change in period 8, `changedIn` stays 7 and the earlier pose is the one from before the
    // step.
    bool movedByStepOfThisFrame = changedIn == DrawTime::lastStep && DrawTime::period == DrawTime::lastStep + 1;
    if (jumpedIn == DrawTime::period || changedIn == DrawTime::period || movedByStepOfThisFrame) return;
    changedIn = DrawTime::period;
    earlierPosition = local.position;
    earlierRotation = local.rotation;
}

/// A number that is none would spread through everything that it touches. The call that brings it ends here.
static void refuseNaN(float sum) {
    if (!std::isfinite(sum)) throw std::domain_error("a place that is no number");
}

void Transform::setLocalPosition(Vector3 position) {
    refuseNaN(position.x + position.y + position.z);
    remember();
    local.position = position;
}

void Transform::setLocalRotation(Quaternion rotation) {
    refuseNaN(rotation.x + rotation.y + rotation.z + rotation.w);
    remember();
    local.rotation = rotation;
}

void Transform::setPosition(Vector3 position) { setLocalPosition(parent ? parent->toLocal(position) : position); }
void Transform::setRotation(Quaternion rotation) {
    setLocalRotation(parent ? inverse(parent->rotation()) * rotation : rotation);
}

void Transform::jumpTo(Vector3 position, Quaternion rotation) {
    // Both marks come before the setters: the first ends a glide under way, the second keeps
    // `remember` from starting one in this period.
    changedIn = 0;
    jumpedIn = DrawTime::period;
    setPosition(position);
    setRotation(rotation);
}

void Transform::jumpTo(const Pose& pose, Space space) {
    changedIn = 0;
    jumpedIn = DrawTime::period;
    local = parent && space == Space::World ? parent->pose().toLocal(pose) : pose;
}

void Transform::turnTowards(Vector3 point, float mostDegrees) {
    Quaternion now = rotation();
    Vector3 nose = now * ::forward, way = normalized(point - position()), axis = cross(nose, way);
    float sine = length(axis), cosine = dot(nose, way);
    if (sine < 1e-6f && cosine >= 0) return;  // it shows there already, or stands there
    // At a right angle the sine is 1 and the cosine 0, which gives 90 degrees, cut to 30 if
    // `mostDegrees` is 30.
    float degrees = std::min(mostDegrees, glm::degrees(std::atan2(sine, cosine)));
    // Directly behind, the cross product has no usable direction, so it turns around its own up
    // axis.
    setRotation(glm::normalize(aroundAxis(sine < 1e-6f ? now * upward : axis, degrees) * now));
}

Pose Transform::drawn() const { return parent ? parent->drawn() * drawnInParent() : drawnInParent(); }

Pose Transform::drawnInParent() const {
    // What went from 0 to 10 in the last step is drawn at 2.5 when `sinceStep` is 0.25. Older
    // changes have arrived and count as 1.
    float part = !changedIn                         ? 1
                 : changedIn == DrawTime::lastStep  ? DrawTime::sinceStep
                 : changedIn == DrawTime::lastFrame ? DrawTime::sinceFrame
                                                    : 1;
    Pose now = local;
    if (part < 1) {  // what has not moved stays as it is: rounding would let it tremble
        if (earlierPosition != local.position) now.position = glm::mix(earlierPosition, local.position, part);
        if (earlierRotation != local.rotation) now.rotation = glm::slerp(earlierRotation, local.rotation, part);
    }
    return now;
}
