#include "engine/input/fingers.h"

#include <algorithm>
#include <cmath>

#include <glm/trigonometric.hpp>

const Finger* Fingers::find(int number) const {
    auto found = std::ranges::find(touches, number, &Finger::number);
    return found == touches.end() ? nullptr : &*found;
}

float Fingers::spread() const {
    if (touches.size() < 2) return 1;
    float before = distance(touches[0].lastPosition, touches[1].lastPosition);
    return before > 1 ? distance(touches[0].position, touches[1].position) / before : 1;
}

float Fingers::twist() const {
    if (touches.size() < 2) return 0;
    Vector2 before = touches[1].lastPosition - touches[0].lastPosition, now = touches[1].position - touches[0].position;
    return glm::degrees(std::atan2(before.x * now.y - before.y * now.x, dot(before, now)));
}

void Fingers::beginFrame(float seconds) {
    std::erase_if(touches, [](const Finger& finger) { return finger.lifted; });
    for (Finger& finger : touches) {
        finger.age += seconds;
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
    auto finger = std::ranges::find_if(touches, [&](const Finger& f) { return f.device == event.finger && !f.lifted; });
    if (finger == touches.end()) return;
    Vector2 way = (event.pixel - finger->position) * unitsPerPixel;
    finger->position = event.pixel;
    finger->moved += way;
    finger->movedSinceDown += way;
    finger->overInterface = overInterface;
    finger->lifted = event.kind == InputEvent::FingerUp;
}

void Fingers::raiseEvents() {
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
