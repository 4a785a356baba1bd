#pragma once

#include "engine/math/vector.h"

class ShipController;

/// The box around a hull, as guns and pilots measure it: for ranges, zones, courses and lines of fire it is exact
/// enough, and costs next to
/// nothing.
struct Hitbox {
    /// Where the unit is now.
    static Hitbox of(const ShipController& unit);

    Vector3 centre;
    Quaternion rotation;
    Vector3 halfSize;

    float distanceTo(Vector3 point) const;
    /// How far it reaches from its centre in a direction.
    float reachAlong(Vector3 direction) const;
    bool isCrossed(Vector3 from, Vector3 to) const;
};
