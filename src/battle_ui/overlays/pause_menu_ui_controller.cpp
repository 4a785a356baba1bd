/*
 * A pause is one scope: while it exists time is frozen, the controls are off and the menu's
 * questions belong to it, and its reset lets the battle go on. The button and an unattended window
 * both come in through onPauseButtonPressed(), which asks canPause() first. The late frame catches
 * up with a pause that is still due, and keeps the button, the display and the settings screen in
 * step. Restarting and quitting go through confirm(), which forbids the button before it acts.
 */
#include "battle_ui/overlays/pause_menu_ui_controller.h"

#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle_ui/clock_texts.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "combat/battle_mission.h"
#include "combat/battle_tracking_service.h"
#include "combat/battle_view.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "engine/interface/values.h"

static const RegisterComponent<PauseMenuUIController> registered;

PauseMenuUIController::PauseMenuUIController() : UIController("PauseButton") {
    on("pause", &PauseMenuUIController::onPauseButtonPressed);
    menu.on("resume", [this] { onResumeButtonPressed(); });
    menu.on("restart", [this] { onRestartButtonPressed(); });
    menu.on("quit", [this] { onQuitButtonPressed(); });
}

bool PauseMenuUIController::canPause() const {
    return !forbidden.held() && !BattleStage::isDecided() && !BattleEndService::isFlagshipSunk();
}

void PauseMenuUIController::onStart() {
    // The subscription tells only of later departures, so one that came before the start is read
    // here.
    isPauseDue = engine().isUnattended;
    engine().leftUnattended.subscribe(*this, [this] {
        isPauseDue = !isGamePaused() && isUIVisible();  // the photo mode stops its own time
        pauseUnwatched();
    });
}

/// Where nothing can happen to him, the player finds all as he left it. If the battle begins before he is back, it
/// waits for him then.
void PauseMenuUIController::pauseUnwatched() {
    // If time already stands still, the pause stays due, and each late frame tries again.
    const bool goesOn = BattleStage::isFought() && TimeScaleService::timeScale() > 0 && !asleep();
    if (!isPauseDue || !goesOn || !canPause()) return;
    // One departure gives one pause. Left set, it would pause again after the player goes on while
    // the window still counts as unattended.
    isPauseDue = false;
    onPauseButtonPressed();
}

void PauseMenuUIController::onPauseButtonPressed() {
    // This stands before both branches, so a forbidden button cannot go on either. The menu's own
    // resume does not ask.
    if (!canPause()) return;
    playSound(isGamePaused() ? "Sound/ui_resume" : "Sound/ui_pause");
    if (isGamePaused()) return onResumeButtonPressed();
    // The scope has to exist first, as the holds below are made in its name and end with it.
    pause.emplace();
    TimeScaleService::freezeTime(*pause);
    BattleView::current().paused.hold(*pause);
    toggleControls(*pause, false);
    openMenu();
}

void PauseMenuUIController::onResumeButtonPressed() {
    pause.reset();
    menu.hide();
}

static std::vector<PauseMenuModel::Figure> figuresOf(const BattleSession& session) {
    using ui::formatted;
    return {{"clock", "results_title_time", ClockTexts::formatSecondsToDisplay(session.gameTime)},
            {"bounty", "stat_kills_ship", formatted(session.enemyShipKills, ",")},
            {"critical", "stat_dmg_hull", formatted(session.damageDealt, "0,")},
            {"hull", "results_title_damage", formatted(session.damageTaken, "0,")},
            {"ammunition", "stat_msl_fired", formatted(double(session.projectilesFired.size()), ",")},
            {"escape_pod", "stat_escape_pods_captured", formatted(session.escapePodsCaptured, ",")},
            {"combo", "results_title_combo", formatted(session.maxComboCount, ",")}};
}

void PauseMenuUIController::onLateFrame(float) {
    // Whoever is back in time cancels the pause. This must come before the attempt, or the battle
    // would stop in front of him.
    isPauseDue &= engine().isUnattended;
    pauseUnwatched();
    engine().display.awake.set(*this, !isGamePaused() && !BattleStage::isDecided());
    model.canPause = canPause();
    const bool wantsSettings = menu.isOpen() && menu.model.tab == PauseTab::Settings;
    // The settings are an object of their own that lives as long as their tab is open. The handle
    // has to be empty after the destruction for the next visit to create a new one.
    if (wantsSettings && !settings) settings = scene().instantiate("PauseSettings");
    if (!wantsSettings && settings) settings->destroy();
}

void PauseMenuUIController::openMenu() {
    menu.model.tab = PauseTab::Settings;
    if (auto* battle = BattleMission::instance()) menu.model.mission = battle->missionName();
    // The figures are taken once at opening, which is enough because the battle stands still
    // behind the menu.
    if (auto* tracking = BattleTrackingService::instance()) menu.model.figures = figuresOf(tracking->session);
    if (ui::Interface* interface = engine().interface.get()) menu.show(*interface);
}

static constexpr const char* undone = "msg_quit_mission_confirmation";

void PauseMenuUIController::onRestartButtonPressed() {
    confirm("title_restart_mission", undone, "btn_restart", [] { BattleStateService::instance()->restart(); });
}

void PauseMenuUIController::onQuitButtonPressed() {
    if (!BattleEndService::isWon())
        return confirm("title_quit_mission", undone, "btn_quit", [] { BattleStateService::instance()->quit(); });
    const ui::Question farewell = EscapeTimerUIController::instance()->farewell();
    confirm(farewell.title, farewell.text, "btn_finish", [this] {
        // Unlike restarting and quitting, the escape from a won battle goes on with the pause
        // already lifted.
        pause.reset();
        BattleEndService::escape();
    });
}

/// The battle stands still until its scene is gone, so that nothing can happen in it any more.
void PauseMenuUIController::confirm(const std::string& title, const std::string& text, const std::string& answer,
                                    std::function<void()> then) {
    if (!pause || !engine().interface) return;
    ui::Question question{.title = title, .text = text, .answers = {"btn_cancel", answer}};
    engine().interface->ask(*pause, question, [this, then](int chosen) {
        // Answers count from 0, so 0 is "btn_cancel" and 1 the answer passed in. Cancelling leaves
        // the pause and the menu as they are.
        if (chosen == 0) return;
        // From here on the pause button is dead, so it cannot set the battle going again while
        // `then` ends it.
        setCanPause(*this, false);
        menu.hide();
        then();
    });
}
