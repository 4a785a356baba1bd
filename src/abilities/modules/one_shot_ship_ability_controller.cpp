/*
 * Multiplies each listed statistic once, on creation, in the buff store found above it, if there
 * is one.
 */
#include "abilities/modules/one_shot_ship_ability_controller.h"

static const RegisterComponent<OneShotShipAbilityController> registered;

void OneShotShipAbilityController::onCreate() {
    if (auto* store = object().getInParents<ShipBuffController>(Which::All))
        for (auto [type, factor] : multipliers) store->applyBuff(type, factor, BuffUpdateMethod::Multiply);
}
