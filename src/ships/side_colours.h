#pragma once

#include "engine/math/colour.h"
#include "ships/faction.h"

class ShipController;

/// The colours by which sides are told apart at a glance: engines, tracers, rings.
namespace SideColours {
/// Brighter than white, for effects.
Vector3 light(Faction side);
Vector3 light(const ShipController& unit);
/// For rings and icons: allies have one of their own beside the player's.
Colour sign(Faction side, bool isNPC);
Colour sign(const ShipController& unit);
/// Lights the edges of its hull, so that it is found from afar.
void highlight(const ShipController& unit);
}  // namespace SideColours
