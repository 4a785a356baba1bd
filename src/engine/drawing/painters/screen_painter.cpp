/*
 * Takes the finished scene to the framebuffer it is given. With bloom on, draw() first lets
 * spreadLight() fill the chain of shrinking targets that resize() made; then one full-screen pass
 * reads the scene and the largest of them, and adds ripples and looks. compile() rebuilds the two
 * variants of that pass only when the quality asks for other shader parts, and isSpecial() picks
 * between them.
 */
#include "engine/drawing/painters/screen_painter.h"

#include <algorithm>
#include <cmath>

namespace gfx {

/// Gives each value of the looks its name in the shader.
static std::string lookNames() {
    std::string text = "uniform float uLooks[" + std::to_string(std::size(lookValues)) + "];\n";
    for (size_t i = 0; i < std::size(lookValues); ++i)
        text += "#define look" + std::string(lookValues[i].name) + " uLooks[" + std::to_string(i) + "]\n";
    return text;
}

static bool isSpecial(const LookSum& looks) {
    for (size_t i = 0; i < looks.size(); ++i)
        if (looks[i] > 0 && lookValues[i].isSpecial) return true;
    return false;
}

void ScreenPainter::compile(const DrawingQuality& quality) {
    std::string parts;
    if (quality.bloom) parts += "#define BLOOM\n";
    if (quality.sharpening) parts += "#define SHARP\n";
    // Empty parts equal the initial value of compiled, so only the test of special makes such a
    // first call build anything.
    if (special && parts == compiled) return;
    plain.emplace("finish", lookNames() + parts);
    special.emplace("finish", lookNames() + parts + "#define SPECIAL\n");
    compiled = parts;
}

void ScreenPainter::resize(glm::ivec2 size, GLenum format) {
    blurred.clear();
    // A picture of 64 by 64 gets targets with sides of 32, 16, 8 and 4; a large one stops at six.
    for (size /= 2; blurred.size() < 6 && std::min(size.x, size.y) >= 4; size /= 2) blurred.emplace_back(size, format);
}

void ScreenPainter::spreadLight(const Texture& scene) {
    constexpr float dark = 0.9f;  // what is not brighter keeps its light
    down.use();
    for (size_t i = 0; i < blurred.size(); ++i) {
        down.set("uThreshold", i ? 0 : dark);
        (i ? blurred[i - 1].colour : scene).bind(Unit::Source);
        blurred[i].bind();
        drawEverywhere();
    }
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    up.use();
    // From the smallest up, each target is added onto the next larger one, so blurred[0] ends with
    // the light of all.
    for (size_t i = blurred.size(); i-- > 1;) {
        blurred[i].colour.bind(Unit::Source);
        blurred[i - 1].bind();
        drawEverywhere();
    }
    glDisable(GL_BLEND);
}

/// Centre on the picture, radius in heights of it, strength.
static std::vector<Vector4> ripplesOn(const Frame& frame) {
    constexpr size_t most = 8;
    std::vector<Vector4> ripples;
    for (const fx::Ripple& ripple : frame.effects.ripples) {
        View::Place place = frame.view.placeOf(ripple.centre);
        if (place.depth <= 0 || ripples.size() == most) continue;
        Vector2 at = place.pixel / frame.view.size;
        // A radius of 2 at depth 10 with a half height of 0.5 gives 2 / 10 / 0.5 / 2 = 0.2 of the
        // picture's height.
        ripples.emplace_back(at.x, 1 - at.y, ripple.radius / place.depth / frame.view.halfSize().y / 2,
                             ripple.strength);
    }
    return ripples;
}

void ScreenPainter::draw(const Frame& frame, const Texture& scene, const LookSum& looks, const DrawingQuality& quality,
                         GLuint framebuffer, glm::ivec2 size) {
    glBindVertexArray(nothing);
    if (quality.bloom) spreadLight(scene);
    // Has to follow spreadLight(), which binds its own targets.
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, size.x, size.y);
    std::vector<Vector4> ripples = ripplesOn(frame);
    compile(quality);
    const Program& finish = isSpecial(looks) ? *special : *plain;
    finish.use();
    finish.set("uLooks", looks);
    finish.set("uRippleCount", int(ripples.size()));
    if (!ripples.empty()) finish.set("uRipples", ripples);
    finish.set("uBrightness", std::sqrt(quality.brightness));
    scene.bind(Unit::Source);
    blurred.front().colour.bind(Unit::Second);
    drawEverywhere();
}

}  // namespace gfx
