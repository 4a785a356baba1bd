#include "abilities/modules/one_shot_ship_ability_controller.h"

#include "ships/ship_controller.h"

static const RegisterComponent<OneShotShipAbilityController> registered;

void OneShotShipAbilityController::fields(Fields& f) {
    f("multipliers", multipliers);
    f("enemyMultipliers", enemyMultipliers);
}

void OneShotShipAbilityController::onCreate() {
    auto* store = object().getInParents<ShipBuffController>(Which::All);
    auto* unit = object().getInParents<ShipController>(Which::All);
    if (!store || !unit) return;
    for (auto [type, factor] : multipliers) store->applyBuff(type, factor, BuffUpdateMethod::Multiply);
    for (auto [type, factor] : enemyMultipliers) weakness[type] = StatBuff(store, type);
    unit->onFactionChanged.subscribe(*this, &OneShotShipAbilityController::weaken);
    weaken(unit->faction());
}

void OneShotShipAbilityController::weaken(Faction faction) {
    for (auto& [type, buff] : weakness) buff.multiply(faction == Faction::Enemy ? enemyMultipliers[type] : 1);
}
