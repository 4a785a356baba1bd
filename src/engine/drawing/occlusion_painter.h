#pragma once

#include "engine/drawing/gl.h"

namespace gfx {

/// Darkens the scene where surfaces come close to each other: a gun on its ring, a tower on its deck.
class OcclusionPainter {
public:
    void resize(glm::ivec2 size, GLenum format) { dark = Target((size + 1) / 2, format); }
    /// Reads the depth that is bound.
    void draw(const Target& scene);

private:
    Target dark;  // of half the size
    VertexArray nothing = makeVertexArray();
    Program find{"occlusion"}, apply{"occlusion", "#define APPLY\n"};
};

}  // namespace gfx
