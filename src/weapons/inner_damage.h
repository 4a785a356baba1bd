#pragma once

#include "engine/math/vector.h"

class ShipController;

/// A small blow behind the plates, by fire or a round that rebounds. It sets off nothing further, but counts for the
/// player whose it is, and shows its number at that place. Nothing comes of it while the ship cannot be hurt.
void damageInside(ShipController& ship, float damage, bool isPlayers, Vector3 place);
