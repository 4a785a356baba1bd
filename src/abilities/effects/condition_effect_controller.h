#pragma once

#include <map>
#include <memory>

#include "ships/conditions/base_status_effect_controller.h"
#include "ships/conditions/unit_condition.h"

/// A place in which something is wrong with units for as long as they are there.
class ConditionEffectController : public BaseStatusEffectController {
protected:
    virtual std::unique_ptr<UnitCondition> conditionFor(ShipController& unit) const = 0;
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number unit) override { conditions.erase(unit); }

private:
    /// By the numbers of the units.
    std::map<Number, std::unique_ptr<UnitCondition>> conditions;
};
