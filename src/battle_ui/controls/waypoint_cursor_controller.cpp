#include "battle_ui/controls/waypoint_cursor_controller.h"

#include "engine/drawing/line_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"

static const RegisterComponent<WaypointCursorController> registered;

void WaypointCursorController::show(Vector3 from, std::span<const Vector3> waypoints) {
    constexpr float usualHeight = 100, beside = 0.01f;
    const float scale = std::abs(engine().cameras.view().eye.position.y) / usualHeight;
    for (; cursors.size() > waypoints.size(); cursors.pop_back()) cursors.back()->destroy();
    while (cursors.size() < waypoints.size()) cursors.push_back(scene().instantiate(cursor, {.parent = &object()}));

    auto& line = require<LineRenderer>();
    line.startWidth = line.endWidth = width * scale;
    line.pictureLength = patternLength * scale;
    line.positions = {from};
    for (size_t i = 0; i < waypoints.size(); ++i) {
        const Vector3 onIce{waypoints[i].x, 0, waypoints[i].z};
        // A band gets thin towards a corner: points close beside it keep that short.
        const Vector3 before = line.positions.back();
        line.positions.insert(line.positions.end(),
                              {glm::mix(before, onIce, beside), glm::mix(onIce, before, beside), onIce});
        cursors[i]->require<RingRenderer>().colour = line.colour;
        cursors[i]->transform.jumpTo(onIce, {});
        cursors[i]->transform.setLocalScale(Vector3(scale));
    }
}
