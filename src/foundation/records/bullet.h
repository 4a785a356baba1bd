#pragma once

#include "engine/data/fields.h"

/// The look of what a turret fires.
struct Bullet {
    float size = 1;
    float speed = 0;  // as fast as the particles of the shot
    float delay = 0;  // seconds until it moves
    void fields(Fields& f) {
        f("size", size);
        f("speed", speed);
        f("delay", delay);
    }
};
