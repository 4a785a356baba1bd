#pragma once

#include "engine/math/bounds.h"
#include "engine/math/colour.h"
#include "engine/scene/component.h"

namespace gfx {
class Frame;
}

/// Something that can be seen: a model, a line, a ring, a light. It holds names and numbers and works without a screen.
/// It is seen while it is enabled and its object active.
class Drawable : public Component {
public:
    /// Multiplies all colours that it has; its opacity, too.
    Colour colour;

    void fields(Fields& f) override { f("colour", colour); }
    void onEnable() final;
    void onDisable() final;

    /// The box in the world that holds it.
    virtual Bounds bounds() const = 0;
    /// Whether any of it can be in the main camera's picture.
    bool isOnScreen() const;
    /// Adds itself to a picture, where it is drawn now.
    virtual void draw(gfx::Frame& frame) const = 0;

private:
    friend class Drawing;
    size_t place = 0;  // in the list of all
};
