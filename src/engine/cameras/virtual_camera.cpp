/*
 * Places and turns a camera at each update, in one of two ways. With frames it turns first and
 * then backs off until the group fits; otherwise it follows its object and then turns to what it
 * looks at. Both go through the damped follow, whose speeds the camera keeps from one update to
 * the next. A fresh camera drops them and jumps straight to its goal.
 */
#include "engine/cameras/virtual_camera.h"

#include <algorithm>
#include <cmath>

#include "engine/cameras/target_group.h"
#include "engine/engine.h"

static const RegisterComponent<VirtualCamera> registered;

void VirtualCamera::fields(Fields& f) {
    f("frames", frames);
    f("follows", follows);
    f("offset", offset);
    f("looksAt", looksAt);
    f("damping", damping);
    f("turnDamping", turnDamping);
    f("place", place);
    f("softZone", softZone);
    f("nearest", nearest);
    f("degreesHigh", degreesHigh);
    f("roll", roll);
    f("noise", noise);
}

void VirtualCamera::Noise::fields(Fields& f) {
    f("amplitude", amplitude);
    f("frequency", frequency);
}

void VirtualCamera::onEnable() { engine().cameras.switchedOn(*this); }
void VirtualCamera::onDisable() { shaken.reset(); }

void VirtualCamera::shake(Noise from, Noise to, const Course& course) {
    // The noises are captured by copy, since the course runs on after this call.
    shaking.start(*this, 0.f, 1.f, course, [=, this](float part) {
        if (part < 1)
            shaken = {std::lerp(from.amplitude, to.amplitude, part), std::lerp(from.frequency, to.frequency, part)};
        else shaken.reset();
    });
}

/// Follows a point with a lag of its own for each axis of the picture. Only the way is turned into the picture and
/// back: turned places are rounded, and a camera at rest would tremble.
static Vector3 follow(Vector3 from, Vector3 to, Vector3& speed, Quaternion picture, Vector3 damping, float seconds) {
    const Vector3 before = inverse(picture) * (from - to);
    Vector3 away = before, way = inverse(picture) * speed;
    for (int axis = 0; axis < 3; ++axis) away[axis] = follow(away[axis], 0, way[axis], damping[axis], seconds);
    speed = picture * way;
    return from + picture * (away - before);
}

void VirtualCamera::update(float seconds, bool fresh) {
    if (fresh) speed = seenSpeed = {};
    if (frames) {  // where it stands depends on where it looks
        turn(seconds, fresh);
        frame(seconds, fresh);
    } else {
        if (follows) moveTo(follows->transform.drawn().toWorld(offset), seconds, fresh);
        turn(seconds, fresh);
    }
}

void VirtualCamera::turn(float seconds, bool fresh) {
    auto subject = subjectOf(looksAt.get());
    if (!subject) return;
    // Damps the point and not the rotation; its depth gets a damping of 0.
    seenPoint = fresh
                    ? subject->middle
                    : follow(seenPoint, subject->middle, seenSpeed, transform().rotation(), {turnDamping, 0}, seconds);
    transform().lookAt(seenPoint);
}

void VirtualCamera::frame(float seconds, bool fresh) {
    auto subject = subjectOf(frames.get());
    if (!subject) return;
    const Quaternion picture = transform().rotation();
    const Vector2 half = View{.degreesHigh = degreesHigh, .size = engine().cameras.size}.halfSize();
    float away = nearest;
    for (auto& [fromMiddle, radius] : subject->balls) {
        const Vector3 seen = inverse(picture) * fromMiddle;
        // From how far the ball touches the edge of the picture: with half 0.5, a ball 2 units
        // aside, 1 beyond the middle and of radius 0 needs 2 / 0.5 - 1 = 3. The root allows for
        // the slant of that edge.
        const Vector2 needed = (abs(Vector2(seen)) + radius * sqrt(1.f + half * half)) / half;
        away = std::max(away, std::max(needed.x, needed.y) - seen.z);
    }
    // A place of 0.75, 0.5 gives half.x / 2 to the right; y is turned over, as places count from
    // the top.
    const Vector2 side = Vector2{2 * place.x - 1, 1 - 2 * place.y} * half;  // of the middle, at a distance of 1
    moveTo(subject->middle - picture * (Vector3{side, 1} * away), seconds, fresh);

    // Looks again after the damped move, which may lag: the middle is to stay in the soft zone
    // around its place.
    const Vector3 seen = inverse(picture) * (subject->middle - transform().position());
    if (seen.z <= 0) return;
    const Vector2 most = softZone * half * seen.z, wanted = side * seen.z;
    // With wanted 0, most 2 and seen 3, kept is 2, and the eye moves 1 after it.
    const Vector2 kept = clamp(Vector2(seen), wanted - most, wanted + most);
    transform().move(picture * Vector3{Vector2(seen) - kept, 0});
}

void VirtualCamera::moveTo(Vector3 goal, float seconds, bool fresh) {
    transform().setPosition(
        fresh ? goal : follow(transform().position(), goal, speed, transform().rotation(), damping, seconds));
}
