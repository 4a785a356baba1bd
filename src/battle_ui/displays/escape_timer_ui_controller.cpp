/*
 * Runs the wait before the player may leave and the question that follows. onCreate() takes the
 * length from the mission, onFrame() counts it down while the battle is fought and fills the
 * model, and performEscape() answers the button. That runs a mission's own action if there is one,
 * otherwise it asks, and a yes goes to BattleEndService. A lost or decided battle closes the
 * question and hides the button.
 */
#include "battle_ui/displays/escape_timer_ui_controller.h"

#include "battle/battle_end_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/mission_config_service.h"
#include "battle_ui/clock_texts.h"
#include "combat/battle_news.h"
#include "combat/battle_stage.h"
#include "combat/battle_tracking_service.h"
#include "combat/player_command.h"
#include "combat/time_scale_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<EscapeTimerUIController> registered;

static constexpr float lateEscapeSeconds = 5;

EscapeTimerUIController::EscapeTimerUIController() : UIController("BattleEscape") {
    on("escape", &EscapeTimerUIController::performEscape);
}

void EscapeTimerUIController::onCreate() {
    // Subscribed before the early returns, so that a mission which allows no escape at first can
    // still open the way later.
    BattleNews::current().onEscapeEnabled.subscribe(*this, &EscapeTimerUIController::enableEscape);
    if (!canEscape()) return;
    float seconds = MissionConfigService::instance()->missionConfig.escapeTimerSeconds;
    // A negative time leaves the button hidden until something else shows it.
    if (seconds < 0) return;
    setDurationSeconds(seconds);
    setUIVisible(true);
}

void EscapeTimerUIController::enableEscape() {
    // This only ever shortens the wait: 40 seconds become 5, while 3 stay 3. The duration is kept,
    // so with 5 of 40 seconds left the charge jumps to 0.875.
    remaining = std::min(remaining, lateEscapeSeconds);
    setUIVisible(true);
}

void EscapeTimerUIController::setDurationSeconds(float seconds) {
    // Clearing isReady as well lets the sound play again at the end of the new wait.
    duration = remaining = seconds;
    model.isReady = false;
}

void EscapeTimerUIController::setInHarbour(bool isInHarbour) {
    model.isInHarbour = isInHarbour;
    if (isInHarbour) remaining = 0;
}

bool EscapeTimerUIController::canEscape() const {
    auto* mission = MissionConfigService::instance();
    return mission && mission->missionConfig.canEscape;
}

void EscapeTimerUIController::overrideEscapeButton(const Owner& owner, std::function<void()> action) {
    overrider = owner;
    overriddenAction = std::move(action);
}

void EscapeTimerUIController::performEscape() {
    if (BattleStage::isOver()) return;
    // Both are tested: once the owner is gone its handle is empty, and the button asks again as
    // usual.
    if (overrider && overriddenAction) return overriddenAction();
    if (!engine().interface) return BattleEndService::escape();
    // The frozen time and the question share this scope, and dismissPopup() ends both by
    // destroying it. A second press replaces the scope and with it the older question.
    question = std::make_unique<Scope>();
    TimeScaleService::freezeTime(*question);  // nobody shall be sunk while he reads it
    engine().interface->ask(*question, farewell(), [this](int answer) {
        dismissPopup();
        if (answer == 1) BattleEndService::escape();
    });
}

/// Whether the player gains something by it, if not at once: a blackout passes.
static bool isForHim(const PickupController* pickup) {
    const ShipController* flagship = ShipInstanceManager::flagship();
    return flagship && pickup->isOfUseTo(*flagship);
}

ui::Question EscapeTimerUIController::farewell() const {
    const bool isWon = BattleEndService::isWon();
    const std::string what = model.isInHarbour ? "_leave_harbour" : isWon ? "_finish_battle" : "_escape_confirmation";
    const bool liesThere = std::ranges::any_of(
        scene().all<PickupController>(), [](const PickupController* one) { return isForHim(one) && !one->isPaidFor; });
    // Loot is only mentioned after a victory outside a harbour, and only if it is of use to the
    // flagship and not yet paid for. The keys are then "title_finish_battle" and
    // "msg_finish_battle_and_loot".
    const bool leavesLoot = isWon && !model.isInHarbour && liesThere;
    return {.title = "title" + what, .text = "msg" + what + (leavesLoot ? "_and_loot" : "")};
}

const char* EscapeTimerUIController::usualAdvice() {
    // The order matters: enemies still active come before pickups, and "nothing left" is said only
    // when there is neither and no guest is expected.
    if (ShipInstanceManager::instance()->hasActiveEnemyShips()) return "msg_escape_as_victory_under_fire";
    if (std::ranges::any_of(scene().all<PickupController>(), isForHim)) return "msg_escape_as_victory";
    return guestExpected.held() ? "" : "msg_escape_as_victory_empty";
}

void EscapeTimerUIController::onFrame(float seconds) {
    const ShipController* flagship = ShipInstanceManager::flagship();
    const bool isLost = flagship && flagship->isDeadOrDestroyed(), isTooLate = isLost || BattleStage::isDecided();
    if (isTooLate) dismissPopup();
    // This runs each frame, so showing the button from outside does not last here. Once hidden, it
    // stays so until setUIVisible(true) is called again.
    if (!canEscape() || isTooLate) return setUIVisible(false);
    model.isWon = BattleEndService::escapeAsVictory();
    if (model.isWon) {
        model.wonTitle = victoryTitleText;
        model.wonAdvice = victoryAdviceText.empty() ? usualAdvice() : victoryAdviceText;
    }
    model.isBarred = barred.held();
    model.isMoveMode = PlayerCommand::current().isInMovementMode();
    if (BattleStage::isFought()) remaining = std::max(0.f, remaining - seconds);
    // With 6 of 20 seconds left this is 1 - 0.3 = 0.7. A duration of 0 is never divided by, since
    // nothing remains then.
    model.charge = remaining > 0 ? 1 - remaining / duration : 1;
    if (remaining > 0) {
        model.time = ClockTexts::formatSecondsLeft(remaining);
        if (auto* tracking = BattleTrackingService::instance()) {
            tracking->session.escapeTimerRemainingDuration = remaining;
            tracking->session.escapeTimerTotalDuration = duration;
        }
    } else if (!std::exchange(model.isReady, true) && model.isShown) {
        // Heard once for each wait. isReady is set even while the button is hidden, so a wait that
        // ends unseen stays silent when the button appears later.
        playSound("Sound/ui_escape_ready");
    }
}
