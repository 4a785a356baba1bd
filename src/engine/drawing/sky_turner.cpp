#include "engine/drawing/drawable.h"
#include "engine/drawing/painters/frame.h"

/// Turns the sky as its object is turned: for scenes whose camera looks elsewhere than skies are made for.
class SkyTurner : public Drawable {
public:
    Bounds bounds() const override { return {}; }
    void draw(gfx::Frame& frame) const override { frame.skyTurn = transform().drawn().rotation; }
};
static const RegisterComponent<SkyTurner> registered;
