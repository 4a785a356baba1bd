#pragma once

#include "engine/data/value_type.h"

/// Whose side a unit is on. Its tag and layer say the same, for turrets and physics.
NAMED_ENUM(Faction, Unknown, Neutral, Friendly, Enemy);
NAMED_ENUM(UnitType, Ship, EscapePod, Fighter, Structure);
