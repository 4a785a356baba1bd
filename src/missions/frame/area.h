#pragma once

#include "engine/base/owner.h"
#include "engine/math/vector.h"

class Collider;
class SceneObject;
class ShipController;

/// A part of the ice that a story waits for somebody to reach: a circle, or the collider of an object that the map has
/// there, which may be inactive.
class Area {
public:
    Area(Vector3 middle, float radius) : middle(middle), radius(radius) {}
    Area(const SceneObject& place);

    /// Its hull touches the area, whatever its height.
    bool isReachedBy(const ShipController& unit) const;

private:
    Vector3 middle;
    float radius = 0;
    Handle<Collider> shape;
};
