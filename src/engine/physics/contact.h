#pragma once

#include "engine/math/vector.h"

class Collider;

/// What a query has found.
struct Hit {
    Collider* collider;
    Vector3 point, normal;
    /// Along the way to the hit; 0 for what overlaps at the start.
    float distance;
};

/// Two colliders that touch, as one of them sees it. At the exit only the two are left.
struct Contact {
    Collider &own, &other;
    Vector3 point;
    /// Away from the other one.
    Vector3 normal;
    /// With which the other one came nearer, or went past: its velocity less that of the own one, before they met.
    Vector3 velocity;
};
