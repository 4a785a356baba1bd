#pragma once

#include "engine/drawing/drawable.h"

/// Draws a line through points: ropes, links, ranges. It always turns its broad side to the eye.
class LineRenderer : public Drawable {
public:
    std::vector<Vector3> positions;
    /// The `positions` are relative to the object, instead of places in the world.
    bool local = false;
    float startWidth = 0.1f, endWidth = 0.1f;
    /// Colours along the line, evenly spread; `colour` multiplies them.
    std::vector<Colour> colours;
    /// How much it hides what is behind it: 0 is a beam of light, 1 is a rope.
    float cover = 0;

    /// A picture of particles, "trail" or "dash", which is repeated along the line.
    std::string picture = "trail";
    /// How long one `picture` is, in units; at 0 it is as long as the whole line.
    float pictureLength = 0;
    /// How far the picture has moved along the line, as a part of its length.
    float offset = 0;
    /// How many of its lengths the picture moves on in a second.
    float scroll = 0;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
