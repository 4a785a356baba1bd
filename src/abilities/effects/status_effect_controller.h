#pragma once

#include "abilities/effects/condition_effect_controller.h"

/// A place that impairs or disables one part of every unit in it.
class StatusEffectController : public ConditionEffectController {
public:
    StatusEffect effect = StatusEffect::None;
    /// 1 is as bad as the rules have it.
    float strength = 1;

    /// A small one at that point of the world, for so many seconds or for good. With a parent it goes where that goes.
    /// Null for None.
    static StatusEffectController* spawnEffect(StatusEffect effect, Vector3 location,
                                               std::optional<float> duration = {}, SceneObject* parent = nullptr);
    /// Those that were spawned without a parent.
    static void destroyAllEffects();

    void fields(Fields& f) override;

private:
    std::unique_ptr<UnitCondition> conditionFor(ShipController& unit) const override;
    bool isOfSameKind(const BaseStatusEffectController& other) const override;

    bool isLoose = false;
};
