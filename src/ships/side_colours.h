#pragma once

#include "engine/math/colour.h"
#include "ships/faction.h"

class ShipController;

/// The colours by which sides are told apart at a glance: engines, tracers, rings.
namespace SideColours {
/// The colour of its lights, for effects: brighter than white.
Vector3 light(Faction side);
Vector3 light(const ShipController& unit);
/// The colour of rings and icons. The player's allies have another one than he has.
Colour sign(Faction side, bool isNPC);
Colour sign(const ShipController& unit);
/// Lights the edges of its hull, so that it is found from afar.
void highlight(const ShipController& unit);
}  // namespace SideColours
