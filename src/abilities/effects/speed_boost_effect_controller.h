#pragma once

#include "abilities/effects/condition_effect_controller.h"

/// A place in which units fly faster. Hung on a unit, it goes with it.
class SpeedBoostEffectController : public ConditionEffectController {
public:
    /// Added to what the unit's speed is multiplied by.
    float bonusSpeedMultiplier = 0;
    /// Its afterburner is lit meanwhile, and its brakes afterwards.
    bool playAccelerationFx = true;

    void fields(Fields& f) override;

private:
    std::unique_ptr<UnitCondition> conditionFor(ShipController& unit) const override;
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number unit) override;
};
