#pragma once

class ShipController;

/// Whom ships without a player go for.
namespace NPCTargets {

/// The nearest enemy; the player's ship instead, as likely as that, for those who are his enemies. A ship that is not in the
/// mood to attack keeps to its own side. Never itself; null when there is nobody.
ShipController* closestShip(const ShipController& self, float playerFocus, float aggression = 1);

}  // namespace NPCTargets
