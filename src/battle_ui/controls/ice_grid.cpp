/*
 * Draws the grid as glowing ribbons, two for each step from the middle, one along each axis, cut
 * to the circle.
 */
#include "battle_ui/controls/ice_grid.h"

#include "engine/drawing/painters/frame.h"

static const RegisterComponent<IceGrid> registered;

void IceGrid::fields(Fields& f) {
    Drawable::fields(f);
    f("spacing", spacing);
}

void IceGrid::draw(gfx::Frame& frame) const {
    constexpr float widthByHeight = 0.0022f, middleOfPicture = 0.5f, faint = 0.4f;
    constexpr int strongEvery = 4;
    constexpr int pieces = 16;  // of each half: a band that reaches far behind the eye is not drawn well
    const float picture = float(fx::spriteLook("dash").first);
    // Widens with the height of the eye, which keeps the lines equally fine: 0.22 at a height of
    // 100.
    const float width = frame.view.eye.position.y * widthByHeight;
    const int lines = int(radius / spacing);
    for (int i = -lines; i <= lines; ++i) {
        const float aside = float(i) * spacing, half = std::sqrt(radius * radius - aside * aside);
        const Vector4 light(colour.light() * colour.w * (i % strongEvery ? faint : 1), 0);
        for (auto [along, across] : {std::pair{forward, rightward}, {rightward, forward}}) {
            fx::RibbonLine line{{}, picture};
            for (int piece = -pieces; piece <= pieces; ++piece)
                line.points.push_back(
                    {across * aside + along * (half * float(piece) / pieces), width, light, middleOfPicture});
            frame.effects.ribbons.push_back(std::move(line));
        }
    }
}
