#pragma once

#include "engine/math/vector.h"

class SceneObject;
class ShipController;

/// A circle on the ice that a story waits for somebody to reach.
struct Area {
    Vector3 middle;
    float radius;

    Area(Vector3 middle, float radius) : middle(middle), radius(radius) {}
    /// As the map has it there: around the collider of that object, which may be inactive.
    Area(const SceneObject& place);

    /// Whether the unit's hull touches the area, whatever its height.
    bool isReachedBy(const ShipController& unit) const;
};
