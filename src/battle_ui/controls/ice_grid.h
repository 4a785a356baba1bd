#pragma once

#include "engine/drawing/drawable.h"

/// Lines across the ice within a circle around the middle of the battle, as on a chart. They are equally fine from
/// every height.
class IceGrid : public Drawable {
public:
    float radius = 450, spacing = 25;

    void fields(Fields& f) override;
    Bounds bounds() const override { return {{-radius, 0, -radius}, {radius, 0, radius}}; }
    void draw(gfx::Frame& frame) const override;
};
