#pragma once

#include <map>

#include "abilities/effects/hp_percent_damage_effect_controller.h"
#include "ships/conditions/unit_condition.h"

/// A cloud of splinters on the ice. Whoever comes in is cut once, with all missiles that stick to him, and slow for as
/// long as he stays.
class ShrapnelHazard : public HpPercentDamageEffectController {
public:
    /// Added to what a ship's speeds are multiplied by.
    float slowdown = 0;

private:
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number unit) override { conditions.erase(unit); }

    /// By the numbers of the units.
    std::map<Number, UnitCondition> conditions;
};
