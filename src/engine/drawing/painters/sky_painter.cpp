/*
 * Paints a sky into textures strip by strip and shows the last finished one. begin() sets up
 * coming and the uniforms of the painter, paint() adds strips until the time is up, and after the
 * last one showComing() moves the result into shown, blurs it and prepares the programs that
 * draw() uses. Until then shown stays untouched, so bind() and draw() keep working with the sky
 * before.
 */
#include "engine/drawing/painters/sky_painter.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/data/fields.h"

namespace gfx {

/// The shader has the same records as the data, with the same names.
static void setRecord(const Program& program, const std::string& name, const Fields& fields, const void* record) {
    using Kind = ValueType::Kind;
    // The type of each field picks the uniform: enums go as integers, reals as floats, and a type
    // without a branch is left out silently.
    for (const Fields::Field& field : fields.list()) {
        std::string place = name + "." + field.name;
        const void* value = field.in(record);
        if (field.type == &ValueTypeOf<fx::Colours>::value) {
            std::vector<Vector4> colours;
            for (auto& key : static_cast<const fx::Colours*>(value)->keys) colours.push_back(key.colour);
            // Without colours the shader gets a single zero one, so that the first entry does not
            // keep the colour of the sky before.
            if (colours.empty()) colours.push_back({});
            program.set(place.c_str(), colours);
        } else if (field.type->kind == Kind::Integer || field.type->kind == Kind::Enum) {
            program.set(place.c_str(), int(field.type->integer(value)));
        } else if (field.type->kind == Kind::Real) {
            program.set(place.c_str(), float(field.type->real(value)));
        } else if (field.type->floats == 2) {
            program.set(place.c_str(), *static_cast<const Vector2*>(value));
        } else if (field.type->floats == 3) {
            program.set(place.c_str(), *static_cast<const Vector3*>(value));
        }
    }
}
template <class T> static void setRecord(const Program& program, const std::string& name, const T& record) {
    setRecord(program, name, fieldsOf<T>(), &record);
}
template <class T>
static void setList(const Program& program, const std::string& name, std::vector<T> list, size_t size) {
    // Fills up with default records, whose amount or size is 0, so that no uniform keeps a cloud
    // or body of an earlier sky.
    list.resize(size);
    for (size_t i = 0; i < size; ++i) setRecord(program, name + "[" + std::to_string(i) + "]", list[i]);
}

/// The part that is drawn sharply: where it is, and half its angle.
static std::pair<Vector3, float> mainSight(const Sky& sky) {
    if (sky.sight) return {skyDirection(*sky.sight), glm::radians(sky.sight->z)};
    if (sky.bodies.empty()) return {forward, 0.6f};
    const Sky::Body& body = sky.bodies[0];
    // A ringless body of size 20 gives 20 * 1.15 = 23 degrees, about 0.4 radians; a ring out to 2
    // widens that to 42 degrees. The cap of 1 radian keeps the tangent in begin() small.
    return {skyDirection(body.at), std::min(glm::radians(body.size) * std::max(1.15f, body.ringTo * 1.05f), 1.f)};
}

/// Each side of the cube, and the sharp part after them, are painted in so many strips.
static constexpr int stripsOfSide = 8, sides = 6, allStrips = (sides + 1) * stripsOfSide;
/// What lies right, up and ahead in the picture of each side.
static constexpr Vector3 x = rightward, y = upward, z = forward;
// The order is that of the cube map targets from POSITIVE_X on, as paintStrip() and blurSky() add
// the side to that constant.
static constexpr Vector3 views[sides][3] = {{-z, -y, x}, {z, -y, -x}, {x, z, y}, {x, -z, -y}, {x, -y, z}, {-x, -y, -z}};

void SkyPainter::begin(const Sky& sky, int size) {
    const int sightSize = std::max(size, 512);  // what everybody looks at is worth it
    // Drops a sky that is still half painted; the strips start from 0 again.
    PaintedSky& next = coming.emplace();
    next.sky = sky;
    next.cube = Texture({.target = GL_TEXTURE_CUBE_MAP, .format = GL_RGBA16F, .size = {size, size}, .mipmaps = true});
    next.blurred = Texture({.target = GL_TEXTURE_CUBE_MAP, .format = GL_RGBA16F, .size = {64, 64}});
    next.sight = Texture({.format = GL_RGBA16F, .size = {sightSize, sightSize}});
    auto [ahead, halfAngle] = mainSight(sky);
    next.ahead = ahead;
    // Close to straight up or down, the cross product with upward would shrink to nothing, so
    // forward takes its place.
    next.right = normalized(cross(std::abs(ahead.y) > 0.98f ? forward : upward, ahead));
    next.up = cross(ahead, next.right);
    next.width = std::tan(halfAngle);

    painter.use();
    painter.set("uSpace", sky.space.at(0));
    setRecord(painter, "uDust", sky.dust);
    setRecord(painter, "uSun", sky.sun);
    setList(painter, "uClouds", sky.clouds, Sky::mostClouds);
    setList(painter, "uBodies", sky.bodies, Sky::mostBodies);
}

void SkyPainter::paint(double seconds) {
    if (!coming) return;
    using Clock = std::chrono::steady_clock;
    const Clock::time_point start = Clock::now();
    painter.use();
    glBindVertexArray(nothing);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_SCISSOR_TEST);
    // Paints at least one strip even when seconds is 0, so each call gets further.
    do {
        paintStrip();
        glFinish();  // only so one knows how long it takes
    } while (coming->strips < allStrips && std::chrono::duration<double>(Clock::now() - start).count() < seconds);
    glDisable(GL_SCISSOR_TEST);
    if (coming->strips == allStrips) showComing();
}

