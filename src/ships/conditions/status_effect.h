#pragma once

#include "engine/data/value_type.h"

/// What can be wrong with one of the four parts of a ship.
NAMED_ENUM(StatusEffect, None, DisableMovement, ImpairMovement, DisableWeapons, ImpairWeapons, DisablePower,
           ImpairPower, DisableOps, ImpairOps);
