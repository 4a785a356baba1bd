/*
 * Turns a row of points into one ribbon for the frame's effects. Each point gets its place in the
 * world, half its width, a blended colour and a coordinate along the picture. The coordinate comes
 * either from the distance passed so far or from the point's share of the line.
 */
#include "engine/drawing/line_renderer.h"

#include <algorithm>

#include "engine/drawing/painters/frame.h"

static const RegisterComponent<LineRenderer> registered;

void LineRenderer::fields(Fields& f) {
    Drawable::fields(f);
    f("positions", positions);
    f("local", local);
    f("startWidth", startWidth);
    f("endWidth", endWidth);
    f("colours", colours);
    f("cover", cover);
    f("picture", picture);
    f("pictureLength", pictureLength);
    f("offset", offset);
    f("scroll", scroll);
}

Bounds LineRenderer::bounds() const {
    Bounds box;
    Pose place = local ? transform().pose() : Pose();
    for (Vector3 point : positions) box.include(place.toWorld(point));
    return box;
}

void LineRenderer::draw(gfx::Frame& frame) const {
    // One point makes no line, and `last` would be 0 below, where it divides.
    if (positions.size() < 2) return;
    Pose place = local ? transform().drawn() : Pose();
    fx::RibbonLine line{{}, float(fx::spriteLook(picture).first)};
    float passed = 0, last = float(positions.size() - 1);
    for (size_t i = 0; i < positions.size(); ++i) {
        Vector3 point = place.toWorld(positions[i]);
        if (i) passed += distance(point, line.points.back().position);
        float share = float(i) / last;
        Colour own = colour;
        if (!colours.empty()) {
            // With three colours and a share of 0.75, `at` is 1.5: half of colour 1 and half of
            // colour 2. At the end `at` is 2, and the limit on `after` keeps it inside the list.
            float at = share * float(colours.size() - 1);
            size_t before = size_t(at), after = std::min(before + 1, colours.size() - 1);
            own = colour * glm::mix(Vector4(colours[before]), Vector4(colours[after]), at - float(before));
        }
        // The share counts points, not distance, so unevenly spaced points stretch the picture
        // when it has no length of its own.
        float along = pictureLength > 0 ? passed / pictureLength : share;
        // Opacity multiplies light and cover alike, as the blending of effects expects; with cover
        // 0 the line only adds light.
        line.points.push_back({point, glm::mix(startWidth, endWidth, share) / 2, Vector4(own.light(), cover) * own.w,
                               along - offset - scroll * frame.seconds});
    }
    frame.effects.ribbons.push_back(std::move(line));
}
