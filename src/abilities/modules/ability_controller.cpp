/*
 * Runs a ship's module: `use` checks, then `activate` pays, starts the cooldown and calls `begin`,
 * which replaces the running routine with a new `run`. That routine holds the buffs, glow and
 * sound of a use in its locals and waits for both the duration and `perform`. Modules in auto use
 * go the same way, started by `onFrame`. `Afterburner` and `Helm` are guards that such a routine
 * can keep as locals.
 */
#include "abilities/modules/ability_controller.h"

#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/effects/lasting_effect.h"
#include "engine/math/random.h"
#include "foundation/cameras/virtual_camera_extensions.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"

static const RegisterComponent<AbilityController> registered;

void AbilityController::fields(Fields& f) {
    f("passive", passive);
    f("whileActive", whileActive);
    f("minAutoUseDelay", minAutoUseDelay);
    f("maxAutoUseDelay", maxAutoUseDelay);
    f("startEffect", startEffect);
    f("activeEffect", activeEffect);
    f("activeSound", activeSound);
}

// The module must sit under a ship's object, as the result is dereferenced as it is.
ShipController& AbilityController::ship() const { return *object().getInParents<ShipController>(Which::All); }

void AbilityController::onEnable() { passiveBuffs = passive.on(ship().buffController()); }

void AbilityController::onStart() {
    // The first use waits for the cooldown too: with delays of 1 to 6 and a cooldown of 10, it
    // falls due after 11 to 16 seconds.
    nextUse = {clock(), Random::real(minAutoUseDelay, maxAutoUseDelay) + cooldownDuration()};
}

void AbilityController::onDisable() { passiveBuffs.clear(); }

void AbilityController::onFrame(float) {
    // While the ship may not act or lacks power the time stays due, so a use is tried in the first
    // frame that allows it.
    if (!isAutoUse || ability.type == AbilityModuleType::Passive || !nextUse.isDue(clock()) || !ship().npcEnabled() ||
        !hasEnoughAp())
        return;
    nextUse = {clock(), Random::real(minAutoUseDelay, maxAutoUseDelay + cooldownDuration())};
    use();
}

float AbilityController::apCost() const { return ability.apCost * ship().buff(BuffType::AbilityApCost); }

bool AbilityController::hasEnoughAp() const {
    const ShipAuxPowerController* power = ship().apController();
    return apCost() <= 0 || (power && power->currentAp() >= apCost());
}

bool AbilityController::isDisabled() const {
    return ship().abilitiesOff.held() || (ability.type == AbilityModuleType::Active && ship().powerOff.held());
}

bool AbilityController::canUse() const {
    return running() && ability.type != AbilityModuleType::Passive && !isDisabled() && !ship().isDeadOrDestroyed() &&
           hasEnoughAp() && remainingCooldownTime() <= 0;
}

float AbilityController::cooldownDuration() const {
    return ability.cdDuration * ship().buff(BuffType::AbilityCooldown);
}

float AbilityController::remainingCooldownTime() const { return float(cooldown.left(clock())); }

float AbilityController::remainingCooldown() const {
    // Measured against the length at the start, so a buff that changes mid-cooldown doesn't make
    // it jump: 5 of 20 seconds left is 0.25.
    return remainingCooldownTime() > 0 ? remainingCooldownTime() / cooldownLength : 0;
}

void AbilityController::resetCooldown() { cooldown = {}; }

void AbilityController::startCooldown() {
    // A running cooldown is neither extended nor announced again.
    if (remainingCooldownTime() > 0) return;
    cooldownLength = cooldownDuration();
    cooldown = {clock(), cooldownLength};
    onCooldownStarted.raise();
}

void AbilityController::spendAp() {
    if (ShipAuxPowerController* power = ship().apController()) power->spendAp(apCost());
}

bool AbilityController::use() {
    if (!canUse()) return false;
    activate();
    return true;
}

void AbilityController::activate() {
    // Price and cooldown are read from the ship's buffs, so both are settled before `run` puts on
    // changes that could alter them.
    spendAp();
    startCooldown();
    begin();
}

void AbilityController::begin() {
    // Stopped first, or `run` would be called while the old use still holds its buffs, glow and
    // sound.
    activation.stop();
    activation = run();
}

Routine AbilityController::run() {
    activeUntil = {clock(), duration()};
    // Not read again, but the buffs last only as long as this vector.
    const std::vector<StatBuff> changes = changesWhileActive().on(ship().buffController());
    if (!startEffect.empty()) engine().effects.play(startEffect, around(ship()));
    // Kept in a member so that `setGlow` can reach it; `shown` ties it to the routine.
    glow = activeEffect.empty() ? 0 : engine().effects.play(activeEffect, around(ship()));
    const LastingEffect shown(glow);
    playSound(activeSound.empty() ? "Sound/" + ability.prefabName : activeSound);
    Scope humming;
    if (glow)
        engine().sound.play("Sound/ability_active_loop", {.volume = 0.5f * loudness(),
                                                          .loop = true,
                                                          .on = ship().object(),
                                                          .owner = humming,
                                                          .fadeIn = 0.3f,
                                                          .fadeOut = 0.3f});
    // Waits for both: with a duration of 3 and a `perform` of 4 seconds, the use lasts 4.
    co_await allOf(seconds(duration()), perform());
}

void AbilityController::setGlow(float power) {
    fx::Setting setting = around(ship());
    setting.power = power;
    engine().effects.change(glow, setting);
}

float AbilityController::speedBonus(float least) const {
    constexpr float bySpeed = 0.01f;
    // With a least of 0.2, a ship of top speed 30 gets 0.2 + 0.3 = 0.5.
    return least + bySpeed * ship().ship.getMaxForwardSpeed();
}

void AbilityController::shakeView(float amplitude, float frequency, float seconds) const {
    auto* camera = BattleCameraService::instance();
    const PlayerUnit* selected = PlayerCommand::current().selectedUnit();
    if (camera && ship().isPlayerPrimaryUnit && selected && selected->isFlagship())
        VirtualCameraExtensions::shakeFrom(*camera->gameplayVCam, amplitude, frequency, seconds, true);
}

float AbilityController::loudness() const {
    constexpr float othersVolume = 0.5f;
    return ship().isPlayerOwned() ? 1 : othersVolume;
}

void AbilityController::playSound(const std::string& name, float volume) const {
    engine().sound.play(name, {.volume = volume * loudness(), .on = ship().object()});
}

fx::Setting around(const ShipController& unit) {
    return {.on = unit.object(), .extent = unit.extent(), .tint = SideColours::light(unit)};
}

Afterburner::Afterburner(ShipController& ship) : ship(ship) {
    if (auto* engines = ship.thrusterController()) engines->playAccelerationEffects();
}

Afterburner::~Afterburner() {
    constexpr float brakingSeconds = 0.5f;
    // The ship may be gone before the use ends, hence the check of the handle.
    if (auto* engines = ship ? ship->thrusterController() : nullptr) engines->playDecelerationEffects(brakingSeconds);
}

Helm::Helm(ShipController& ship) : ship(ship) {
    // Drops the pilot's current move, which could otherwise go on beside the module's steering.
    if (auto* pilot = ship.movementController()) pilot->cancelMove(false);
    ship.steeringOff.hold(*this);
}

// Runs before the base `Scope` ends, so the move is cancelled while steering is still held.
Helm::~Helm() {
    if (auto* pilot = ship ? ship->movementController() : nullptr) pilot->cancelMove(false);
}
