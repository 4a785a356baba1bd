#pragma once

#include <map>

#include "ships/conditions/base_status_effect_controller.h"
#include "ships/conditions/ship_buff_controller.h"

/// A place in which units fly faster. Hung on a unit, it goes with it.
class SpeedBoostEffectController : public BaseStatusEffectController {
public:
    /// Added to what the unit's speed is multiplied by.
    float bonusSpeedMultiplier = 0;
    /// The unit's afterburner is lit meanwhile, and its brakes afterwards.
    bool playAccelerationFx = true;

    void fields(Fields& f) override;

private:
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number unit) override;

    /// By the numbers of the units.
    std::map<Number, StatBuff> boosts;
};
