#pragma once

#include "engine/time/tween.h"

namespace ui {

/// How a moving widget differs from the one at rest.
struct Displacement {
    float alpha = 1, scale = 1, height = 1;
    Vector2 move;
    float turn = 0;
    Displacement after(const Displacement& other) const {
        return {alpha * other.alpha, scale * other.scale, height * other.height, move + other.move, turn + other.turn};
    }
};

/// A short motion, described in the theme: it begins at the given alpha, scale and place and ends at rest. Showing a
/// widget plays it forwards, hiding plays it backwards.
struct Motion {
    float seconds = 0.2f;
    /// Seconds that each row of a list appears after the one before it.
    float stagger = 0;
    Curve curve = Curve::CubicOut;
    Timeline timeline = Timeline::Real;
    float alpha = 1, scale = 1;
    /// The part of its measured height that it begins with. What stands below makes way for it.
    float height = 1;
    Vector2 move;
    /// How many degrees it turns on its way, clockwise. One that repeats goes on turning, and not back.
    float turn = 0;
    /// How far it trembles, in units, less and less.
    float shake = 0;
    /// How often its light fails.
    int flicker = 0;
    /// There and back for ever, from rest.
    bool repeat = false;

    void fields(Fields& f);
    /// `time` in seconds since its beginning.
    Displacement at(float time) const;
};

}  // namespace ui
