#pragma once

#include "engine/drawing/drawable.h"

/// A ring of light that lies flat around its object, or a part of one around its z: ranges, firing arcs, areas,
/// progress.
class RingRenderer : public Drawable {
public:
    /// To the outer edge, and of the line itself. The object's scale enlarges the first only.
    float radius = 1, width = 0.1f;
    /// In degrees; 360 is the whole ring.
    float arc = 360;
    /// Below 1 it is cut off at both sides, at this share of its radius.
    float breadth = 1;
    /// So much around its middle is left out. Measured like the radius.
    float hole = 0;
    /// How much of the arc has `colour`; what is left has this one.
    float fill = 1;
    Colour restColour{1, 1, 1, 0};
    /// Opacity of the area within, as a share of the line's. An arc that has one is closed by lines to its middle.
    float inside = 0;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
