#pragma once

#include "ships/conditions/base_status_effect_controller.h"

/// A place that burns: each time it takes a part of a unit's hull, whatever plates she has, and of the hit points of
/// the missiles that stick to her. Below 0 it heals.
class HpPercentDamageEffectController : public BaseStatusEffectController {
public:
    bool applyToShips = true, applyToProjectiles = true;
    /// The part that it takes each time, from 0 to 1.
    float shipDmgPercent = 0, projectileDmgPercent = 0;

    void fields(Fields& f) override;

protected:
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number) override {}
};
