#pragma once

#include <vector>

#include "engine/data/value_type.h"

struct Turret;

/// What a list of turrets can be ordered by.
NAMED_ENUM(SortType, Item, Rarity, Level, Energy, Range, DPS);

namespace TurretSort {

/// Equals keep their order, whichever way round.
std::vector<Turret> sort(SortType type, const std::vector<Turret>& turrets, bool isDescending);
/// Infinite for a gun that needs no time to load.
float calculateDps(const Turret& turret);

}  // namespace TurretSort
