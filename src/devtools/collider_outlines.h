#pragma once

#include "engine/drawing/drawable.h"

/// For developers: draws what the physics has of all that is there: bodies green, triggers yellow.
class ColliderOutlines : public Drawable {
public:
    ColliderOutlines() { setEnabled(false); }
    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;
};
