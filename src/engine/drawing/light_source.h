#pragma once

#include "engine/drawing/drawable.h"

/// A lamp without a body. The few that matter most at a place light up what stands around them.
class LightSource : public Drawable {
public:
    /// 1 is about as bright as a window's light at arm's length; shots and blasts have 10 and more.
    float power = 1;
    /// How far it shines.
    float reach = 10;

    void fields(Fields& f) override;
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
