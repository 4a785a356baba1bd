#pragma once

#include "engine/data/fields.h"

/// A point as saves hold it: {"x": 1.0, "y": 2.0, "z": 3.0}.
struct SerializableVector3 {
    float x = 0, y = 0, z = 0;

    SerializableVector3() = default;
    SerializableVector3(Vector3 v) : x(v.x), y(v.y), z(v.z) {}
    operator Vector3() const { return {x, y, z}; }
    void fields(Fields& f) {
        f("x", x);
        f("y", y);
        f("z", z);
    }
};
