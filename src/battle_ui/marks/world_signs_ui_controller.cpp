/*
 * Keeps the lists behind the signs and buttons of the world. Signs and crates are added when
 * BattleNews tells of them and stay until their object is gone, while pickups, hails and presses
 * are gathered from the scene in each frame. A pressed button comes back through open() or hail(),
 * which find the component on the button's object.
 */
#include "battle_ui/marks/world_signs_ui_controller.h"

#include "battle/field/pickup_bundle_controller.h"
#include "battle_ui/clock_texts.h"
#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/unit_looks.h"
#include "combat/battle_news.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_command.h"
#include "engine/scene/scene.h"
#include "ships/ship_controller.h"

static const RegisterComponent<WorldSignsUIController> registered;

WorldSignsUIController::WorldSignsUIController() : UIController("BattleWorldSigns") {
    on("openCrate", &WorldSignsUIController::open);
    on("hail", &WorldSignsUIController::hail);
}

void WorldSignsUIController::onStart() {
    BattleNews::current().onSign.subscribe(*this, &WorldSignsUIController::showSign);
    BattleNews::current().onCrateOffered.subscribe(*this, &WorldSignsUIController::offerCrate);
}

void WorldSignsUIController::showSign(Vector3 place, std::string text, float seconds) {
    // The anchor serves as the sign's clock: once it is destroyed, the handle is empty and
    // onFrame() drops the sign.
    SceneObject& anchor = scene().create("sign", {.position = place});
    anchor.destroyAfter(seconds);
    model.signs.push_back({anchor, std::move(text)});
}

void WorldSignsUIController::offerCrate(PickupBundleController& crate) {
    // The other fields hold their defaults until follow() sets them in the next onFrame().
    model.crates.push_back({.crate = crate.object()});
}

void WorldSignsUIController::open(const CrateButton& button) {
    // The crate can be gone before onFrame() has removed its button, so the handle is checked
    // first.
    if (button.crate) button.crate->require<PickupBundleController>().open();
}

void WorldSignsUIController::hail(const HailButton& button) {
    if (button.guest) button.guest->require<GuestSign>().onHailed.raise();
}

void WorldSignsUIController::followPickups() {
    model.pickups.clear();
    for (const PickupController* pickup : scene().all<PickupController>())
        if (!pickup->icon.empty() && !pickup->isOver()) model.pickups.push_back({pickup->object(), pickup->icon});
}

/// How high the button to hail a unit stands: above the unit's name; on somebody large, below the name on the hull.
static float hailHeight(const ShipController& unit) {
    constexpr float roomForName = 36, buttonHeight = 38, highest = 72;
    const float name = UnitLooks::signHeight(unit);
    // A name at 50 puts the button at 86. Above 72 it goes below the name, but no higher than 108:
    // a name at 80 gives 42, one at 200 gives 108.
    return name <= highest ? name + roomForName : std::min(name - buttonHeight, highest + roomForName);
}

/// Who has lost his ship has nothing to trade any more.
void WorldSignsUIController::followGuests() {
    model.hails.clear();
    if (PlayerCommand::current().isFlagshipLost()) return;
    // hailHeight() counts upwards and the field downwards, hence the minus.
    for (const GuestSign* guest : scene().all<GuestSign>())
        if (guest->canBeHailed())
            model.hails.push_back({.guest = guest->object(),
                                   .text = guest->hail,
                                   .height = -hailHeight(guest->require<ShipController>())});
}

void WorldSignsUIController::followButtons() {
    model.presses.clear();
    for (const OnTapOrLMBListener* button : scene().all<OnTapOrLMBListener>())
        if (button->running() && !button->words.empty()) model.presses.push_back({button->object(), button->words});
}

static void follow(CrateButton& button, const PickupBundleController& crate) {
    const std::optional<float> opened = crate.progress(), left = crate.autoLockRemainingTime();
    button.isOpening = opened.has_value();
    button.isLocked = !crate.isUnlocked();
    button.canBeOpened = !button.isOpening && !button.isLocked;
    button.timeLeft = left && !button.isLocked ? ClockTexts::formatHundredths(*left) : "";
    // Opening goes before the countdown. With 4 of 10 seconds left, the countdown shows 0.6. A
    // crate that is not opening shows 0 when it is locked or has no time running.
    button.progress = opened ? *opened : left && !button.isLocked ? 1 - *left / crate.autoLockTotalTime() : 0;
}

void WorldSignsUIController::onFrame(float) {
    // Entries without an object have to go first, because the loop over the crates uses each
    // handle unchecked.
    std::erase_if(model.signs, [](const WorldSign& sign) { return !sign.place; });
    std::erase_if(model.crates, [](const CrateButton& button) { return !button.crate; });
    for (CrateButton& button : model.crates) follow(button, button.crate->require<PickupBundleController>());
    followPickups();
    followGuests();
    followButtons();
}
