#pragma once

#include "engine/drawing/painters/model_painter.h"

namespace gfx {

/// Shadows of the sun. What is near gets a finer picture of them than what is far: three pictures side by side, each
/// for things four times as far away as the one before.
class ShadowPainter {
public:
    static constexpr int cascades = 3;

    void resize(int level);
    /// Where a place is on the pictures; for the shaders.
    void aim(const Frame& frame, Vector3 sunFrom, Matrix4 (&toShadow)[cascades]);
    /// Leaves the depth buffer's own settings changed.
    void draw(ModelPainter& models, const Stream& stream, const Frame& frame);
    void bind() const { shadows.depth.bind(Unit::Shadow); }

    /// How far from the eye each picture reaches, and the size of a pixel on it.
    Vector4 reaches() const { return {reach[0], reach[1], reach[2], 1 / float(size)}; }

private:
    static constexpr float reach[cascades] = {40, 160, 640};
    int size = 0;  // of each
    Target shadows;
};

}  // namespace gfx
