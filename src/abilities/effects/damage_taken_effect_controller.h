#pragma once

#include "abilities/effects/condition_effect_controller.h"

/// A place in which every blow hurts more, or less.
class DamageTakenEffectController : public ConditionEffectController {
public:
    /// Added to the part of the damage that a unit takes: 0.2 is a fifth more.
    float dmgTakenAdjust = 0;

    void fields(Fields& f) override;

private:
    std::unique_ptr<UnitCondition> conditionFor(ShipController& unit) const override;
};
