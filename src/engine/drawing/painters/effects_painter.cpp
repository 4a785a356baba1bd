/*
 * Draws letters, rings, ribbons and sprites of a frame, each kind with one call. prepare must come
 * first: it sorts the sprites, joins the ribbons, puts all four lists into the stream and
 * remembers their places and counts. draw then needs only that same stream, not the frame. The
 * vertex arrays are made once, and their attributes are pointed at the stream's data anew in each
 * draw.
 */
#include "engine/drawing/painters/effects_painter.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/drawing/painters/sprite_pictures.h"

namespace gfx {

// A divisor of 1 moves the attributes on once per instance, 0 once per corner.
static VertexArray arrayOf(GLuint attributes, GLuint divisor) {
    VertexArray array = makeVertexArray();
    glBindVertexArray(array);
    for (GLuint i = 0; i < attributes; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, divisor);
    }
    return array;
}

// The number of attributes of each array must match the list of sizes given for it in draw.
// Ribbons alone have a divisor of 0, because their corners are stored one by one.
EffectsPainter::EffectsPainter()
    : spriteArray(arrayOf(4, 1)), ribbonArray(arrayOf(4, 0)), ringArray(arrayOf(7, 1)), letterArray(arrayOf(5, 1)) {
    int size = spritePictureSize;
    pictures = Texture({.target = GL_TEXTURE_2D_ARRAY,
                        .size = {size, size},
                        .layers = fx::spriteLayers,
                        .pixels = spritePictures().data(),
                        .mipmaps = true});
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_REPEAT);  // along ribbons
}

void EffectsPainter::prepare(const Frame& frame, Stream& stream) {
    // Sorting and joining fill the member lists, so both must come before these are put into the
    // stream.
    sortSprites(frame);
    joinRibbons(frame);
    ringCount = frame.rings.size();
    letterCount = frame.letters.size();
    spritePlace = stream.put(sprites);
    ribbonPlace = stream.put(ribbons);
    ringPlace = stream.put(frame.rings);
    letterPlace = stream.put(frame.letters);
}

/// The farthest come first. One pass that counts is enough: steps of about a hundredth of the distance cannot be seen.
void EffectsPainter::sortSprites(const Frame& frame) {
    constexpr int steps = 2048;
    const std::vector<fx::Sprite>& all = frame.effects.sprites;
    // One entry more than there are steps, because each count is stored one place further on,
    // ready to be summed.
    std::array<uint32_t, steps + 1> starts{};
    std::vector<uint16_t> step(all.size());
    for (size_t i = 0; i < all.size(); ++i) {
        // A sprite may be treated as nearer than it is, which draws it later; the limit keeps the
        // distance from going below 0.
        float far = std::max(0.f, distance(all[i].position, frame.view.eye.position) - frame.effects.nearer[i]);
        // Near sprites get high steps. At a distance of 10, log2(101) * 64 is 426, which gives
        // step 1621; at 100 it is 850, which gives 1197 and comes earlier. At 0 it is the last
        // step, 2047.
        step[i] = uint16_t(steps - 1 - std::min(int(std::log2(1 + far * far) * 64), steps - 1));
        ++starts[step[i] + 1];
    }
    // Now starts[k] is the first place for step k: two sprites in step 0 and one in step 1 give 0,
    // 2, 3.
    for (int i = 0; i < steps; ++i) starts[i + 1] += starts[i];
    sprites.resize(all.size());
    // Each sprite takes the next free place of its step, so those in the same step keep their
    // order.
    for (size_t i = 0; i < all.size(); ++i) sprites[starts[step[i]]++] = all[i];
}

/// Joins all ribbons in one strip: a first and last corner that stand there twice have no area between them and the
/// next ribbon.
void EffectsPainter::joinRibbons(const Frame& frame) {
    ribbons.clear();
    for (const fx::RibbonLine& line : frame.effects.ribbons)
        for (size_t i = 0; i < line.points.size(); ++i) {
            const fx::RibbonPoint& point = line.points[i];
            // The direction runs from the point before to the one after; at either end the point
            // itself stands in for the missing neighbour.
            size_t before = i ? i - 1 : 0, after = std::min(i + 1, line.points.size() - 1);
            Vector3 along = line.points[after].position - line.points[before].position;
            RibbonVertex left{point.position, -1, along, point.width, point.colour, point.u, line.layer}, right = left;
            right.side = 1;
            // Three points become L0 L0 R0 L1 R1 L2 R2 R2: eight corners, two more than the ribbon
            // itself needs.
            if (i == 0) ribbons.push_back(left);
            ribbons.insert(ribbons.end(), {left, right});
            if (i == after) ribbons.push_back(right);
        }
}

void EffectsPainter::draw(const Stream& stream) {
    glEnable(GL_BLEND);
    // Colours already contain their opacity, so an alpha of 0 adds pure light and 1 hides what is
    // behind.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    pictures.bind(Unit::Sprites);
    auto begin = [&](const Program& program, const VertexArray& array, std::initializer_list<int> sizes, size_t place,
                     size_t stride) {
        program.use();
        glBindVertexArray(array);
        // The sizes count floats in the order of the struct's fields, and `place` moves on by four
        // bytes for each.
        for (GLuint i = 0; int size : sizes) {
            stream.point(i++, size, place, stride);
            place += size_t(size) * sizeof(float);
        }
        ++drawCalls;
    };
    if (letterCount) {
        // A strip of 14 corners makes 12 triangles, two for each side of the box.
        constexpr GLsizei cornersOfBox = 14;
        begin(letterProgram, letterArray, {4, 4, 4, 4, 4}, letterPlace, sizeof(Letter));
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, cornersOfBox, GLsizei(letterCount));
    }
    if (ringCount) {
        begin(ringProgram, ringArray, {4, 4, 4, 4, 4, 4, 2}, ringPlace, sizeof(Ring));
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(ringCount));
    }
    if (!ribbons.empty()) {
        // Four groups: position with side, direction with width, colour, and the coordinate with
        // the picture's layer.
        begin(ribbonProgram, ribbonArray, {4, 4, 4, 2}, ribbonPlace, sizeof(RibbonVertex));
        glDrawArrays(GL_TRIANGLE_STRIP, 0, GLsizei(ribbons.size()));
    }
    if (!sprites.empty()) {
        begin(spriteProgram, spriteArray, {4, 4, 4, 4}, spritePlace, sizeof(fx::Sprite));
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(sprites.size()));
    }
    glDisable(GL_BLEND);
}

}  // namespace gfx
