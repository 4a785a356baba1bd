#pragma once

#include "engine/drawing/drawable.h"

/// Draws a line through points: ropes, links, ranges. It always turns its broad side to the eye.
class LineRenderer : public Drawable {
public:
    std::vector<Vector3> positions;
    /// Relative to the object, instead of places in the world.
    bool local = false;
    float startWidth = 0.1f, endWidth = 0.1f;
    /// Along the line, evenly spread; `colour` multiplies them.
    std::vector<Colour> colours;
    /// How much it hides what is behind it: 0 is a beam of light, 1 is a rope.
    float cover = 0;

    /// A picture of particles, "trail" or "dash"; one of it is so many units long, or as long as the whole line.
    std::string picture = "trail";
    float pictureLength = 0;
    /// How far the picture has moved along, and how many of its lengths it moves on in a second.
    float offset = 0, scroll = 0;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
