#pragma once

#include <optional>

#include "engine/drawing/drawing.h"
#include "engine/drawing/painters/frame.h"
#include "engine/drawing/painters/gl.h"
#include "engine/drawing/painters/looks.h"

namespace gfx {

/// The last steps, which work on the whole picture: light that spills over, then everything else at once.
class ScreenPainter {
public:
    void resize(glm::ivec2 size, GLenum format);
    void draw(const Frame& frame, const Texture& scene, const LookSum& looks, const DrawingQuality& quality,
              GLuint framebuffer, glm::ivec2 size);

private:
    void spreadLight(const Texture& scene);
    void compile(const DrawingQuality& quality);

    std::vector<Target> blurred;  // each half as large as the one before
    VertexArray nothing = makeVertexArray();
    Program down{"bloom"}, up{"bloom", "#define UP\n"};
    /// The last step, as the player has it set, with and without what blurs or covers the picture. They are made
    /// together, so that no blow ever has to wait for one.
    std::optional<Program> plain, special;
    /// The parts of the shader that this quality has.
    std::string compiled;
};

}  // namespace gfx
