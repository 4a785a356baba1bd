/*
 * Runs a crate from its offer to the moment when its contents lie loose. While it is closed the
 * frame handler counts down its lock; opening starts a routine that rattles the lid, bursts the
 * crate, drops the items and removes it. The progress value also tells whether it was opened, as
 * it is empty until then. The contents can instead be given straight to a ship, with no opening at
 * all.
 */
#include "battle/field/pickup_bundle_controller.h"

#include "combat/battle_camera_service.h"
#include "combat/battle_news.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "foundation/cameras/virtual_camera_extensions.h"
#include "foundation/constants.h"

static const RegisterComponent<PickupBundleController> registered;

/// How far its lid rattles, in degrees.
static constexpr float rattleDegrees = 25;

void PickupBundleController::fields(Fields& f) {
    PickupController::fields(f);
    f("openDelay", openDelay);
    f("autoLockTotalTime", lockTime);
}

void PickupBundleController::setup(std::vector<LootDrop> contents) {
    drops = std::move(contents);
    for (const LootDrop& drop : drops) rarity = std::max(rarity, drop.rarity);
}

void PickupBundleController::onStart() {
    PickupController::onStart();
    // A time that setAutoLockTime has set before the start survives this, as that call writes both
    // numbers.
    lockTimeLeft = lockTime;
    BattleNews::current().onCrateOffered.raise(*this);
}

void PickupBundleController::open() {
    if (!opened && isUnlocked()) burst();
}

void PickupBundleController::setAutoLockTime(float seconds) { lockTime = lockTimeLeft = seconds; }

std::optional<float> PickupBundleController::autoLockRemainingTime() const {
    return lockTime > 0 ? std::optional(lockTimeLeft) : std::nullopt;
}

/// The crate's lamp is green while it can be opened.
void PickupBundleController::onFrame(float seconds) {
    // The countdown stands still once the crate is opening, so one opened with 0.3 seconds left
    // does not lock itself before it bursts.
    if (!opened) lockTimeLeft = std::max(lockTimeLeft - seconds, 0.f);
    require<ModelRenderer>().glow =
        Colour(isUnlocked() ? Constants::Color::Hex::AllyGreen : Constants::Color::Hex::HostileRed);
}

static void shakeView() {
    constexpr float frequency = 150, amount = 0.5f, duration = 0.5f;
    if (auto* cameras = BattleCameraService::instance(); cameras && cameras->gameplayVCam)
        VirtualCameraExtensions::setShake(*cameras->gameplayVCam, frequency, amount, duration, true);
}

Routine PickupBundleController::burst() {
    // Set before the first wait, so that a second call of `open` during the rattle finds a value
    // here and does nothing.
    opened = 0;
    std::string ending = rarity == ItemRarity::Elite ? "_elite" : rarity == ItemRarity::Rare ? "_rare" : "";
    engine().sound.play("Sound/crate_open" + ending, {.channel = SoundChannel::Interface});
    engine().effects.play("crate_opening", {.on = object(), .tint = light()});
    rattle.shake(*this, rattleDegrees, {.seconds = openDelay},
                 [this](Vector3 angles) { require<ModelRenderer>().turn("lid", fromAngles(angles)); });
    co_await over(*this, openDelay, [this](float part) { opened = part; });
    engine().effects.play("crate_burst", {.position = transform().position(), .tint = light()});
    engine().sound.play("Sound/" + explosionSound, {.volume = explosionVolume, .position = transform().position()});
    shakeView();
    for (PickupController* item : ShipLootDropController::dropAllItems(transform().position(), drops)) {
        // What was paid for stays so outside the crate: PickupController::takeHit then lets no
        // missile wear it down.
        item->isPaidFor = isPaidFor;
        onDropItem.raise(*item);
    }
    object().destroy();
}

void PickupBundleController::giveQuietly(ShipController& flagship) {
    // The items are dropped as real pickups, since each knows how to give itself, and are removed
    // without an effect in the same call.
    for (PickupController* item : ShipLootDropController::dropAllItems(transform().position(), drops)) {
        item->giveQuietly(flagship);
        item->onDestroyPickup(false);
    }
}
