#pragma once

#include <vector>

#include "engine/math/vector.h"

class ShipController;

/// Whom units without a player go for. Each call throws the dice anew.
namespace NPCTargets {

/// Whoever asks: a unit, which never gets itself, or a squadron.
struct Seeker {
    Seeker(const ShipController& unit);
    Seeker(bool isEnemy, Vector3 place) : isEnemy(isEnemy), place(place) {}

    bool isEnemy;
    Vector3 place;
    /// These ships are never the answer.
    std::vector<const ShipController*> exclude;
    /// The ship that it stays near when there is nobody else: a squadron's carrier. Without one that is the player's
    /// ship.
    ShipController* home = nullptr;
};

/// The nearest ship of the other side. When that is the player's side, his own ship counts as the nearest as often as
/// `playerFocus` says, from 0 to 1. Null when there is nobody.
ShipController* closestHostileShip(const Seeker& seeker, float playerFocus);
/// A ship to stay near: the nearest of the other side, or, when its aggression fails it, the nearest of its own side.
/// With nobody there, the player's ship.
ShipController* getClosestShipAsTarget(const Seeker& seeker, float playerFocus, float aggression);

}  // namespace NPCTargets
