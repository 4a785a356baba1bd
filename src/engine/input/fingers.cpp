/*
 * Follows touches from frame to frame and finds the gestures in them. Input calls beginFrame, then
 * handle for each touch, then raiseEvents unless touch is held off. A lifted finger stays in the
 * list for the rest of its frame, so that listeners still find it, and beginFrame removes it in
 * the next.
 */
#include "engine/input/fingers.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include <glm/trigonometric.hpp>

const Finger* Fingers::find(int number) const {
    auto found = std::ranges::find(touches, number, &Finger::number);
    // This points into the list, so it must not be kept: adding or removing touches can make it
    // invalid.
    return found == touches.end() ? nullptr : &*found;
}

/// The ways between the first two fingers in the last frame and now. A finger that came down on the interface does not
/// count: it may rest on a button.
static std::optional<std::pair<Vector2, Vector2>> waysBetween(const std::vector<Finger>& touches) {
    std::vector<const Finger*> free;
    // The list is in the order of touching, so the first two stay the same pair until one of them
    // is gone.
    for (const Finger& finger : touches)
        if (!finger.startedOverInterface) free.push_back(&finger);
    if (free.size() < 2) return {};
    return std::pair(free[1]->lastPosition - free[0]->lastPosition, free[1]->position - free[0]->position);
}

float Fingers::spread() const {
    const auto ways = waysBetween(touches);
    // Below a pixel apart the ratio would leap or divide by zero. From 100 to 150 pixels apart
    // gives 1.5.
    return ways && length(ways->first) > 1 ? length(ways->second) / length(ways->first) : 1;
}

float Fingers::twist() const {
    const auto ways = waysBetween(touches);
    if (!ways) return 0;
    const auto [before, now] = *ways;
    // Cross and dot product give the signed angle. From (1, 0) to (0, 1) they are 1 and 0, so 90
    // degrees, clockwise because y points down.
    return glm::degrees(std::atan2(before.x * now.y - before.y * now.x, dot(before, now)));
}

void Fingers::beginFrame(float seconds) {
    std::erase_if(touches, [](const Finger& finger) { return finger.lifted; });
    for (Finger& finger : touches) {
        finger.age += seconds;
        // Set once a frame, so several moves within it count together.
        finger.lastPosition = finger.position;
        finger.moved = {};
    }
}

void Fingers::handle(const InputEvent& event, bool overInterface, float unitsPerPixel) {
    if (event.kind == InputEvent::FingerDown)
        touches.push_back({.number = ++count,
                           .device = event.finger,
                           .position = event.pixel,
                           .lastPosition = event.pixel,
                           .startedOverInterface = overInterface});
    // Devices use their numbers again, so a lifted finger is passed over: a quick second touch in
    // the same frame is a new one. Moves of a mouse without its button down find nothing and end
    // here.
    auto finger = std::ranges::find_if(touches, [&](const Finger& f) { return f.device == event.finger && !f.lifted; });
    if (finger == touches.end()) return;
    // In a picture 1440 pixels high a pixel is half a unit, so 100 pixels are 50 units.
    Vector2 way = (event.pixel - finger->position) * unitsPerPixel;
    finger->position = event.pixel;
    finger->moved += way;
    finger->movedSinceDown += way;
    finger->overInterface = overInterface;
    finger->lifted = event.kind == InputEvent::FingerUp;
}

void Fingers::raiseEvents() {
    // The way is the straight one from first to last place, in units. From 16 to 60 it is neither
    // tap nor swipe, and after 0.3 seconds neither is raised.
    constexpr float mostSeconds = 0.3f, mostWayOfTap = 16, leastWayOfSwipe = 60;
    for (const Finger& finger : touches) {
        touching.raise(finger);
        if (!finger.lifted) continue;
        lifted.raise(finger);
        float way = length(finger.movedSinceDown);
        if (finger.age > mostSeconds) continue;
        if (way < mostWayOfTap) tapped.raise(finger);
        else if (way > leastWayOfSwipe) swiped.raise(finger);
    }
}
