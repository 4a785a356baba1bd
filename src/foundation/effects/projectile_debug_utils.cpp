/*
 * Builds debug shapes from line and ring renderers in the current scene. Spheres and cubes are
 * modelled at size 1 around their object, whose scale then brings them to the size asked for.
 * Single lines keep a scale of 1 and hold real distances from their start. `drawDrift` puts two
 * such lines end to end and sees to their removal itself.
 */
#include "foundation/effects/projectile_debug_utils.h"

#include "engine/drawing/line_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"

/// How wide the edges of shapes are; their size multiplies it.
static constexpr float lineWidth = 0.2f;
/// How wide a single line is, in units.
static constexpr float singleLineWidth = 0.6f;

static SceneObject& marker(Vector3 location, float size) {
    SceneObject& object = Engine::current().scene().create("debug marker", {.position = location});
    object.transform.setLocalScale(Vector3(size));
    return object;
}

static void addLine(SceneObject& object, std::vector<Vector3> points, Colour colour, float alpha,
                    float width = lineWidth) {
    auto& line = object.add<LineRenderer>();
    line.positions = std::move(points);
    line.local = true;
    line.startWidth = line.endWidth = width;
    // The alpha passed in replaces the colour's own.
    line.colour = Vector4(Vector3(colour), alpha);
}

/// Three discs through its middle.
SceneObject& ProjectileDebugUtils::drawDebugSphere(Vector3 location, float radius, Colour colour, float alpha) {
    SceneObject& sphere = marker(location, 2 * radius);
    for (Vector3 axis : {rightward, upward, forward}) {
        auto& disc =
            sphere.scene().create("disc", {.rotation = aroundAxis(axis, 90), .parent = &sphere}).add<RingRenderer>();
        // The parent's scale is the diameter, so half of it is the radius: for a radius of 3 the
        // scale is 6, and 0.5 * 6 is 3.
        disc.radius = 0.5f;
        disc.width = lineWidth;
        disc.inside = 0.3f;
        disc.colour = Vector4(Vector3(colour), alpha);
    }
    return sphere;
}

SceneObject& ProjectileDebugUtils::drawDebugCube(Vector3 location, float size, Colour colour, float alpha) {
    SceneObject& cube = marker(location, size);
    for (Vector3 along : {rightward, upward, forward}) {
        // The two axes across the edges. For (1, 0, 0) they are (0, 1, 0) and (0, 0, 1), and the
        // first edge runs from (-0.5, 0.5, 0.5) to (0.5, 0.5, 0.5). Three directions with four
        // edges each make the twelve of a cube.
        Vector3 first{along.z, along.x, along.y}, second = cross(along, first);
        for (Vector3 edge : {first + second, first - second, second - first, -first - second})
            addLine(cube, {(edge - along) / 2.f, (edge + along) / 2.f}, colour, alpha);
    }
    return cube;
}

SceneObject& ProjectileDebugUtils::drawDebugLine(Vector3 from, Vector3 to, Colour colour, float alpha) {
    SceneObject& line = marker(from, 1);
    addLine(line, {Vector3(), to - from}, colour, alpha, singleLineWidth);
    return line;
}

void ProjectileDebugUtils::drawDrift(const Component& drifting, Vector3 direction) {
    constexpr int framesBetween = 5;
    constexpr float corner = 20, end = 25;
    constexpr double lasts = 0.5;
    if (!drifting.clock().everyGameFrames(framesBetween, drifting.ordinal())) return;
    const Vector3 here = drifting.transform().position();
    // With a direction of length 1, white covers the first 20 units and red the 5 after them.
    drawDebugLine(here, here + direction * corner, white, 1).destroyAfter(lasts);
    drawDebugLine(here + direction * corner, here + direction * end, red, 1).destroyAfter(lasts);
}
