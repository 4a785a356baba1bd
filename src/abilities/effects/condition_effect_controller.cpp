/*
 * Stores a unit's condition under its number, replacing any earlier one.
 */
#include "abilities/effects/condition_effect_controller.h"

#include "ships/ship_controller.h"

void ConditionEffectController::applyEffect(ShipController& unit) { conditions[unit.number()] = conditionFor(unit); }
