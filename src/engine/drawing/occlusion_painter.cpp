/*
 * Works out the darkening in a smaller target first, then multiplies the scene by it through
 * blending, so white leaves the scene as it is.
 */
#include "engine/drawing/occlusion_painter.h"

namespace gfx {

void OcclusionPainter::draw(const Target& scene) {
    glBindVertexArray(nothing);
    dark.bind();
    find.use();
    drawEverywhere();
    scene.bind();
    dark.colour.bind(Unit::Source);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ZERO, GL_SRC_COLOR);
    apply.use();
    drawEverywhere();
    glDisable(GL_BLEND);
}

}  // namespace gfx
