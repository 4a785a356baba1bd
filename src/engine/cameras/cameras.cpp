/*
 * Moves one eye each frame to where the live virtual camera stands. update() picks the camera,
 * starts a blend if it is new, lets it move itself and then sets the eye, with the tremble added.
 * The eye's last pose, speed and angle are where the next blend starts, so one blend can break
 * into another.
 */
#include "engine/cameras/cameras.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/cameras/virtual_camera.h"
#include "engine/engine.h"

View Cameras::view() const {
    Pose pose;
    if (eye) pose = DrawTime::drawing ? eye->transform.drawn() : eye->transform.pose();
    float degrees = DrawTime::drawing ? std::lerp(degreesBefore, degreesNow, DrawTime::sinceFrame) : degreesHigh;
    return {.eye = pose, .degreesHigh = degrees, .size = size};
}

SceneObject& Cameras::main() {
    if (!eye) eye = engine.scenes.lasting().create("main camera");
    return *eye;
}

void Cameras::switchedOn(const VirtualCamera& camera) {
    // Also drops handles of cameras that are gone, so that the list holds each living one once.
    std::erase_if(onceOn, [&](auto& other) { return !other || other == &camera; });
    onceOn.push_back(camera);
    // Forgetting it makes the next update treat it as new.
    if (shown == &camera) shown = {};
}

VirtualCamera* Cameras::live() const {
    auto last = std::find_if(onceOn.rbegin(), onceOn.rend(),
                             [](auto& camera) { return camera && camera->running() && !camera->asleep(); });
    return last == onceOn.rend() ? nullptr : last->get();
}

bool Cameras::blending() const { return passed < length - Clock::rounding; }

void Cameras::update() {
    // While released is held, shown becomes null, so the camera counts as new afterwards and the
    // eye glides back from where it was left.
    VirtualCamera* camera = released.held() ? nullptr : live();
    const bool fresh = camera && shown != camera;
    shown = camera;
    if (fresh) beginBlend(*camera);
    if (camera) move(*camera, realTime.held() ? float(Clock::frameSeconds) : engine.clock.frameTime, fresh);
    else {
        length = 0;
        speed = {};
    }

    // After a cut both angles are the new one, or pictures in between would show a zoom.
    degreesBefore = fresh && !blending() ? degreesHigh : degreesNow;
    degreesNow = degreesHigh;
}

void Cameras::beginBlend(const VirtualCamera& next) {
    const Transform& now = main().transform;
    start = {now.position(), speed, now.rotation(), degreesHigh};
    passed = 0;
    // A camera of another scene is cut to, and so is the very first, as shownScene starts at 0.
    length = next.scene().number() == shownScene ? blendSeconds.newest(normalBlendSeconds) : 0;
    shownScene = next.scene().number();
}

void Cameras::move(VirtualCamera& camera, float seconds, bool fresh) {
    camera.update(seconds, fresh);
    const Quaternion leaning = aroundAxis(forward, camera.roll) * tremble(camera, seconds);
    Vector3 position = camera.transform().position();
    Quaternion rotation = camera.transform().rotation() * leaning;
    degreesHigh = camera.degreesHigh;

    passed += seconds;
    Transform& transform = main().transform;
    if (blending()) {
        const float part = passed / length, weight = along(blendCurve, part);
        // The old speed fades evenly to 0 over the blend: 10 units a second roll on 10 * 0.75 / 2
        // = 3.75 units in 0.75 seconds.
        position = glm::mix(start.position + start.speed * passed * (1 - part / 2), position, weight);
        rotation = glm::slerp(start.rotation, rotation, weight);
        degreesHigh = std::lerp(start.degreesHigh, degreesHigh, weight);
    } else if (fresh) {
        speed = {};
        return transform.jumpTo(position, rotation);
    }
    // With no time passed the last speed is kept, and nothing is divided by 0.
    if (seconds > 0) speed = (position - transform.position()) / seconds;
    transform.setPosition(position);
    transform.setRotation(rotation);
}

/// Ever stronger blows add ever less, so that the fight can still be seen.
Quaternion Cameras::tremble(const VirtualCamera& camera, float seconds) {
    constexpr float mostDegrees = 3, amplitudeOfHalf = 4, swingsPerSecond = 0.15f;
    const auto [amplitude, frequency] = camera.noiseNow();
    noise += double(seconds) * frequency * swingsPerSecond * 2 * std::numbers::pi;
    // An amplitude of 4 gives 1.5 degrees and one of 12 gives 2.25.
    const float strength = mostDegrees * amplitude / (amplitude + amplitudeOfHalf);
    auto wave = [&](double pace) {
        return float(std::sin(noise * pace) + std::sin(noise * pace * std::numbers::phi + 1)) / 2;
    };
    return fromAngles(Vector3{wave(1), wave(0.83), wave(0.61)} * strength);
}
