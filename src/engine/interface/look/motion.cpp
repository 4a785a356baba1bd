/*
 * Names a motion's values for Fields and works out, from the time alone, how far a widget is from
 * rest.
 */
#include "engine/interface/look/motion.h"

#include <algorithm>
#include <cmath>

#include "engine/data/fields.h"

namespace ui {

void Motion::fields(Fields& f) {
    f("seconds", seconds);
    f("stagger", stagger);
    f("curve", curve);
    f("timeline", timeline);
    f("alpha", alpha);
    f("scale", scale);
    f("height", height);
    f("move", move);
    f("turn", turn);
    f("shake", shake);
    f("flicker", flicker);
    f("repeat", repeat);
}

Displacement Motion::at(float time) const {
    float part = seconds > 0 ? time / seconds : 1;
    // Runs from 1 to 0 and back in one round, so that it begins at rest.
    if (repeat) part = std::abs(std::fmod(part * 2, 2.f) - 1);
    part = std::clamp(part, 0.f, 1.f);
    // What is still missing to rest. A scale of 0.8 with half the way left gives 1 - 0.2 * 0.5 =
    // 0.9.
    float way = 1 - along(curve, part);
    Displacement now{1 + (alpha - 1) * std::min(way, 1.f), 1 + (scale - 1) * way, 1 + (height - 1) * way, move * way};
    now.turn = repeat ? turn * std::fmod(time / seconds, 1.f) : -turn * way;
    if (shake > 0) now.move += Vector2(std::sin(time * 71), std::sin(time * 93 + 1) / 2) * shake * (1 - part);
    if (flicker > 0 && part < 1) now.alpha = std::fmod(part * float(flicker), 1.f) < 0.35f ? alpha : 1;
    return now;
}

}  // namespace ui
