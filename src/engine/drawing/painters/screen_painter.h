#pragma once

#include "engine/drawing/drawing.h"
#include "engine/drawing/painters/frame.h"
#include "engine/drawing/painters/gl.h"
#include "engine/drawing/painters/looks.h"

namespace gfx {

/// The last steps, which work on the whole picture: light that spills over, then everything else at once.
class ScreenPainter {
public:
    ScreenPainter();
    void resize(glm::ivec2 size, GLenum format);
    void draw(const Frame& frame, const Texture& scene, const LookSum& looks, const DrawingQuality& quality,
              GLuint framebuffer, glm::ivec2 size);

private:
    void spreadLight(const Texture& scene);

    std::vector<Target> blurred;  // each half as large as the one before
    VertexArray nothing = makeVertexArray();
    Program down{"bloom"}, up{"bloom", "#define UP\n"}, finish;
};

}  // namespace gfx
