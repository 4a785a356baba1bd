#pragma once

#include <span>

#include "engine/math/colour.h"
#include "engine/scene/component.h"

/// Draws one way on the ice: a cursor at each waypoint, and the line beside this component from a unit through all of
/// them. Both look equally large from every height.
class WaypointCursorController : public Component {
public:
    /// Shows the way through these waypoints. Without any, nothing is seen.
    void show(Vector3 from, std::span<const Vector3> waypoints);
    /// Shows the line alone, to somebody whom the unit follows.
    void showPursuit(Vector3 from, Vector3 to, bool isAttack);
    void clear() { show({}, {}); }

    /// The template of a cursor. Its first ring takes the colour of the line.
    std::string cursor = "waypoint_cursor";
    /// How wide the line is when the camera is 100 units above the ice.
    float width = 1;
    /// How long the line's pattern is when the camera is 100 units above the ice.
    float patternLength = 3;
    /// The colour of the line to an enemy; any other line has its own.
    Colour attackColor;

    void fields(Fields& f) override {
        f("cursor", cursor);
        f("width", width);
        f("patternLength", patternLength);
        f("attackColor", attackColor);
    }
    void onCreate() override;

private:
    void draw(Vector3 from, std::span<const Vector3> points, const Colour& colour);
    void placeCursors(std::span<const Vector3> points);

    Colour moveColor;
    std::vector<Handle<SceneObject>> cursors;
};
