/*
 * Keeps a condition on each unit inside the trigger and raises an event when it starts and when it
 * ends. Staying contacts come through onContactEnter too, so units already listed are skipped.
 */
#include "abilities/status_effect_controller.h"

#include "engine/physics/collider.h"
#include "ships/ship_controller.h"

static const RegisterComponent<StatusEffectController> registered;

bool StatusEffectController::hasAppliedEffect(const ShipController& unit) const { return affected.contains(unit.number()); }

void StatusEffectController::onContactEnter(const Contact& contact) {
    auto* unit = contact.other.object().getInParents<ShipController>();
    if (!enabled() || !unit || unit->isDeadOrDestroyed() || hasAppliedEffect(*unit)) return;
    // A unit destroyed inside may never report an exit.
    std::erase_if(affected, [](auto& entry) { return !Owner::find(entry.first); });
    affected.try_emplace(unit->number(), *unit, effect, strength);
    onApplyEffect.raise(*unit);
}

void StatusEffectController::onContactExit(const Contact& contact) {
    auto* unit = contact.other.object().getInParents<ShipController>();
    // Without an entry nothing was applied, so nothing is announced as removed.
    if (unit && affected.erase(unit->number())) onRemoveEffect.raise(*unit);
}
