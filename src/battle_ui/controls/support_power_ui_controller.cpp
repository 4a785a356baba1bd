/*
 * Keeps the support button up to date and opens and closes the picker behind it. The number shown
 * is not the real one: a timer lets it climb towards the player's points, while each frame pulls
 * it down at once when points are spent. Each frame also closes the picker when the button is out
 * of reach.
 */
#include "battle_ui/controls/support_power_ui_controller.h"

#include "battle/support_service.h"
#include "battle_ui/controls/support_power_picker_view_controller.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<SupportPowerUIController> registered;

void SupportModel::fields(Fields& f) {
    f("isShown", isShown);
    f("points", points);
    f("filled", filled);
    f("isReady", isReady);
    f("isNearlyFull", isNearlyFull);
    f("isPlacing", isPlacing);
}

SupportPowerUIController::SupportPowerUIController() : UIController("BattleSupport") {
    on("pickSupport", &SupportPowerUIController::onSupportPowerButtonPressed);
    on("cancelPlacement", &SupportPowerUIController::cancelPlacement);
}

/// New points are counted one by one, so that each is seen and heard.
void SupportPowerUIController::onStart() {
    constexpr double countSeconds = 1;
    // Starts at what the player has, so that these points are not counted up.
    model.points = int(PlayerCommand::current().supportPoints);
    every(*this, countSeconds, [this] { countPoint(); }, Timeline::Real);
}

void SupportPowerUIController::countPoint() {
    // One point at each tick: from 2 to 5 takes three. While the button is hidden the count goes
    // on without sound.
    if (model.points >= int(PlayerCommand::current().supportPoints)) return;
    ++model.points;
    if (isUsable() && model.isShown) playSound("Sound/ui_support_point");
}

void SupportPowerUIController::onFrame(float) {
    constexpr float nearlyFull = 0.15f;
    const SupportService* service = SupportService::instance();
    const ShipController* flagship = ShipInstanceManager::flagship();
    const float points = PlayerCommand::current().supportPoints, most = PlayerCommand::maxSupportPoints;
    model.isShown = service && !service->powers().empty() && flagship && !flagship->isDeadOrDestroyed();
    model.points = std::min(model.points, int(points));
    // The bar does not run ahead of the number: with 4.6 points and 2 shown it stands at 3, and
    // reaches 4.6 once 4 are shown.
    model.filled = std::min(points, float(model.points + 1));
    model.isReady = points > 1;
    model.isNearlyFull = most - points < nearlyFull;
    model.isPlacing = service && service->placing();
    auto* picker = SupportPowerPickerViewController::instance();
    // A pause counts as out of reach too, so it closes an open picker.
    const bool isInReach = isUsable() && model.isShown && !BattleView::current().paused.held();
    if (picker && picker->isOpen() && !isInReach) picker->dismissPicker();
}

void SupportPowerUIController::onSupportPowerButtonPressed() {
    if (!isUsable() || !model.isShown) return;
    // Has to come first: the picker closes itself in its next frame if anything still awaits the
    // player.
    PlayerCommand::current().cancelAwaited();
    if (auto* picker = SupportPowerPickerViewController::instance()) picker->showPicker();
}

void SupportPowerUIController::cancelPlacement() { PlayerCommand::current().cancelAwaited(); }
