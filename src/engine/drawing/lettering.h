#pragma once

#include "engine/drawing/drawable.h"

/// A line of letters that is painted on whatever solid lies behind it, and follows its shape: the name on a hull. Dark
/// letters have a pale rim, which holds them on dark plates. Its z points the way in which it is read, and its x from
/// the first letter to the last.
class Lettering : public Drawable {
public:
    std::string text;
    /// A font of the theme.
    std::string font = "strong";
    /// How high its capitals are, in units.
    float height = 1;
    /// How long the line may be, in units. A longer text becomes smaller.
    float longest = 10;
    /// How far before and behind it things are painted, in units.
    float depth = 1;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
