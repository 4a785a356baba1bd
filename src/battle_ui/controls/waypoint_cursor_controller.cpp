/*
 * Draws a way as one line with a ring at each waypoint, or a pursuit as a line alone. Sizes come
 * from the height of the camera at the moment of the call, so a way that stays visible has to be
 * shown again when the camera rises or sinks. The cursors are kept from call to call and reused.
 */
#include "battle_ui/controls/waypoint_cursor_controller.h"

#include "engine/drawing/line_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"

static const RegisterComponent<WaypointCursorController> registered;

static float scaleFor(const View& view) {
    constexpr float usualHeight = 100;
    return std::abs(view.eye.position.y) / usualHeight;
}

static Vector3 onIce(Vector3 point) { return {point.x, 0, point.z}; }

// Must be read before the first draw, which overwrites the colour of the line.
void WaypointCursorController::onCreate() { moveColor = require<LineRenderer>().colour; }

void WaypointCursorController::show(Vector3 from, std::span<const Vector3> waypoints) {
    draw(from, waypoints, moveColor);
    placeCursors(waypoints);
}

void WaypointCursorController::showPursuit(Vector3 from, Vector3 to, bool isAttack) {
    draw(from, {&to, 1}, isAttack ? attackColor : moveColor);
    placeCursors({});
}

void WaypointCursorController::draw(Vector3 from, std::span<const Vector3> points, const Colour& colour) {
    constexpr float beside = 0.01f;
    const float scale = scaleFor(engine().cameras.view());
    auto& line = require<LineRenderer>();
    line.colour = colour;
    line.startWidth = line.endWidth = width * scale;
    line.pictureLength = patternLength * scale;
    line.positions = {from};
    for (Vector3 point : points) {
        // A band gets thin towards a corner. Points close beside the corner keep the thin part short.
        const Vector3 before = line.positions.back(), corner = onIce(point);
        // From x = 0 to a corner at x = 100 this adds points at 1, 99 and 100.
        line.positions.insert(line.positions.end(),
                              {glm::mix(before, corner, beside), glm::mix(corner, before, beside), corner});
    }
}

void WaypointCursorController::placeCursors(std::span<const Vector3> points) {
    // Surplus cursors go from the back, so the others keep their index; each is destroyed before
    // its handle is dropped.
    for (; cursors.size() > points.size(); cursors.pop_back()) cursors.back()->destroy();
    while (cursors.size() < points.size()) cursors.push_back(scene().instantiate(cursor, {.parent = &object()}));
    for (size_t i = 0; i < points.size(); ++i) {
        cursors[i]->require<RingRenderer>().colour = moveColor;
        cursors[i]->transform.jumpTo(onIce(points[i]), {});
        cursors[i]->transform.setLocalScale(Vector3(scaleFor(engine().cameras.view())));
    }
}
