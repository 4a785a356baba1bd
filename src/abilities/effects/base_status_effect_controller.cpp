/*
 * Compares, on each physics step, the units inside the trigger collider with those in `affected`:
 * units that left lose the effect first, then those inside get it. `doApplyEffect` and
 * `doRemoveEffect` keep that list, and subclasses say what the effect is. Of two overlapping
 * places of a kind, the one with the lower number gives up a unit once the other has it.
 */
#include "abilities/effects/base_status_effect_controller.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "ships/ship_controller.h"

/// In seconds.
static constexpr double applyEffectInterval = 1;

static bool contains(const std::vector<Handle<ShipController>>& units, Handle<ShipController> unit) {
    return std::ranges::find(units, unit) != units.end();
}

bool BaseStatusEffectController::hasAppliedEffect(const ShipController& unit) const { return contains(affected, unit); }

void BaseStatusEffectController::onStart() { require<Collider>().isTrigger = true; }

void BaseStatusEffectController::onPhysicsStep(float) {
    auto inside = unitsInReach();
    // Goes through a copy, as `doRemoveEffect` erases from `affected`.
    for (auto unit : std::vector(affected))
        if (!contains(inside, unit)) doRemoveEffect(unit);
    for (auto unit : inside)
        if (unit && running()) doApplyEffect(*unit);
}

std::vector<Handle<ShipController>> BaseStatusEffectController::unitsInReach() const {
    std::vector<Handle<ShipController>> units;
    std::vector<BaseStatusEffectController*> newer;
    for (Collider* collider : engine().physics.overlap(require<Collider>(), {.triggers = true})) {
        auto* other = collider->get<BaseStatusEffectController>();
        if (other && other->number() > number() && isOfSameKind(*other)) newer.push_back(other);
        ShipController* unit = ShipController::of(*collider);
        if (unit && !unit->isDeadOrDestroyed() && !contains(units, unit)) units.emplace_back(unit);
    }
    // A unit is given up only when the newer place has already applied its effect, so it isn't
    // without one in between.
    for (BaseStatusEffectController* other : newer)
        std::erase_if(units, [&](auto unit) { return other->hasAppliedEffect(*unit); });
    return units;
}

void BaseStatusEffectController::doApplyEffect(ShipController& unit) {
    bool isNew = !hasAppliedEffect(unit);
    // The time is shared by all units: one served at 10 s makes the rest wait until 11.
    if (applyOnce ? !isNew : clock().gameSeconds < nextApplyEffect - Clock::rounding) return;
    nextApplyEffect = clock().gameSeconds + applyEffectInterval;
    if (isNew) affected.emplace_back(unit);
    applyEffect(unit);
    onApplyEffect.raise(unit);
    if (!fxOnApply.empty()) engine().effects.play(fxOnApply, {.position = unit.transform().position()});
}

void BaseStatusEffectController::doRemoveEffect(Handle<ShipController> unit) {
    if (std::erase_if(affected, [&](auto other) { return other.number() == unit.number(); }) == 0) return;
    // The unit is already off the list, so a nested call for it returns above.
    removeEffect(unit.number());
    if (unit) onRemoveEffect.raise(*unit);
}

void BaseStatusEffectController::dispose() {
    while (!affected.empty()) doRemoveEffect(affected.back());
}
