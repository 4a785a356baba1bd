#pragma once

#include "engine/drawing/drawable.h"

/// Fills all that is below its object: models fade into the sky the deeper they lie, so that nobody takes them for
/// near.
class Haze : public Drawable {
public:
    /// The depth at which a model has faded by two thirds.
    float reach = 100;
    /// How much it dims what is brightest in the sky below, such as a planet. At 0 that stays as it is.
    float veil = 0;

    void fields(Fields& f) override;
    Bounds bounds() const override { return {}; }
    void draw(gfx::Frame& frame) const override;
};
