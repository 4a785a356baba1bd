#pragma once

#include "engine/math/vector.h"

class Collider;

/// What a query has found.
struct Hit {
    Collider* collider;
    Vector3 point, normal;
    /// How far away the hit is, along the way; 0 for what overlaps at the start.
    float distance;
};

/// Two colliders that touch, as one of them sees it. At the exit only the two are left.
struct Contact {
    Collider &own, &other;
    Vector3 point;
    /// Away from the other one.
    Vector3 normal;
    /// The velocity with which the other one came nearer, or went past: its own less that of the own one, before they
    /// met.
    Vector3 velocity;
};
