#pragma once

#include "engine/physics/layers.h"
#include "ships/faction.h"

class Collider;

/// What its side means for a missile or a shot, and what it can meet.
namespace WeaponSides {

const char* tagOf(Faction side);
int layerOf(Faction side);
/// The layers on which units and missiles of any side are found.
LayerMask units();
/// The same with that of rocks.
LayerMask unitsAndObstacles();
/// No shot and no ship passes a rock or a wreck that stands on the ice for good, without a body. What merely drifts by stops none.
bool isCover(const Collider& collider);

}  // namespace WeaponSides
