#pragma once

#include <vector>

#include "engine/math/vector.h"

class ShipController;

/// Whom units without a player go for. Each call throws the dice anew.
namespace NPCTargets {

/// Who asks: a unit, which never gets itself, or a squadron.
struct Seeker {
    Seeker(const ShipController& unit);
    Seeker(bool isEnemy, Vector3 place) : isEnemy(isEnemy), place(place) {}

    bool isEnemy;
    Vector3 place;
    /// They are never the answer.
    std::vector<const ShipController*> exclude;
    /// To stay near when there is nobody else, before the player's ship: a squadron's carrier.
    ShipController* home = nullptr;
};

/// The nearest of the other side. Among the player's side, his own ship counts as the nearest as often as `playerFocus`
/// says. Null when there is nobody.
ShipController* closestHostileShip(const Seeker& seeker, float playerFocus);
/// To stay near: that one, or, when its aggression fails it, the nearest of its own side. With nobody there, the
/// player's ship.
ShipController* getClosestShipAsTarget(const Seeker& seeker, float playerFocus, float aggression);

}  // namespace NPCTargets
