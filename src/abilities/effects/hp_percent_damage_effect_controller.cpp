/*
 * Takes a fixed share of maximum hit points from the unit and from the missiles among its
 * children, so 0.05 of a 2000-point hull costs 100 each time, however damaged it is.
 */
#include "abilities/effects/hp_percent_damage_effect_controller.h"

#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"

static const RegisterComponent<HpPercentDamageEffectController> registered;

void HpPercentDamageEffectController::fields(Fields& f) {
    BaseStatusEffectController::fields(f);
    f("applyToShips", applyToShips);
    f("applyToProjectiles", applyToProjectiles);
    f("shipDmgPercent", shipDmgPercent);
    f("projectileDmgPercent", projectileDmgPercent);
}

void HpPercentDamageEffectController::applyEffect(ShipController& unit) {
    // Collected before the hull is hit, as that may end the unit.
    const auto missiles = unit.object().allInChildren<ProjectileController>();
    if (applyToShips)
        unit.onPureDamageReceived(unit.ship.getMaxHp() * shipDmgPercent, unit.isPlayerPrimaryUnit, object().number());
    if (!applyToProjectiles) return;
    for (ProjectileController* missile : missiles)
        missile->receiveDamage(missile->projectile.maxHitPoints * projectileDmgPercent);
}
