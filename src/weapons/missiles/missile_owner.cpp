/*
 * Copies the facts about the ship into plain values, so that they outlast it.
 */
#include "weapons/missiles/missile_owner.h"

#include "ships/ship_controller.h"

MissileOwner::MissileOwner(const ShipController& unit)
    : id(unit.object().number()),
      side(unit.faction()),
      isPlayerOwned(side == Faction::Friendly && unit.isPlayerOwned()),
      isFlagshipOwned(unit.isPlayerPrimaryUnit) {}
