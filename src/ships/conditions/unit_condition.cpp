/*
 * Turns a trouble into changes of statistics, a hold on the unit's conditions and, for the
 * disabling kinds, a hold on the part that fails. The changes are filed in the buff controller
 * under this object as their cause, and the destructor withdraws them by the same key.
 */
#include "ships/conditions/unit_condition.h"

#include "engine/base/holds.h"
#include "ships/ship_controller.h"

using enum BuffType;

UnitCondition::Changes UnitCondition::changesOf(StatusEffect effect, float strength) {
    Changes changes;
    switch (effect) {
    case StatusEffect::ImpairMovement: changes = {{ForwardSpeed, -0.35f}, {RotateSpeed, -0.35f}}; break;
    case StatusEffect::ImpairWeapons:
        changes = {{WeaponReload, 0.4f}, {WeaponSpeed, -0.15f}, {TurretDamage, -0.2f}};
        break;
    case StatusEffect::ImpairPower: changes = {{ApRegen, -0.4f}, {AbilityCooldown, 0.25f}}; break;
    case StatusEffect::ImpairOps:
        changes = {{TurretAccuracy, -0.15f}, {TurretReload, 0.3f}, {TurretRange, -0.15f}};
        break;
    default: break;
    }
    // At strength 0.5, ImpairMovement takes 0.175 from both speeds instead of 0.35. Disabling
    // effects have no changes to scale.
    for (auto& [type, amount] : changes) amount *= strength;
    return changes;
}

static Holds* partOf(ShipController& unit, StatusEffect effect) {
    switch (effect) {
    case StatusEffect::DisableMovement: return &unit.steeringOff;
    case StatusEffect::DisableWeapons: return &unit.weaponsOff;
    case StatusEffect::DisablePower: return &unit.powerOff;
    case StatusEffect::DisableOps: return &unit.turretsOff;
    default: return nullptr;
    }
}

UnitCondition::UnitCondition(ShipController& unit, StatusEffect effect, float strength)
    : UnitCondition(unit, changesOf(effect, strength)) {
    unit.conditions[effect].hold(*this);
    // Impairing effects have no part here: they worsen statistics and switch nothing off.
    if (Holds* part = partOf(unit, effect)) part->hold(*this);
}

UnitCondition::UnitCondition(ShipController& unit, const Changes& changes) : store(unit.buffController()) {
    // Without a buff controller no statistic changes, but the holds of the other constructor are
    // still placed.
    if (!store) return;
    for (auto [type, amount] : changes) store->impair(*this, type, amount);
}

UnitCondition::~UnitCondition() {
    // The unit may have gone before its trouble.
    if (store) store->relieve(*this);
}
