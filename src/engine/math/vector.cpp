/*
 * Calculates with directions, turns and camera matrices, and moves values towards targets over
 * time. Angles go in and out in degrees. moveTowards and turnTowards take a step of limited size,
 * follow keeps a velocity that the caller must hand back each time, and approach closes a share of
 * the gap without one. The three kinds of follow meet in spring.
 */
#include "engine/math/vector.h"

#include <algorithm>
#include <cmath>

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>

// A vector of length zero stays zero instead of becoming NaN; looking relies on that.
Vector3 normalized(Vector3 v) {
    float l = length(v);
    return l > 0 ? v / l : Vector3{};
}

// atan2 stays exact for nearly equal or opposite directions, where an arc cosine loses digits, and
// needs no unit vectors.
float angleBetween(Vector3 a, Vector3 b) { return glm::degrees(std::atan2(length(cross(a, b)), dot(a, b))); }

float angleBetween(Quaternion a, Quaternion b) {
    Quaternion turn = conjugate(a) * b;
    // q and -q are the same turn; without abs the long way round could come out.
    return 2 * glm::degrees(std::atan2(length(Vector3{turn.x, turn.y, turn.z}), std::abs(turn.w)));
}

Quaternion aroundAxis(Vector3 axis, float degrees) { return glm::angleAxis(glm::radians(degrees), normalized(axis)); }

Quaternion fromAngles(Vector3 degrees) {
    // Read from the right: roll first, then pitch, then yaw. toAngles takes them apart in the same
    // order.
    return aroundAxis(upward, degrees.y) * aroundAxis(rightward, degrees.x) * aroundAxis(forward, degrees.z);
}

Vector3 toAngles(Quaternion rotation) {
    Vector3 nose = rotation * forward;
    // Rounding can push the nose slightly past 1, where asin gives NaN.
    float pitch = glm::degrees(std::asin(std::clamp(-nose.y, -1.f, 1.f)));
    float yaw = glm::degrees(std::atan2(nose.x, nose.z));
    // Undoes yaw and pitch, so that what is left of the right-hand side shows the roll.
    Vector3 side = conjugate(fromAngles({pitch, yaw, 0})) * (rotation * rightward);
    return {pitch, yaw, glm::degrees(std::atan2(side.y, side.x))};
}

Quaternion looking(Vector3 direction, Vector3 up) {
    Vector3 z = normalized(direction);
    if (z == Vector3{}) return {};
    Vector3 x = cross(up, z);
    // When up lies along the direction the cross product vanishes, so another vector stands in,
    // chosen by how steep the direction is.
    if (length(x) < 1e-5f) x = cross(std::abs(z.y) > 0.9f ? -forward * z.y : upward, z);  // straight up or down
    x = normalized(x);
    // The given up need not be at right angles to the direction; cross(z, x) is.
    return glm::normalize(glm::quat_cast(glm::mat3(x, cross(z, x), z)));
}

float moveTowards(float from, float to, float most) {
    return std::abs(to - from) <= most ? to : from + std::copysign(most, to - from);
}

Vector3 moveTowards(Vector3 from, Vector3 to, float most) {
    return distance(from, to) <= most ? to : from + normalized(to - from) * most;
}

Quaternion turnTowards(Quaternion from, Quaternion to, float mostDegrees) {
    float angle = angleBetween(from, to);
    // With 90 degrees to go and 30 allowed, this goes a third of the way.
    return angle <= mostDegrees ? to : glm::normalize(glm::slerp(from, to, mostDegrees / angle));
}

Vector3 turnTowards(Vector3 from, Vector3 to, float mostDegrees) {
    float angle = angleBetween(from, to), size = length(from);
    if (size == 0 || to == Vector3{}) return from;
    // Keeps the length of from; to gives just the direction.
    if (angle <= mostDegrees) return normalized(to) * size;
    Vector3 axis = cross(from, to);
    // Opposite vectors have no axis of their own, so one across from is chosen. The limit scales
    // with both lengths, so that short vectors are not taken for opposite ones.
    if (length(axis) < 1e-6f * size * length(to))
        axis = cross(from, std::abs(from.y) < 0.9f * size ? upward : rightward);  // back to front
    return aroundAxis(axis, mostDegrees) * from;
}

static float shorter(float way, float most) { return std::clamp(way, -most, most); }
static Vector3 shorter(Vector3 way, float most) { return length(way) <= most ? way : normalized(way) * most; }

/// The exact course of a critically damped spring, so that the result does not depend on the length of the steps.
template <class T> static T spring(T value, T target, T& velocity, float smoothing, float seconds, float topSpeed) {
    // No time has passed, so the velocity stays as it is too.
    if (seconds <= 0) return value;
    if (smoothing <= 0 && topSpeed == anySpeed) {
        velocity = T{};
        return target;
    }
    // With a top speed, a smoothing of 0 gets this far and would divide by zero below.
    smoothing = std::max(smoothing, 1e-4f);
    if (topSpeed < anySpeed)
        target = value +
                 shorter(target - value, topSpeed * smoothing);  // a spring behind what flees at top speed is that long
    float stiffness = 2 / smoothing, decay = std::exp(-stiffness * seconds);
    // Both are taken from the old velocity, before the next line overwrites it.
    T away = value - target, push = velocity + stiffness * away;
    velocity = (velocity - stiffness * seconds * push) * decay;
    return target + (away + push * seconds) * decay;
}

float follow(float value, float target, float& velocity, float smoothing, float seconds, float topSpeed) {
    return spring(value, target, velocity, smoothing, seconds, topSpeed);
}
Vector3 follow(Vector3 value, Vector3 target, Vector3& velocity, float smoothing, float seconds, float topSpeed) {
    return spring(value, target, velocity, smoothing, seconds, topSpeed);
}
float followAngle(float angle, float target, float& velocity, float smoothing, float seconds, float topSpeed) {
    // The target is set relative to the current angle, so the spring runs on from there and its
    // result is not wrapped here.
    return spring(angle, angle + angleDifference(angle, target), velocity, smoothing, seconds, topSpeed);
}

// Makes steps add up: at rate 5, 0.1 s closes 39% of the gap, and so do two steps of 0.05 s with
// 22% each of what is left.
static float share(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }
float approach(float from, float to, float rate, float seconds) { return from + (to - from) * share(rate, seconds); }
Vector3 approach(Vector3 from, Vector3 to, float rate, float seconds) {
    return from + (to - from) * share(rate, seconds);
}
Quaternion approach(Quaternion from, Quaternion to, float rate, float seconds) {
    return glm::normalize(glm::slerp(from, to, share(rate, seconds)));
}

Matrix4 Pose::matrix() const {
    // A point is scaled first, then turned, then moved; another order would stretch or swing the
    // position.
    return glm::scale(glm::translate(Matrix4(1), position) * glm::mat4_cast(rotation), scale);
}

Matrix4 viewFrom(const Pose& camera) {
    // The reverse of the camera's pose: moves back first, then turns back. Its scale is left out.
    return glm::mat4_cast(conjugate(camera.rotation)) * glm::translate(Matrix4(1), -camera.position);
}

Matrix4 perspective(float degreesHigh, float widthByHeight, float nearest, float farthest) {
    // Left-handed, with depth from -1 to 1 after the division.
    return glm::perspectiveLH_NO(glm::radians(degreesHigh), widthByHeight, nearest, farthest);
}
