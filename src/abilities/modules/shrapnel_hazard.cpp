/*
 * Holds one slowing condition per unit number, so a repeated applyEffect adds none, and leaves the
 * damage to the base class.
 */
#include "abilities/modules/shrapnel_hazard.h"

#include "ships/ship_controller.h"

static const RegisterComponent<ShrapnelHazard> registered;

void ShrapnelHazard::applyEffect(ShipController& unit) {
    const UnitCondition::Changes slow{{BuffType::ForwardSpeed, slowdown}, {BuffType::RotateSpeed, slowdown}};
    conditions.try_emplace(unit.number(), unit, slow);
    HpPercentDamageEffectController::applyEffect(unit);
}
