#pragma once

#include "abilities/ship_buff_controller.h"

class ShipController;

/// What can be wrong with one of the four parts of a ship.
NAMED_ENUM(StatusEffect, None, DisableMovement, ImpairMovement, DisableWeapons, ImpairWeapons, DisablePower, ImpairPower, DisableOps,
           ImpairOps);

/// Something that is wrong with a unit for as long as this lives: a damaged room, a storm, a claw in its side. Several causes
/// of the same trouble add up, and it ends with the last of them.
///
/// An impaired part works worse; a disabled one does nothing: no steering, no missiles, no power, no turrets.
class UnitCondition {
public:
    /// With `strength` 1 it is as bad as the rules have it; below 0 it is a boost.
    UnitCondition(ShipController& unit, StatusEffect effect, float strength = 1);
    /// By how much it changes the statistics of an impaired part.
    using Changes = std::vector<std::pair<BuffType, float>>;
    UnitCondition(ShipController& unit, StatusEffect effect, const Changes& changes);

    const StatusEffect effect;
    static Changes changesOf(StatusEffect effect, float strength = 1);

private:
    std::unique_ptr<Owner> hold;
    std::vector<StatBuff> buffs;
};
