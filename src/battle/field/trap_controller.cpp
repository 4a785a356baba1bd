/*
 * Takes a trap from waiting through warning and effect to its rest. onFrame keeps the idle look up
 * to date and, while the trap waits, searches its surroundings every few frames. A missile sets
 * the effect off at once; a unit starts countDown, a routine that warns, waits, calls the derived
 * class's onApplyTrapEffect and then either rests or is spent. `triggered` and `isSpent` end the
 * waiting, and with it the search.
 */
#include "battle/field/trap_controller.h"

#include <algorithm>

#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"

static constexpr int framesBetweenLooks = 6;
/// Between two beeps, as a part of the warning.
static constexpr float beepInterval = 0.4f;

void TrapController::fields(Fields& f) {
    ObstacleController::fields(f);
    f("isArmed", isArmed);
    f("detectionRadius", detectionRadius);
    f("triggerDelay", triggerDelay);
    f("resetDelay", resetDelay);
    f("triggerOnce", triggerOnce);
    f("enemyCanTrigger", enemyCanTrigger);
    f("idleEffect", idleEffect);
    f("idleEffectReach", idleEffectReach);
    f("armingEffect", armingEffect);
    f("armingSound", armingSound);
    f("armingSoundVolume", armingSoundVolume);
    f("armingSoundCount", armingSoundCount);
}

void TrapController::onFrame(float seconds) {
    ObstacleController::onFrame(seconds);
    showIdle();
    // Kept up to date during the warning, so that the effect still has a place if the target
    // vanishes.
    if (target) lastSeen = target->transform().position();
    if (isWaiting.value_or(false) && clock().everyGameFrames(framesBetweenLooks, ordinal())) look();
}

void TrapController::showIdle() {
    bool shows = isArmed && !triggered && !isSpent && !isAlreadyDestroyed();
    // Before the first call `isWaiting` has no value, which equals neither true nor false, so the
    // first frame always sets up rings and effect.
    if (std::exchange(isWaiting, shows) == shows) return;
    // Rings are measured in the trap's own scale: a radius of 30 at scale 2 gives 15.
    const float reach = detectionRadius / transform().scale().x;
    for (auto* ring : object().allInChildren<RingRenderer>(Which::All)) {
        ring->radius = reach;
        ring->setEnabled(shows);
        if (faction() == Faction::Friendly) ring->colour = SideColours::sign(Faction::Friendly, false);
    }
    float scale = idleEffectReach > 0 ? reach / idleEffectReach : 1;
    if (isAlreadyDestroyed()) engine().effects.remove(idle);  // a trap that is gone has burnt already
    else engine().effects.stop(idle);
    if (shows && !idleEffect.empty()) idle = engine().effects.play(idleEffect, {.on = object(), .scale = scale});
}

bool TrapController::canTrigger(const ShipController& unit) const {
    const Faction side = unit.faction();
    // For an enemy `enemyCanTrigger` alone decides; a friendly unit is spared only by a friendly
    // trap.
    const bool isSpared =
        side == Faction::Enemy ? !enemyCanTrigger : side == Faction::Friendly && faction() == Faction::Friendly;
    return !isSpared && !unit.isDeadOrDestroyed() && (!unit.isNeutralNPC() || unit.unitType == UnitType::Ship);
}

void TrapController::look() {
    const Vector3 here = transform().position();
    const InArea near(here, detectionRadius);
    // What counts is where the missile is going: one that passes overhead to a target beyond the
    // radius does nothing.
    auto isMeant = [&](auto* missile) { return distance(missile->targetPoint(), here) <= detectionRadius; };
    if (canBeTriggeredByMissiles() && std::ranges::any_of(near.missiles, isMeant)) {
        // This way skips countDown, so there is no warning and no reset; the trap stays quiet
        // until something arms it again.
        isArmed = false;
        return onApplyTrapEffect(nullptr, here);
    }
    for (const auto* units : {&near.units, &near.wrecks})
        for (ShipController* unit : *units)
            if (canTrigger(*unit)) {
                target = unit;
                countDown();
                return;
            }
}

Routine TrapController::countDown() {
    triggered = true;
    lastSeen = target->transform().position();
    Routine ring = warn(triggerDelay, warningRadius()), sound = beep();
    int light = armingEffect.empty() ? 0 : engine().effects.play(armingEffect, {.on = object()});
    // Breaking the trap cuts the warning short, and the check below then withholds the effect.
    co_await firstOf(seconds(triggerDelay), onBreaking);
    for (Routine* warning : {&ring, &sound}) warning->stop();
    engine().effects.stop(light);
    isSpent = triggerOnce;
    bool isThere = target && !target->isDeadOrDestroyed();
    if (!isAlreadyDestroyed()) onApplyTrapEffect(isThere ? target.get() : nullptr, lastSeen);
    if (isSpent) co_return;
    co_await seconds(resetDelay);
    triggered = false;
}

Routine TrapController::beep() {
    for (int i = 0; i < armingSoundCount && !armingSound.empty(); ++i) {
        engine().sound.play("Sound/" + armingSound, {.volume = armingSoundVolume, .position = transform().position()});
        // With a delay of 2 seconds the beeps come at 0, 0.8 and 1.6; a fourth would be due at
        // 2.4, after countDown has stopped this routine.
        co_await seconds(triggerDelay * beepInterval);
    }
}
