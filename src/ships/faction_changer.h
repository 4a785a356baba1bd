#pragma once

#include <string>

#include "ships/faction.h"

class ShipController;

/// What goes with the side of a unit when it changes: the name, tags and layers of its objects, and the make of its
/// guns and missiles.
namespace FactionChanger {

/// Gives all of that to a unit for the side that it is on now. Its weapons are fitted anew.
void setFaction(ShipController& unit);
/// The same kind of weapon as that side calls it: "enemy_turret_flak" is "friendly_turret_flak".
std::string getPrefabNameForFaction(const std::string& name, Faction faction);

}  // namespace FactionChanger
