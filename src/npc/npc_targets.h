#pragma once

class ShipController;

/// Whom ships without a player go for. Each call throws the dice anew, and none ever gives the asking ship itself.
namespace NPCTargets {

/// The nearest of the other side. Among the player's side, his own ship counts as the nearest as often as `playerFocus`
/// says. Null when there is nobody.
ShipController* closestHostileShip(const ShipController& self, float playerFocus);
/// To stay near: that one, or, when its aggression fails it, the nearest of its own side. With nobody there, the
/// player's ship.
ShipController* getClosestShipAsTarget(const ShipController& self, float playerFocus, float aggression);

}  // namespace NPCTargets
