/*
 * Turns the template's adjustment into a condition that changes the damage a unit receives; the
 * base class keeps that condition until the effect is removed.
 */
#include "abilities/effects/damage_taken_effect_controller.h"

#include "ships/ship_controller.h"

static const RegisterComponent<DamageTakenEffectController> registered;

void DamageTakenEffectController::fields(Fields& f) {
    ConditionEffectController::fields(f);
    f("dmgTakenAdjust", dmgTakenAdjust);
}

std::unique_ptr<UnitCondition> DamageTakenEffectController::conditionFor(ShipController& unit) const {
    return std::make_unique<UnitCondition>(unit,
                                           UnitCondition::Changes{{BuffType::BaseDamageReceived, dmgTakenAdjust}});
}
