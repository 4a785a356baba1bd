#pragma once

#include <limits>
#include <optional>

#include "engine/drawing/painters/gl.h"
#include "engine/drawing/painters/sky.h"

namespace gfx {

/// All that there is to see from the middle of a cube, and once more, sharply, what everybody looks at. Through haze it
/// is seen blurred.
struct PaintedSky {
    Sky sky;
    Texture cube, blurred, sight;
    /// How the sharp part lies.
    Vector3 right{}, up{}, ahead{};
    /// Half the width of the sharp part, at a distance of 1.
    float width = 1;
    int strips = 0;
};

/// Paints each sky once, and then shows it behind every picture. Without a graphics card the painting takes seconds, so
/// it can be spread over many pictures, and until it is done the sky before it is seen.
class SkyPainter {
public:
    /// `size`: of each side of the painted cube, in pixels.
    void begin(const Sky& sky, int size);
    /// Goes on with what was begun, if there is anything left, for about so long.
    void paint(double seconds = std::numeric_limits<double>::infinity());
    void draw(Vector3 tint);
    /// Binds the sky for what mirrors it, and for what lies in the haze.
    void bind() const;
    /// The sky that is seen.
    const Sky& sky() const { return shown.sky; }

private:
    void paintStrip();
    void showComing();
    void blurSky();

    PaintedSky shown;
    std::optional<PaintedSky> coming;
    VertexArray nothing = makeVertexArray();
    Program painter{"sky", shaderText("sky_clouds") + shaderText("sky_bodies")}, show{"sky_show"}, blur{"sky_blur"},
        stars{"stars"};
};

}  // namespace gfx
