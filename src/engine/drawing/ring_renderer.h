#pragma once

#include "engine/drawing/drawable.h"

/// A ring of light that lies flat around its object, or a part of one around its z: ranges, firing arcs, areas,
/// progress.
class RingRenderer : public Drawable {
public:
    /// From the middle to the outer edge. The object's scale enlarges it.
    float radius = 1;
    /// How wide the line of the ring is. The object's scale leaves it alone.
    float width = 0.1f;
    /// In degrees; 360 is the whole ring.
    float arc = 360;
    /// Below 1 it is cut off at both sides, at this share of its radius.
    float breadth = 1;
    /// How much around its middle is left out. Measured like the `radius`.
    float hole = 0;
    /// The part of the arc that has `colour`.
    float fill = 1;
    /// The colour of what `fill` leaves of the arc.
    Colour restColour{1, 1, 1, 0};
    /// Opacity of the area within, as a share of the line's. An arc that has one is closed by lines to its middle.
    float inside = 0;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
