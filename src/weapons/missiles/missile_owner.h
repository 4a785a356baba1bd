#pragma once

#include "engine/base/owner.h"
#include "ships/faction.h"

class ShipController;

/// Whose a missile is, also when its ship is gone. What splits off a missile has the same.
struct MissileOwner {
    /// Nobody's: it is neutral.
    MissileOwner() = default;
    MissileOwner(const ShipController& unit);
    /// Without a unit: support from afar, a trap, a scene. That of friends is the player's.
    explicit MissileOwner(Faction side, Number id = 0) : id(id), side(side), isPlayerOwned(side == Faction::Friendly) {}

    /// The number of the object that has fired it, and that it never hits; 0 for nobody.
    Number id = 0;
    Faction side = Faction::Neutral;
    /// The player's, and not an ally's. The flagship's own.
    bool isPlayerOwned = false, isFlagshipOwned = false;
};
