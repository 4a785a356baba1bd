#pragma once

#include "combat/battle_chatter_service.h"
#include "ships/ship_controller.h"

/// Who speaks on the radio for a unit. Drones have no pilots: a machine reports for them.
inline ChatterInfo::Speaker speakerOf(const ShipController& unit) {
    using enum ChatterInfo::Speaker;
    if (unit.unitType != UnitType::Fighter) return PlayerShip;
    return unit.ship.prefabName.find("drone") == std::string::npos ? FighterGroup : Robot;
}
