#pragma once

#include "engine/drawing/drawable.h"

/// A line of letters that is painted on whatever solid lies behind it, and follows its shape: the name on a hull. Dark
/// letters have a pale rim, which holds them on dark plates. Its z points the way in which it is read, and its x from
/// the first letter to the last.
class Lettering : public Drawable {
public:
    std::string text;
    /// Of the theme.
    std::string font = "strong";
    /// In units: how high its capitals are, and how long it may be. A longer text becomes smaller.
    float height = 1, longest = 10;
    /// So far before and behind it, things are painted.
    float depth = 1;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
