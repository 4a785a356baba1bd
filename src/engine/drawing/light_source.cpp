/*
 * Hands a point light to the frame's effects, its colour already multiplied by power and opacity.
 */
#include "engine/drawing/light_source.h"

#include "engine/drawing/painters/frame.h"

static const RegisterComponent<LightSource> registered;

void LightSource::fields(Fields& f) {
    Drawable::fields(f);
    f("power", power);
    f("reach", reach);
}

// A cube around the sphere of light: a reach of 10 gives 20 units along each axis, whatever the
// object's rotation or scale.
Bounds LightSource::bounds() const {
    Bounds box;
    box.include(transform().position() - Vector3(reach));
    box.include(transform().position() + Vector3(reach));
    return box;
}

void LightSource::draw(gfx::Frame& frame) const {
    frame.effects.lights.push_back({transform().drawn().position, reach, colour.light() * power * colour.w});
}
