#pragma once

#include "engine/interface/values.h"
#include "engine/time/tween.h"

namespace ui {

/// Where a motion has a widget now, compared with its place of rest.
struct Displacement {
    float alpha = 1, scale = 1;
    Vector2 move{0};
    Displacement after(const Displacement& o) const { return {alpha * o.alpha, scale * o.scale, move + o.move}; }
};

/// A short motion, described in the theme: it begins at the given alpha, scale and place and ends at rest.
/// Showing a widget plays it forwards, hiding plays it backwards, "repeat" goes there and back for ever.
struct Motion {
    float seconds = 0.2f;
    /// What the later rows of a list wait for the earlier ones.
    float stagger = 0;
    Curve curve = Curve::CubicOut;
    Timeline timeline = Timeline::Real;
    float alpha = 1, scale = 1;
    Vector2 move{0};
    /// How far it trembles, in units, less and less.
    float shake = 0;
    /// How often its light fails.
    int flicker = 0;
    bool repeat = false;

    void fields(Fields& f);
    /// `time` in seconds since its begin.
    Displacement at(float time) const;
};

}  // namespace ui
