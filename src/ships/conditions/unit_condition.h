#pragma once

#include "ships/conditions/ship_buff_controller.h"
#include "ships/conditions/status_effect.h"

class ShipController;

/// Something that is wrong with a unit for as long as this lives: a damaged room, a storm, a claw in its side. Several
/// causes of the same trouble add up, and it ends with the last of them.
///
/// An impaired part works worse; a disabled one does nothing: no steering, no missiles, no power, no turrets.
class UnitCondition : public Owner {
public:
    /// With `strength` 1 it is as bad as the rules have it; below 0 it is a boost.
    UnitCondition(ShipController& unit, StatusEffect effect, float strength = 1);
    /// By how much it changes the statistics of an impaired part.
    using Changes = std::vector<std::pair<BuffType, float>>;
    /// These changes alone, with nothing wrong.
    UnitCondition(ShipController& unit, const Changes& changes);

    static Changes changesOf(StatusEffect effect, float strength = 1);

private:
    std::vector<StatBuff> buffs;
};
