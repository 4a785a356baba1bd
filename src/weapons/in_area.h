#pragma once

#include <vector>

#include "engine/math/vector.h"

class ObstacleController;
class ProjectileController;
class ShipController;

/// Who and what stands within a radius of a point, for all that works on an area: blasts, mines, claws, modules,
/// support. Hulls count from their nearest point. Each thing is there once; what has ended is not.
struct InArea {
    explicit InArea(Vector3 middle, float radius);

    std::vector<ShipController*> units;
    std::vector<ProjectileController*> missiles;
    /// Units that are breaking apart.
    std::vector<ShipController*> wrecks;
    /// Rocks, mines, and pockets of gas.
    std::vector<ObstacleController*> obstacles;

    /// The units that fight against this one's side.
    std::vector<ShipController*> hostileTo(const ShipController& unit) const;
    /// The units on this one's side.
    std::vector<ShipController*> onSideOf(const ShipController& unit) const;
};
