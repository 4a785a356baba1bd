/*
 * Copies the multisampled picture into plain textures, paints a half-size occlusion picture if
 * asked, then joins both with the outlines into the scene; resize() has to come before draw().
 */
#include "engine/drawing/painters/resolve_painter.h"

namespace gfx {

void ResolvePainter::resize(glm::ivec2 size, GLenum format) {
    flat = Target(size, format);
    depth = Target(size, 0, Target::DepthTexture);
    // Rounds up, so an odd side loses nothing: 1081 rows become 541.
    dark = Target((size + 1) / 2, format);
}

void ResolvePainter::draw(const Frame& frame, const Target& samples, const Target& scene, bool occlusion) {
    samples.copyTo(flat, GL_COLOR_BUFFER_BIT);
    samples.copyTo(depth, GL_DEPTH_BUFFER_BIT);
    depth.depth.bind(Unit::Depth);
    glBindVertexArray(nothing);
    if (occlusion) {
        dark.bind();
        occlude.use();
        drawEverywhere();
    }
    scene.bind();
    flat.colour.bind(Unit::Source);
    dark.colour.bind(Unit::Second);
    resolve.use();
    resolve.set("uOcclusion", occlusion ? 1 : 0);
    resolve.set("uOutlineCount", int(frame.outlines.size()));
    if (!frame.outlines.empty()) resolve.set("uOutlines", frame.outlines);
    drawEverywhere();
}

}  // namespace gfx
