#pragma once

#include "engine/physics/layers.h"
#include "ships/faction.h"

/// What its side means for a missile or a shot, and what it can meet.
namespace WeaponSides {

int layerOf(Faction side);
/// The layers on which units and missiles of any side are found.
LayerMask units();
/// With rocks, mines, and pockets of gas.
LayerMask unitsAndObstacles();

}  // namespace WeaponSides
