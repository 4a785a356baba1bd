/*
 * Builds four run cards whenever the screen is enabled, marks the one the player selects, and
 * starts a run from the one he launches. Starting asks first if a playable session is already
 * saved, because begin writes the new session over it. Begin then stores the session and hands the
 * mode to the hangar scene through the scene parameters. The cards in the model are the state that
 * onEnable and select share; start and begin need nothing but the mode.
 */
#include "menus/outlaws/outlaws_new_game_ui_controller.h"

#include <algorithm>

#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"

static const RegisterComponent<OutlawsNewGameUIController> registered;

static constexpr const char* thumbnailKey = "outlaws_menu_thumbnail_";

void RunModeCard::fields(Fields& f) {
    f("mode", mode);
    f("title", title);
    f("difficulty", difficulty);
    f("rules", rules);
    f("picture", picture);
    f("progress", progress);
    f("isCompleted", isCompleted);
    f("isSelected", isSelected);
    f("light", light);
    f("key", key);
}

OutlawsNewGameUIController::OutlawsNewGameUIController() : UIController("OutlawsNewGame") {
    on("select", &OutlawsNewGameUIController::select);
    screen.on("close", [this] { object().setActive(false); });
    on("startRun", &OutlawsNewGameUIController::start);
}

void OutlawsNewGameUIController::onEnable() {
    UIController::onEnable();
    // A fresh model drops the selection from an earlier opening, so the cards are back at full
    // light and none is selected.
    model = {};
    // The tutorial has to stay first, because its progress is written to the front card below.
    for (OutlawsGameMode mode :
         {OutlawsGameMode::Tutorial, OutlawsGameMode::OneShot, OutlawsGameMode::Normal, OutlawsGameMode::Hard}) {
        const std::string key = OutlawsGameModeExtensions::keyOf(mode);
        model.cards.push_back({.mode = mode,
                               .title = "outlaws_menu_" + key + "_title",
                               .difficulty = "outlaws_menu_difficulty_" + key,
                               .rules = "outlaws_menu_rules_" + key,
                               .picture = DefaultsService::getDefaultString(std::string(thumbnailKey) + key)});
    }
    RunModeCard& tutorial = model.cards.front();
    tutorial.isCompleted = PrefsService::didCompleteOutlawsTutorial();
    tutorial.progress = tutorial.isCompleted ? "outlaws_menu_completed" : "outlaws_menu_available";
    const auto suitable = tutorial.isCompleted ? OutlawsGameMode::Normal : OutlawsGameMode::Tutorial;
    // Normal and Tutorial are both in the list above, so the search finds a card and its result
    // can be dereferenced. With the tutorial completed, "enter" goes to the Normal card.
    std::ranges::find(model.cards, suitable, &RunModeCard::mode)->key = "enter";
}

void OutlawsNewGameUIController::select(const RunModeCard& card) {
    constexpr float standingBack = 0.45f;
    for (RunModeCard& each : model.cards) {
        each.isSelected = each.mode == card.mode;
        each.light = each.isSelected ? 1 : standingBack;
        // The suggested key is taken off all cards, the selected one included, since it counts
        // only until the first choice.
        each.key.clear();
    }
}

void OutlawsNewGameUIController::start(const RunModeCard& card) {
    if (PrefsService::playableOutlawsSession().isEmpty()) return begin(card.mode);
    engine().interface->ask(*this,
                            {.title = "outlaws_menu_existing_game_title",
                             .text = "outlaws_menu_existing_game_description",
                             .answers = {"btn_cancel", "btn_confirm"},
                             .isGrave = true},
                            [this, mode = card.mode](int answer) {
                                // Answers are numbered by their place in the list, so 1 is
                                // "btn_confirm". The mode was copied because card is a reference
                                // that may be gone by then.
                                if (answer == 1) begin(mode);
                            });
}

/// The player goes on with the ship that he flies; the Last Lamp has ships of its own. The run is saved without a
/// sector, so until it sets out he has none to continue.
void OutlawsNewGameUIController::begin(OutlawsGameMode mode) {
    playSound("Sound/ui_run_start");
    if (mode == OutlawsGameMode::OneShot) {
        playSound("Sound/lamp_lit");
        PrefsService::initOneShotData();
    }
    const std::string ship = mode == OutlawsGameMode::OneShot ? "" : PrefsService::playerProfile().currentShip;
    PrefsService::updatePlayableOutlawsSession({.gameMode = mode, .currentShip = ship});
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    // The parameters are set before the load is requested, so the next scene finds them.
    scenes.params.set(SceneParameters::isNewRun, true);
    scenes.params.set(SceneParameters::runMode, mode);
    scenes.params.set(SceneParameters::canLaunch, true);
    scenes.params.set(SceneParameters::previousScene, Constants::Scene::OutlawsMenuScene);
    scenes.loadScene(Constants::Scene::HangarScene);
}
