/*
 * Keeps the list of units that an effect works on in step with the units in its reach. Each look
 * lets go of those who have left, then applies the effect to all newcomers or, if it repeats, to
 * one unit at a time. The order of that list is also the queue for repeats, and an older effect
 * reads the list of a newer one to know which units to leave to it.
 */
#include "ships/conditions/base_status_effect_controller.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "ships/ship_controller.h"

/// In seconds.
static constexpr double applyEffectInterval = 1;
/// Seconds between two looks at who is there: nobody goes far in that time.
static constexpr double lookInterval = 0.1;

static bool contains(const std::vector<Handle<ShipController>>& units, Handle<ShipController> unit) {
    return std::ranges::find(units, unit) != units.end();
}

bool BaseStatusEffectController::hasAppliedEffect(const ShipController& unit) const { return contains(affected, unit); }

static Collider& placeOf(const BaseStatusEffectController& effect) {
    return *Handle<Collider>(effect.object().getInParents<Collider>());
}

void BaseStatusEffectController::onStart() { placeOf(*this).isTrigger = true; }

void BaseStatusEffectController::onPhysicsStep(float) {
    if (!nextLook.every(lookInterval, clock())) return;
    Units inside = unitsInReach();
    // Walks a copy, because doRemoveEffect erases from the list. This comes before the due check,
    // so that nobody who has left stays affected until the next application.
    for (auto unit : Units(affected))
        if (!contains(inside, unit)) doRemoveEffect(unit);
    bool isDue = applyOnce || nextApplyEffect.isDue(clock());
    if (!isDue || inside.empty()) return;
    Units fresh = inside;
    std::erase_if(fresh, [&](auto unit) { return contains(affected, unit); });
    // A newcomer goes before those already served: A, B and C inside get their turns about a
    // second apart, then A again. Without a newcomer everyone inside is in the list, so front()
    // exists.
    if (!applyOnce) fresh = {fresh.empty() ? affected.front() : fresh.front()};
    for (auto unit : fresh)
        if (unit && running()) doApplyEffect(*unit);
}

/// Of several effects of a kind that reach a unit the newest counts, also when the unit lies across two that do not
/// touch.
static bool isLeftToNewer(const ShipController& unit, const auto& isNewer) {
    const auto* hull = unit.get<Collider>();
    if (!hull) return false;
    std::vector<Collider*> places;
    // The bounds are a rough net, and hasAppliedEffect decides: the older effect keeps a unit
    // until the newer one has really worked on it.
    unit.engine().physics.around(hull->bounds(), {.triggers = true}, places);
    return std::ranges::any_of(places, [&](const Collider* place) {
        return std::ranges::any_of(place->object().allInChildren<BaseStatusEffectController>(),
                                   [&](const auto* other) { return isNewer(*other) && other->hasAppliedEffect(unit); });
    });
}

BaseStatusEffectController::Units BaseStatusEffectController::unitsInReach() const {
    Units units;
    auto isNewer = [&](const BaseStatusEffectController& other) {
        return other.number() > number() && isOfSameKind(other);
    };
    // A unit with several colliders in the place is listed once.
    for (Collider* collider : engine().physics.overlap(placeOf(*this)))
        if (ShipController* unit = ShipController::of(*collider);
            unit && !unit->isDeadOrDestroyed() && !contains(units, unit) && !isLeftToNewer(*unit, isNewer))
            units.emplace_back(unit);
    return units;
}

void BaseStatusEffectController::doApplyEffect(ShipController& unit) {
    nextApplyEffect = {clock(), applyEffectInterval};
    std::erase(affected, Handle<ShipController>(unit));
    affected.emplace_back(unit);
    applyEffect(unit);
    onApplyEffect.raise(unit);
    if (!fxOnApply.empty()) engine().effects.play(fxOnApply, {.position = unit.transform().position()});
}

void BaseStatusEffectController::doRemoveEffect(Handle<ShipController> unit) {
    // The entry goes first, so listeners already find the unit unaffected; a second call does
    // nothing.
    if (std::erase_if(affected, [&](auto other) { return other.number() == unit.number(); }) == 0) return;
    removeEffect(unit.number());
    if (unit) onRemoveEffect.raise(*unit);
}

void BaseStatusEffectController::dispose() {
    while (!affected.empty()) doRemoveEffect(affected.back());
}
