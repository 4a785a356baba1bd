#pragma once

#include "engine/base/owner.h"
#include "ships/faction.h"

class ShipController;

/// Whose a missile is, also when its ship is gone. What splits off a missile has the same.
struct MissileOwner {
    /// It is nobody's, and neutral.
    MissileOwner() = default;
    MissileOwner(const ShipController& unit);
    /// It comes from no unit, but from support, a trap or a scene. What comes from the friendly side is the player's.
    explicit MissileOwner(Faction side, Number id = 0) : id(id), side(side), isPlayerOwned(side == Faction::Friendly) {}

    /// The number of the object that has fired it, and that it never hits; 0 for nobody.
    Number id = 0;
    Faction side = Faction::Neutral;
    /// A unit that the player commands has fired it, and no ally; or it is his support.
    bool isPlayerOwned = false;
    /// The flagship has fired it.
    bool isFlagshipOwned = false;
};
