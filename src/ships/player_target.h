#pragma once

#include <vector>

#include "engine/math/vector.h"

class ShipController;

/// Whom the player's ships aim at: the rules for the target that PlayerCommand keeps. Without enemies there is none.
namespace PlayerTarget {

/// The player's target; null when there is none, or when it is a squadron.
ShipController* unit();
bool is(const ShipController& unit);

/// The enemies that can be the player's target. A wreck that still burns is no longer one of them.
std::vector<ShipController*> candidates();
/// The nearest living enemy that is not excluded becomes the target. `exclude` is excluded from now on.
void closestTo(Vector3 place, const ShipController* exclude = nullptr);
/// The same for the enemy nearest to the flagship. True when there is a target afterwards.
bool closestToFlagship(const ShipController* exclude = nullptr);
/// A mission's newcomer becomes the target, unless the player aims at somebody whom the camera can show beside him.
void offer(ShipController& unit);
// The next or the previous enemy, in the order in which they came, round and round.
void next();
void previous();

}  // namespace PlayerTarget
