#pragma once

#include <array>
#include <string>

#include "engine/data/value_type.h"
#include "engine/math/vector.h"
#include "foundation/records/subsystem_type.h"

class PlayerWeaponController;
class ShipController;

/// What all displays of a battle want to know about units, and how they put it.
namespace UnitLooks {

/// These are names of colours in the theme, too.
NAMED_ENUM(Side, Ours, Friend, Enemy, Nobody);

/// Whether the player commands the flagship itself at the moment, and none of its squadrons.
bool isFlagshipSelected();
/// The flagship's own displays go with the list of units, too.
bool isFlagshipShown();
/// Null unless the flagship is selected, lives and carries missiles.
PlayerWeaponController* flagshipWeapons();
/// The flagship's operations are out: it knows nothing about the enemy.
bool isFlagshipBlind();
/// Its sensors are out or weak: it sees neither into other ships nor beyond the screen.
bool isFlagshipShortSighted();

/// The player's target, as long as it lives and the flagship can tell about it. In move mode it is not looked at.
ShipController* knownTarget();
/// The enemy ship that is meant by a click on this point of the ice; null when none is near enough.
ShipController* enemyAt(Vector3 point, float range = 15);

/// Ships and structures that live and are seen get names and pointers; boats and fighters do not.
bool isMarked(const ShipController& unit);
Side sideOf(const ShipController& unit);
/// Both from 0 to 1. Of nothing, nothing is left.
float partOf(float current, float most);
float hullOf(const ShipController& unit);
std::string modelOf(const ShipController& unit);
/// From the flagship.
float distanceTo(const ShipController& unit);
/// From its middle to the edge of what frames it on the screen, in whole units of the interface.
float reachOnScreen(const ShipController& unit);
/// On the ice: what a name over its hull covers, or one below it.
std::array<Vector3, 6> signPlace(const ShipController& unit, bool isBelow);
/// From its middle to above its hull, as it lies on the screen, in whole units of the interface: not on the hull of its
/// neighbour. For a large ship near the upper edge it is less, so that what is written there stays on her own.
float signHeight(const ShipController& unit);

/// What the room is there for does not work, whether the room is broken or something else is the matter.
bool isOutOfOrder(const ShipController& unit, SubsystemType room);

}  // namespace UnitLooks
