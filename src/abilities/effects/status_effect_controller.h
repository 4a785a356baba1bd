#pragma once

#include "abilities/effects/condition_effect_controller.h"

/// A place that impairs or disables one part of every unit in it.
class StatusEffectController : public ConditionEffectController {
public:
    StatusEffect effect = StatusEffect::None;
    /// 1 is as bad as the rules have it.
    float strength = 1;

    void fields(Fields& f) override;

private:
    std::unique_ptr<UnitCondition> conditionFor(ShipController& unit) const override;
    bool isOfSameKind(const BaseStatusEffectController& other) const override;
};
