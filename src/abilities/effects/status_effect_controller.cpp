/*
 * Gives each unit in the place a condition made of one status effect and its strength.
 */
#include "abilities/effects/status_effect_controller.h"

#include "ships/ship_controller.h"

static const RegisterComponent<StatusEffectController> registered;

void StatusEffectController::fields(Fields& f) {
    BaseStatusEffectController::fields(f);
    f("effect", effect);
    f("strength", strength);
}

std::unique_ptr<UnitCondition> StatusEffectController::conditionFor(ShipController& unit) const {
    return std::make_unique<UnitCondition>(unit, effect, strength);
}

bool StatusEffectController::isOfSameKind(const BaseStatusEffectController& other) const {
    auto* place = dynamic_cast<const StatusEffectController*>(&other);
    // Only places with the same effect give way to each other; two with different effects both
    // work on a unit.
    return place && place->effect == effect;
}
