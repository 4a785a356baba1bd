#pragma once

#include "engine/physics/layers.h"

/// What missiles and shots can meet, whatever side it is on.
namespace WeaponSides {

/// The layers on which units and missiles of any side are found.
LayerMask units();
/// With rocks, mines, and pockets of gas.
LayerMask unitsAndObstacles();

}  // namespace WeaponSides
