#include "engine/drawing/dust_field.h"

#include <algorithm>
#include <cmath>

#include <glm/common.hpp>

#include "engine/drawing/painters/frame.h"
#include "engine/time/clock.h"

static const RegisterComponent<DustField> registered;

void DustField::fields(Fields& f) {
    Drawable::fields(f);
    f("count", count);
    f("reach", reach);
    f("size", size);
    f("speed", speed);
    f("haste", haste);
}

/// The specks fill a cube that repeats for ever; seen is the part of it around the eye.
void DustField::draw(gfx::Frame& frame) const {
    constexpr float shutter = 0.04f;  // seconds in which a fast one draws a line
    const Vector3 eye = frame.view.eye.position, way = transform().rotation() * -forward;
    const float edge = 2 * reach;
    const double ahead = speed * haste * clock().frameTime * (1 - DrawTime::sinceFrame);  // of the picture
    const Vector3 moved = way * float(std::fmod(drifted - ahead, edge));
    const Vector3 stretch = std::abs(speed * haste) > 5 ? way * (speed * haste * shutter) : Vector3();
    for (int i = 0; i < count; ++i) {
        // Steps of irrational length spread points evenly.
        Vector3 home = glm::fract(float(i) * Vector3(0.8191725f, 0.6710436f, 0.5497005f)) * edge;
        Vector3 away = glm::fract((home + moved - eye) / edge) * edge - reach;
        float far = length(away),
              light = glm::smoothstep(2.f, 10.f, far) * (1 - glm::smoothstep(reach * 0.6f, reach, far)) * colour.w;
        if (light <= 0 || !frame.view.sees(eye + away, size + length(stretch))) continue;
        frame.effects.sprites.push_back(
            {.position = eye + away, .size = size, .stretch = stretch, .colour = Vector4(colour.light() * light, 0)});
        frame.effects.nearer.push_back(0);
    }
}
