#include "engine/drawing/painters/shadow_painter.h"

#include <algorithm>
#include <cmath>

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>

namespace gfx {

void ShadowPainter::resize(int level) {
    GLint most = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &most);
    size = std::min(512 << level, most / cascades);
    shadows = Target({size * cascades, size}, 0, Target::DepthTexture);
    shadows.depth.bind(Unit::Shadow);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

/// The smallest ball around what is seen between two distances: its middle lies so far ahead, and this is its radius. A
/// ball keeps its size when the camera turns, so that the edges of shadows stand still.
static Vector2 ballAround(const View& view, float from, float to) {
    float wide = length(view.halfSize()), square = wide * wide;
    if (square >= (to - from) / (to + from)) return {to, to * wide};
    float middle = (to + from) / 2 * (1 + square);
    return {middle, std::hypot(to - middle, to * wide)};
}

void ShadowPainter::aim(const Frame& frame, Vector3 sunFrom, Matrix4 (&toShadow)[cascades]) {
    const View& view = frame.view;
    Quaternion towardsSun = inverse(looking(-sunFrom));
    float all =
        std::exp2(std::ceil(std::log2(frame.bounds.radius() + 1) * 4) / 4);  // in steps, or shadows would tremble
    for (int i = 0; i < cascades; ++i) {
        Vector2 ball = ballAround(view, i ? reach[i - 1] : view.nearest, reach[i]);
        bool fewModels = all < ball.y;  // a single ship gets all of it
        float radius = fewModels ? all : ball.y, pixel = 2 * radius / float(size);
        Vector3 middle =
            towardsSun * (fewModels ? frame.bounds.centre() : view.eye.position + view.eye.rotation * forward * ball.x);
        middle = Vector3(std::round(middle.x / pixel) * pixel, std::round(middle.y / pixel) * pixel, middle.z);
        Matrix4 box = glm::orthoLH_NO(middle.x - radius, middle.x + radius, middle.y - radius, middle.y + radius,
                                      middle.z - 3 * radius, middle.z + 2 * radius);
        toShadow[i] = box * glm::mat4_cast(towardsSun);
    }
}

void ShadowPainter::draw(ModelPainter& models, const Stream& stream, const Frame& frame) {
    shadows.bind();
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);
    for (int i = 0; i < cascades; ++i) {
        if (frame.nearest > reach[i] || frame.farthest < (i ? reach[i - 1] : 0)) continue;
        glViewport(i * size, 0, size, size);
        models.drawShadows(stream, i);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

}  // namespace gfx
