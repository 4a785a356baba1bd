#pragma once

#include <map>

#include "ships/base_status_effect_controller.h"
#include "ships/unit_condition.h"

/// A cloud of splinters on the ice. Whoever comes in is cut once, and slow for as long as he stays.
class ShrapnelHazard : public BaseStatusEffectController {
public:
    /// Of a ship's hit points.
    float damagePart = 0;
    /// Added to its speeds.
    float slowdown = 0;

private:
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number unit) override { conditions.erase(unit); }

    /// By the numbers of the units.
    std::map<Number, UnitCondition> conditions;
};
