#pragma once

#include "engine/drawing/painters/gl.h"
#include "engine/drawing/painters/sky.h"

namespace gfx {

/// Paints a sky once, which takes a moment, and then shows it behind every picture.
class SkyPainter {
public:
    /// `size`: of each side of the painted cube, in pixels.
    void paint(const Sky& sky, int size);
    void draw(Vector3 tint);
    /// Binds it for what mirrors it.
    void bind() const { cube.bind(Unit::Sky); }

private:
    Texture cube, sight;
    VertexArray nothing = makeVertexArray();
    Program painter{"sky", shaderText("sky_clouds") + shaderText("sky_bodies")}, show{"sky_show"}, stars{"stars"};
    int starCount = 0;
};

}  // namespace gfx