void SkyPainter::paintStrip() {
    // Of the 56 strips, number 50 is side 6, strip 2: the third strip of the sharp part.
    const int side = coming->strips / stripsOfSide, strip = coming->strips % stripsOfSide;
    ++coming->strips;
    const bool isSight = side == sides;
    const Texture& texture = isSight ? coming->sight : coming->cube;
    Framebuffer framebuffer =
        drawInto(texture, isSight ? GL_TEXTURE_2D : GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + side));
    const int height = texture.size.y / stripsOfSide;
    glScissor(0, strip * height, texture.size.x, height);
    painter.set("uRight", isSight ? coming->right * coming->width : views[side][0]);
    painter.set("uUp", isSight ? coming->up * coming->width : views[side][1]);
    // The picture spans 2 * width at distance 1, so a cube side of 512 pixels gives 2 / 512 for
    // each.
    painter.set("uTexel", 2 * (isSight ? coming->width : 1) / float(texture.size.x));
    painter.set("uForward", isSight ? coming->ahead : views[side][2]);
    drawEverywhere();
}

void SkyPainter::showComing() {
    shown = std::move(*coming);
    coming.reset();
    shown.cube.bind(Unit::Sky);
    // Works on the cube just bound, and can run only now that all six sides are painted.
    glGenerateMipmap(GL_TEXTURE_CUBE_MAP);
    blurSky();
    show.use();
    show.set("uSightRight", shown.right);
    show.set("uSightUp", shown.up);
    show.set("uSightAhead", shown.ahead);
    show.set("uSightWidth", shown.width);
    stars.use();
    setRecord(stars, "uStars", shown.sky.stars);
    // The record holds clusterAt in degrees; the shader also gets it as a direction.
    stars.set("uCluster", skyDirection(shown.sky.stars.clusterAt));
}

void SkyPainter::blurSky() {
    blur.use();
    for (int side = 0; side < sides; ++side) {
        const Framebuffer framebuffer = drawInto(shown.blurred, GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + side));
        blur.set("uRight", views[side][0]);
        blur.set("uUp", views[side][1]);
        blur.set("uForward", views[side][2]);
        drawEverywhere();
    }
}

void SkyPainter::bind() const {
    shown.cube.bind(Unit::Sky);
    shown.blurred.bind(Unit::BlurredSky);
}

void SkyPainter::draw(Vector3 tint) {
    glBindVertexArray(nothing);
    bind();
    shown.sight.bind(Unit::Sight);
    show.use();
    show.set("uTint", tint);
    drawEverywhere();
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    stars.use();
    glDrawArrays(GL_POINTS, 0, shown.sky.stars.count);
    ++drawCalls;
    glDisable(GL_BLEND);
}

}  // namespace gfx
