#include "engine/drawing/painters/sky_painter.h"

#include <algorithm>
#include <cmath>

#include "engine/data/fields.h"

namespace gfx {

/// The shader has the same records as the data, with the same names.
static void setRecord(const Program& program, const std::string& name, const Fields& fields, const void* record) {
    using Kind = ValueType::Kind;
    for (const Fields::Field& field : fields.list()) {
        std::string place = name + "." + field.name;
        const void* value = field.in(record);
        if (field.type == &ValueTypeOf<fx::Colours>::value) {
            std::vector<Vector4> colours;
            for (auto& key : static_cast<const fx::Colours*>(value)->keys) colours.push_back(key.colour);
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
    list.resize(size);
    for (size_t i = 0; i < size; ++i) setRecord(program, name + "[" + std::to_string(i) + "]", list[i]);
}

/// The part that is drawn sharply: where it is, and half its angle.
static std::pair<Vector3, float> mainSight(const Sky& sky) {
    if (sky.sight) return {skyDirection(*sky.sight), glm::radians(sky.sight->z)};
    if (sky.bodies.empty()) return {forward, 0.6f};
    const Sky::Body& body = sky.bodies[0];
    return {skyDirection(body.at), std::min(glm::radians(body.size) * std::max(1.15f, body.ringTo * 1.05f), 1.f)};
}

void SkyPainter::paint(const Sky& sky, int size) {
    cube = Texture({.target = GL_TEXTURE_CUBE_MAP, .format = GL_RGBA16F, .size = {size, size}, .mipmaps = true});
    const int sightSize = std::max(size, 512);  // what everybody looks at is worth it
    sight = Texture({.format = GL_RGBA16F, .size = {sightSize, sightSize}});
    painter.use();
    painter.set("uSpace", sky.space.at(0));
    setRecord(painter, "uDust", sky.dust);
    setRecord(painter, "uSun", sky.sun);
    setList(painter, "uClouds", sky.clouds, Sky::mostClouds);
    setList(painter, "uBodies", sky.bodies, Sky::mostBodies);

    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glBindVertexArray(nothing);
    auto paintSide = [&](const Texture& texture, GLenum side, Vector3 right, Vector3 up, Vector3 ahead) {
        Framebuffer framebuffer = drawInto(texture, side);
        painter.set("uRight", right);
        painter.set("uUp", up);
        painter.set("uForward", ahead);
        drawEverywhere();
    };
    const Vector3 x = rightward, y = upward, z = forward;
    const Vector3 sides[6][3] = {{-z, -y, x}, {z, -y, -x}, {x, z, y}, {x, -z, -y}, {x, -y, z}, {-x, -y, -z}};
    for (GLenum i = 0; i < 6; ++i)
        paintSide(cube, GL_TEXTURE_CUBE_MAP_POSITIVE_X + i, sides[i][0], sides[i][1], sides[i][2]);

    auto [ahead, halfAngle] = mainSight(sky);
    Vector3 right = normalized(cross(std::abs(ahead.y) > 0.98f ? z : y, ahead)), up = cross(ahead, right);
    float width = std::tan(halfAngle);
    paintSide(sight, GL_TEXTURE_2D, right * width, up * width, ahead);
    cube.bind(Unit::Sky);
    glGenerateMipmap(GL_TEXTURE_CUBE_MAP);

    show.use();
    show.set("uSightRight", right);
    show.set("uSightUp", up);
    show.set("uSightAhead", ahead);
    show.set("uSightWidth", width);
    stars.use();
    setRecord(stars, "uStars", sky.stars);
    stars.set("uCluster", skyDirection(sky.stars.clusterAt));
    starCount = sky.stars.count;
}

void SkyPainter::draw(Vector3 tint) {
    glBindVertexArray(nothing);
    bind();
    sight.bind(Unit::Sight);
    show.use();
    show.set("uTint", tint);
    drawEverywhere();
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    stars.use();
    glDrawArrays(GL_POINTS, 0, starCount);
    ++drawCalls;
    glDisable(GL_BLEND);
}

}  // namespace gfx
