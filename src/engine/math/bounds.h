#pragma once

#include <limits>

#include "engine/math/vector.h"

/// The smallest box along the axes that holds something; at first it holds nothing.
struct Bounds {
    Vector3 lowest = Vector3(std::numeric_limits<float>::infinity()), highest = -lowest;

    bool empty() const { return lowest.x > highest.x; }
    Vector3 centre() const { return empty() ? Vector3() : (lowest + highest) / 2.f; }
    Vector3 size() const { return empty() ? Vector3() : highest - lowest; }
    /// The radius of the sphere around the box.
    float radius() const { return length(size()) / 2; }
    bool contains(Vector3 point) const { return max(lowest, min(highest, point)) == point; }

    void include(Vector3 point) {
        lowest = min(lowest, point);
        highest = max(highest, point);
    }
    /// Another box, which may be turned.
    void include(const Bounds& other, const Pose& pose = {});
};
