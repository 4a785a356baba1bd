#pragma once

#include "engine/drawing/painters/frame.h"
#include "engine/drawing/painters/gl.h"

namespace gfx {

/// Turns the several samples of each pixel into the scene. It darkens places where surfaces come close to each other: a
/// gun on its ring, a tower on its deck. And it draws lines around models that ask for them.
class ResolvePainter {
public:
    void resize(glm::ivec2 size, GLenum format);
    /// Leaves the depth bound.
    void draw(const Frame& frame, const Target& samples, const Target& scene, bool occlusion);

private:
    Target flat, depth, dark;  // the last of half the size
    VertexArray nothing = makeVertexArray();
    Program resolve{"resolve"}, occlude{"occlusion"};
};

}  // namespace gfx
