#pragma once

#include <map>

#include "ships/base_status_effect_controller.h"
#include "ships/unit_condition.h"

/// A place that impairs or disables one part of every unit in it.
class StatusEffectController : public BaseStatusEffectController {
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
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number unit) override { conditions.erase(unit); }
    bool isOfSameKind(const BaseStatusEffectController& other) const override;

    /// By the numbers of the units.
    std::multimap<Number, UnitCondition> conditions;
    bool isLoose = false;
};
