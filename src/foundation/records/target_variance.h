#pragma once

#include "engine/data/fields.h"

/// How far from a point something may land, in units.
struct TargetVariance {
    float min = 0, max = 0;
    void fields(Fields& f) {
        f("min", min);
        f("max", max);
    }
};
