#pragma once

#include "engine/math/vector.h"

class ShipController;

/// Whom the player's ships aim at: the rules for the target that PlayerCommand keeps. Without enemies there is none.
namespace PlayerTarget {

/// Null when there is none, or when it is a squadron.
ShipController* unit();
bool is(const ShipController& unit);

/// The nearest living enemy that is not excluded. With `exclude`, that unit is from now on.
void closestTo(Vector3 place, const ShipController* exclude = nullptr);
/// True when there is a target afterwards.
bool closestToFlagship(const ShipController* exclude = nullptr);
/// A mission's newcomer becomes the target, unless the player aims at somebody whom the camera can show beside him.
void offer(ShipController& unit);
/// In the order in which the enemies came, round and round.
void next();
void previous();

}  // namespace PlayerTarget
