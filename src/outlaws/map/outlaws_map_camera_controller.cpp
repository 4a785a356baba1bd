/*
 * Frames the sector map and lets a single finger drag the view over it. setVCamTargets hands the
 * nodes to the target group and gathers their bounds; the first pan ends the framing and turns
 * those bounds from places of nodes into places of the eye.
 */
#include "outlaws/map/outlaws_map_camera_controller.h"

#include "engine/cameras/target_group.h"
#include "engine/engine.h"

static const RegisterComponent<OutlawsMapCameraController> registered;

/// The height of the picture in the units of Finger.
static constexpr float unitsHigh = 720;

void OutlawsMapCameraController::fields(Fields& f) {
    f("cameraPanSensitivity", cameraPanSensitivity);
    f("margin", margin);
}

void OutlawsMapCameraController::onCreate() {
    engine().input.fingers.touching.subscribe(*this, [this](const Finger& finger) {
        const bool isAlone = engine().input.fingers.all().size() == 1;
        if (isAlone && !finger.startedOverInterface && !finger.overInterface && finger.moved != Vector2())
            pan(finger.moved);
    });
}

void OutlawsMapCameraController::setVCamTargets(const std::vector<Handle<SceneObject>>& nodes, float radius) {
    auto& group = require<TargetGroup>();
    group.targets.clear();
    boundary = {};
    for (const Handle<SceneObject>& node : nodes) {
        group.targets.push_back({.object = node, .radius = radius});
        boundary.include(node->transform.position());
    }
    require<VirtualCamera>().frames = object();
}

/// The map follows the finger.
void OutlawsMapCameraController::pan(Vector2 way) {
    auto& eye = require<VirtualCamera>();
    const Vector3 start = transform().position();
    if (eye.frames) {  // it shows the middle of the map
        const Vector3 fromMiddle = start - boundary.centre(), room = Vector3(margin, 0, margin);
        // With nodes from 0 to 100 on one axis, the eye at 20 and a margin of 10, the eye may go
        // from -40 to 80. This must happen once for each framing, or the shift would be added
        // again.
        boundary = {.lowest = boundary.lowest + fromMiddle - room, .highest = boundary.highest + fromMiddle + room};
        eye.frames = nullptr;
    }
    const Vector3 right = transform().rotation() * Vector3(1, 0, 0);
    const Vector3 ahead = cross(right, Vector3(0, 1, 0));
    // At a sensitivity of 90 a finger's way of 72 units moves the eye by 9.
    const Vector3 place = start + (ahead * way.y - right * way.x) * (cameraPanSensitivity / unitsHigh);
    transform().setPosition(clamp(place, boundary.lowest, boundary.highest));
}
