/*
 * Charges a gun and fires it for the rest of the use. `onStart` checks the template and mounts the
 * gun; `onFrame` shows the aiming ring and the gun's state; `perform` charges, flickers a warning,
 * then shoots whenever the gun is loaded until `activeUntil`, which counts the charging too. In
 * auto use the ship is turned towards the target meanwhile.
 */
#include "abilities/modules/aimed_turret_fire_ability_controller.h"

#include "combat/battle_news.h"
#include "engine/base/log.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/effects/lasting_effect.h"
#include "engine/interface/values.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<AimedTurretFireAbilityController> registered;

void AimedTurretFireAbilityController::fields(Fields& f) {
    InteractiveAbilityController::fields(f);
    f("gun", gun);
    f("turret", turret);
    f("prefireDelay", prefireDelay);
    f("whileFiring", whileFiring);
    f("prefireEffect", prefireEffect);
    f("prefireSound", prefireSound);
    f("cooldownEffect", cooldownEffect);
    f("readyEffect", readyEffect);
}

void AimedTurretFireAbilityController::onStart() {
    InteractiveAbilityController::onStart();
    // A charge as long as the use would leave no time to fire.
    if (prefireDelay >= ability.duration)
        throw std::runtime_error("prefireDelay (" + ui::formatted(prefireDelay, "") +
                                 ") cannot be equal to or greater than ability duration (" +
                                 ui::formatted(ability.duration, "") + ")!");
    // The template gives the position as a part of the ship's size: 0.5 with an extent of 40
    // becomes 20. This must run only once, or the position is scaled again.
    gun->transform().setLocalPosition(gun->transform().localPose().position * ship().extent());
    gun->setup(turret);
    gun->mountOn(ship());
    gun->onFiredAtShip.subscribe(*this, [](ShipController& unit) {
        if (unit.isPlayerPrimaryUnit) BattleNews::current().onPlayerStruck.raise({});
    });
}

void AimedTurretFireAbilityController::onFrame(float seconds) {
    constexpr float almostReady = 0.3f;
    InteractiveAbilityController::onFrame(seconds);
    if (auto* zone = isAiming() && aimArea ? aimArea->get<RingRenderer>() : nullptr) {
        zone->radius = gun->range();
        zone->hole = minRange;
    }
    // The share left falls from 1 to 0, so with a cooldown of 20 seconds the ready effect already
    // shows for the last 6.
    showState(isActive() ? "" : remainingCooldown() > almostReady ? cooldownEffect : readyEffect);
}

void AimedTurretFireAbilityController::showState(const std::string& effect) {
    // Called each frame, so an unchanged state must return here, or the effect would start over
    // every time.
    if (std::exchange(shownState, effect) == effect) return;
    engine().effects.stop(stateEffect);
    stateEffect = effect.empty() ? 0 : engine().effects.play(effect, {.on = gun->object()});
}

void AimedTurretFireAbilityController::onDisable() {
    InteractiveAbilityController::onDisable();
    showState("");
}

/// The muzzle flash of the last shot should be over when the module rests.
void AimedTurretFireAbilityController::checkTurretFxDurations() const {
    const float longest = gun->require<TurretEffects>().muzzleSeconds();
    // A use of 5 seconds with a charge of 2 leaves 3, so a flash of 3 or more is logged.
    if (longest >= ability.duration - prefireDelay)
        logWarning(ability.prefabName +
                   " WARNING - please allow enough time between prefire and duration for proper turret fx "
                   "dispose (>" +
                   ui::formatted(longest, "") + ")s");
}

Routine AimedTurretFireAbilityController::perform() {
    checkTurretFxDurations();
    if (isAutoUse) co_await allOf(fireUntilEnd(), faceTarget());
    else co_await fireUntilEnd();
}

Routine AimedTurretFireAbilityController::fireUntilEnd() {
    if (prefireDelay > 0) {
        constexpr float warningPart = 0.25f;
        constexpr double flickerSeconds = 0.1;
        const int number = prefireEffect.empty() ? 0 : engine().effects.play(prefireEffect, {.on = gun->object()});
        const LastingEffect charging(number);
        if (!prefireSound.empty()) playSound(prefireSound);
        const GameTimer shot(clock(), prefireDelay);
        // Of a charge of 2 seconds, 1.5 are steady and the last 0.5 flicker.
        co_await seconds(prefireDelay * (1 - warningPart));
        // The warning flickers right before the shot.
        for (bool bright = false; !shot.isDue(clock()); bright = !bright) {
            engine().effects.change(number, {.on = gun->object(), .power = bright ? 1.f : 0.f});
            // The shorter wait keeps the last flicker from delaying the shot.
            co_await seconds(std::min(flickerSeconds, shot.left(clock())));
        }
    }
    // Put on only after the charge, and held until the routine ends.
    const std::vector<StatBuff> changes = whileFiring.on(ship().buffController());
    // The gun was loaded while the module charged.
    bool isLoaded = true;
    // The gun may still fire in the last moment of the module.
    for (bool isOver = false; !isOver; co_await nextFrame()) {
        isOver = activeUntil.isDue(clock());
        // While abilities are off the first shot stays loaded, and goes off if they return in
        // time.
        if (ship().abilitiesOff.held() || !(isLoaded || gun->isLoaded())) continue;
        isLoaded = false;
        gun->fireImmediate(true);
        onFired.raise(*gun);
    }
}

Routine AimedTurretFireAbilityController::faceTarget() {
    ShipMovementController* pilot = ship().movementController();
    // Leaves before the helm is taken, so the pilot keeps control when there is nothing to turn
    // to.
    if (!target || !pilot) co_return;
    const Helm helm(ship());
    // The target may vanish between steps; then the loop ends and `helm` gives the ship back.
    for (; !activeUntil.isDue(clock()) && target; co_await physicsStep())
        if (!ship().abilitiesOff.held()) pilot->turnTowards(target->transform().position(), float(Clock::frameSeconds));
}
