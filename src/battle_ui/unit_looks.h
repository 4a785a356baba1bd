#pragma once

#include <array>
#include <string>

#include "engine/data/value_type.h"
#include "engine/math/vector.h"
#include "foundation/records/subsystem_type.h"

class ShipController;

/// What all displays of a battle want to know about units, and how they put it.
namespace UnitLooks {

/// Whose a unit is, as the player sees it. These are names of colours in the theme, too.
NAMED_ENUM(Side, Ours, Friend, Enemy, Nobody);

/// Whether the player commands the flagship itself at the moment, and none of its squadrons.
bool isFlagshipSelected();
/// The flagship's own displays go with the list of units, too.
bool isFlagshipShown();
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
/// What part of the most there is, from 0 to 1. Of nothing, nothing is left.
float partOf(float current, float most);
/// What is left of its hull, from 0 to 1.
float hullOf(const ShipController& unit);
std::string modelOf(const ShipController& unit);
/// Units from the flagship to this one.
float distanceTo(const ShipController& unit);
/// How far it reaches on the screen: from its middle to the edge of what frames it there, in whole units of the
/// interface.
float reachOnScreen(const ShipController& unit);
/// The points of the ice that a name over its hull covers, or one below it.
std::array<Vector3, 6> signPlace(const ShipController& unit, bool isBelow);
/// How high a sign stands over its middle, in units of the interface: clear of its hull as that lies on the screen, and
/// not on the hull of its neighbour. For a large ship near the upper edge it is less, so that what is written there
/// stays on her own.
float signHeight(const ShipController& unit);

/// Whether what the room is there for does not work, because the room is broken or something else is the matter.
bool isOutOfOrder(const ShipController& unit, SubsystemType room);

}  // namespace UnitLooks
