/*
 * Leads from the choice of an episode or a skirmish to the launch of a battle. open() leaves the
 * mode as a scene parameter and loads the scene, where onStart() reads it to choose what to show
 * first. In the story, a pressed card replaces the episodes with a mission panel; a skirmish opens
 * its panel at once. The start button of either panel runs launch(), which waits a moment and then
 * passes the mission to BattleLaunch.
 */
#include "menus/level_select/level_select_controller.h"

#include "battle/battle_launch.h"
#include "foundation/cameras/skybox.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/level_select/mission_select_ui_controller.h"
#include "menus/level_select/skirmish_creator_ui_controller.h"

static const RegisterComponent<LevelSelectController> registered;

static constexpr const char* modeParameter = "levelSelect_mode";
static constexpr const char* defaultSkyboxResPath = "Skyboxes/Space_Nebula_DeepBlack";

void EpisodeCard::fields(Fields& f) {
    f("id", id);
    f("title", title);
    f("picture", picture);
    f("progress", progress);
    f("isAvailable", isAvailable);
    f("isCompleted", isCompleted);
    f("key", key);
}

void LevelSelectModel::fields(Fields& f) {
    f("header", header);
    f("episodes", episodes);
    f("showsEpisodes", showsEpisodes);
    f("isOpening", isOpening);
}

void LevelSelectController::open(LevelSelectMode mode) {
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    scenes.params.set(modeParameter, mode);
    scenes.loadScene(Constants::Scene::LevelSelectScene);
}

bool LevelSelectController::hasStory() {
    // One mission that can be played is enough, in any episode that is not hidden.
    return std::ranges::any_of(PrefsService::nonHiddenPlayableEpisodes(), [](const Episode& episode) {
        return std::ranges::any_of(episode.missions(), MissionSelectUIController::canBePlayed);
    });
}

LevelSelectController::LevelSelectController() : UIController("LevelSelect") {
    screen.on("openEpisode", [this](const EpisodeCard& card) { press(card); });
    on("back", &LevelSelectController::back);
}

void LevelSelectController::onStart() {
    BattleLaunch::takeBack();
    mode = SceneLoadingService::instance()->params.get(modeParameter, LevelSelectMode::Unknown, true);
    // When no mode was left for the scene, it goes straight on to the menu, except in debug mode,
    // where it shows the episodes.
    if (mode == LevelSelectMode::Skirmish) openSkirmishCreator();
    else if (mode == LevelSelectMode::Story || Constants::isEditorOrDebug) openEpisodePicker();
    else back();
}

static EpisodeCard cardOf(const Episode& episode) {
    // An episode without missions has 0 of 0, which would pass for completed, hence the tests of
    // total below. With 3 of 8 the card says "3/8".
    const int total = episode.missionTotalCount(), completed = episode.missionCompletedCount();
    return {.id = episode.id,
            .title = episode.names.current(),
            .picture = episode.imagePath,
            .progress = total ? std::to_string(completed) + "/" + std::to_string(total) : "–",
            .isAvailable = episode.isAvailable && total > 0,
            .isCompleted = completed == total && total > 0};
}

void LevelSelectController::openEpisodePicker() {
    if (panel) panel->destroy();
    setSky(*this, defaultSkyboxResPath);
    // The fresh model also sets isOpening back to false, so the cards take a press again after the
    // player has come back.
    model = {.header = "level_select_story_mode", .showsEpisodes = true};
    for (const Episode& episode : PrefsService::nonHiddenPlayableEpisodes()) model.episodes.push_back(cardOf(episode));
    auto goesOn = [](const EpisodeCard& card) { return card.isAvailable && !card.isCompleted; };
    // Searched only once the list is full, because the result points into it. The first open and
    // unfinished episode gets the enter key; when there is none, no card has it.
    const auto next = std::ranges::find_if(model.episodes, goesOn);
    if (next != model.episodes.end()) next->key = "enter";
}

/// The card springs up, and then the episode opens.
Routine LevelSelectController::press(EpisodeCard card) {
    constexpr double bump = 0.3;
    if (std::exchange(model.isOpening, true)) co_return;  // two fingers at once
    // The card is a copy, so it lasts through this wait, and its episode is looked up by id
    // afterwards.
    co_await seconds(bump);
    for (const Episode& episode : PrefsService::nonHiddenPlayableEpisodes())
        if (episode.id == card.id) openMissionPicker(episode);
}

template <class Panel> Panel& LevelSelectController::replacePanel() {
    if (panel) panel->destroy();
    auto& shown = object().add<Panel>();
    panel = shown;
    shown.onStartBtnPressed.subscribe(*this, [this](const Mission& mission) {
        // Another press during the wait in launch() stops the first launch, so that two do not run
        // side by side.
        launching.stop();
        launching = launch(mission);
    });
    return shown;
}

void LevelSelectController::openMissionPicker(const Episode& episode) {
    model = {.header = episode.names.current()};
    setSky(*this, episode.skybox);
    replacePanel<MissionSelectUIController>().setup(episode);
}

void LevelSelectController::openSkirmishCreator() {
    model = {.header = "level_select_skirmish"};
    replacePanel<SkirmishCreatorUIController>();
}

void LevelSelectController::back() {
    // Going back while launch() still waits calls the battle off.
    launching.stop();
    // From the missions of an episode the way leads to the episodes; from there, or from a
    // skirmish, it leads to the menu.
    if (mode != LevelSelectMode::Skirmish && panel) return openEpisodePicker();
    SceneLoadingService::instance()->loadScene(Constants::Scene::MenuScene);
}

Routine LevelSelectController::launch(Mission mission) {
    // The wait is as long as the start sound, so the scene does not change before that time is
    // over. The mission is a copy, because the panel it came from may be gone by then.
    co_await seconds(engine().sound.length("Sound/ui_start"));
    // The battle is told that it comes from this scene. When the scene starts again, onStart()
    // finds the mode here and opens the same kind of screen.
    SceneLoadingService::instance()->params.set(modeParameter, mode);
    BattleLaunch{.mission = mission,
                 .from = Constants::Scene::LevelSelectScene,
                 .isInstantAction = mode == LevelSelectMode::Skirmish,
                 .stopsInHangar = !mission.skipHangar}
        .start();
}
