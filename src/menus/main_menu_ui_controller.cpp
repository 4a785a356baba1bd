/*
 * Runs the main menu: it finds out which ways are open, plays the logo once in each run, and
 * carries out what the buttons ask for. The constructor ties the names of the interface's actions
 * to code. onCreate fills the model and decides whether the logo is due; onStart then begins open,
 * which sees the logo through and afterwards asks for a newer version. Messages are held back from
 * onCreate until open lets them in. Panels such as settings are added to this scene as new
 * objects, while other ways load a scene or start a battle.
 */
#include "menus/main_menu_ui_controller.h"

#include "battle/battle_launch.h"
#include "engine/application/device.h"
#include "engine/files/file_queue.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/cameras/skybox.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/reward.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_data.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"
#include "menus/instant_action.h"
#include "menus/level_select/level_select_controller.h"
#include "menus/reports/bug_report_ui_controller.h"
#include "menus/reports/version_service.h"
#include "menus/settings/settings_ui_controller.h"
#include "menus/stats_ui_controller.h"

static const RegisterComponent<MainMenuUIController> registered;

static constexpr const char* prologue = "Levels/Missions/e0m0/e0m0";

static std::string feedbackPage() { return DefaultsService::getDefaultString("feedback_url"); }
static std::string socialsPage() { return DefaultsService::getDefaultString("linktree_url"); }

// A scene counts as built when its file is among the resources; hasOutlaws and hasHangar rest on
// this.
static bool isBuilt(int scene) {
    return !resources::find("Scenes/" + Constants::Scene::toString(scene) + ".json").empty();
}

void MainMenuModel::fields(Fields& f) {
    f("currentMenu", currentMenu);
    f("isLogoPlaying", isLogoPlaying);
    f("isForDevelopers", isForDevelopers);
    f("hasStory", hasStory);
    f("hasOutlaws", hasOutlaws);
    f("hasHangar", hasHangar);
    f("hasFeedbackPage", hasFeedbackPage);
    f("hasSocialsPage", hasSocialsPage);
    f("canReportBugs", canReportBugs);
}

MainMenuUIController::MainMenuUIController() : UIController("MainMenu") {
    on("skipLogo", &MainMenuUIController::skipLogo);
    on("logo", &MainMenuUIController::tapLogo);
    on("quit", &MainMenuUIController::askToQuit);
    on("play", &MainMenuUIController::play);
    on("hangar", &MainMenuUIController::openHangar);
    screen.on("settings", [this] { scene().create("settings").add<MenuSettings>(); });
    screen.on("stats", [this] { scene().create("statistics").add<StatsUIController>(); });
    screen.on("story", [] { LevelSelectController::open(LevelSelectMode::Story); });
    on("outlaws", &MainMenuUIController::openOutlawsMenu);
    screen.on("instantAction", [] { InstantAction::start(); });
    screen.on("skirmish", [] { LevelSelectController::open(LevelSelectMode::Skirmish); });
    screen.on("bugReport", [this] { scene().create("bug report").add<BugReportUIController>(); });
    on("test", &MainMenuUIController::startTestMission);
    screen.on("feedback", [] { device::openPage(feedbackPage()); });
    screen.on("socials", [] { device::openPage(socialsPage()); });
}

void MainMenuUIController::fields(Fields& f) {
    UIController::fields(f);
    f("sky", sky);
    f("logoScene", logoScene);
}

void MainMenuUIController::onCreate() {
    setSky(*this, sky);
    // Every instant action leads back here, however often it was begun anew.
    BattleLaunch::takeBack();
    // Reads the old flag and sets it in one step. The first menu of a run finds false and plays
    // the logo; later ones find true and do not. The flag lives in the GameSession because this
    // controller is made anew with the scene.
    model.isLogoPlaying = !std::exchange(GameSession::instance()->didShowSplash, true);
    // Set here and not in open, so that messages are already held back before the logo begins.
    // open lifts it on both of its ways.
    OrvikApplication::messagesOff.set(*this, model.isLogoPlaying);
    model.isForDevelopers = Constants::isEditorOrDebug;
    model.hasStory = LevelSelectController::hasStory();
    model.hasOutlaws = isBuilt(Constants::Scene::OutlawsMenuScene);
    model.hasHangar = isBuilt(Constants::Scene::HangarScene);
    model.canReportBugs = BugReportUIController::isOn();
    model.hasFeedbackPage = !feedbackPage().empty();
    model.hasSocialsPage = !socialsPage().empty();
}

void MainMenuUIController::onStart() { open(); }

/// Whether there is a newer version is asked after the opening scene, which the answer would hide.
Routine MainMenuUIController::open() {
    constexpr double pause = 0.55;
    if (model.isLogoPlaying) {
        co_await until(OrvikApplication::isReady);  // the logo would play behind the loading screen
        logoScene->play();
        co_await logoScene->stopped;
        model.isLogoPlaying = false;
    } else {
        // Without the logo, the wait is as long as the logo scene would have lasted, so the
        // version is asked about equally late either way.
        co_await seconds(logoScene->duration());
    }
    co_await seconds(pause);
    OrvikApplication::messagesOff.set(*this, false);
    // The service is sought among the scenes that outlast this one. If it is not there, nothing is
    // asked.
    if (auto* version = engine().scenes.lasting().first<VersionService>()) version->check(scene());
}

// Acts on the timeline alone. What comes after the logo stays with open, which waits for the scene
// to stop and not for a fixed time.
void MainMenuUIController::skipLogo() { logoScene->skip(); }

/// Whoever quits hears whether his progress is saved.
void MainMenuUIController::askToQuit() {
    // Has to come before diskTrouble is asked, so that writes still waiting count in its answer.
    IOService::files().finish();
    PrefsData::Notice state = PrefsData::diskTrouble();
    // An empty text means that there is no trouble to tell of, and the usual question takes its
    // place.
    if (state.text.empty()) state.text = "msg_quit_game_confirmation";
    // The answer is a place in the list of buttons: 0 is cancel and 1 is quit, so only the second
    // ends the game.
    engine().interface->ask(*this, {"title_quit_game", state.text, state.values, {"btn_cancel", "main_menu_btn_quit"}},
                            [this](int answer) { engine().quitting = answer == 1; });
}

/// A new player begins with the prologue, without being asked.
void MainMenuUIController::play() {
    std::optional<Mission> first;
    // If the prologue cannot be loaded, or has no map, the player gets the choice of game modes
    // below like anybody else, and the button still does something.
    if (!PrefsService::didStartE0M0()) guarded([] { return prologue; }, [&] { first = Mission::fromJson(prologue); });
    if (first && !first->mapPaths.empty()) return BattleLaunch{.mission = *first}.start();
    model.currentMenu = MenuMode::GameMode;
}

void MainMenuUIController::openHangar() {
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    // Both parameters are set before loadScene, so that they are in place when the hangar starts.
    // previousScene names this menu as the one he came from.
    scenes.params.set(SceneParameters::canLaunch, false);
    scenes.params.set(SceneParameters::previousScene, int(Constants::Scene::MenuScene));
    scenes.loadScene(Constants::Scene::HangarScene);
}

void MainMenuUIController::openOutlawsMenu() {
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    // OutlawsMenuController reads this in its onStart and then presents the splash.
    scenes.params.set(SceneParameters::showsOutlawsTitle, true);
    scenes.loadScene(Constants::Scene::OutlawsMenuScene);
}

void MainMenuUIController::startTestMission() {
    BattleLaunch{.mission = Mission::fromJson("Levels/Missions/test_mission").value(),
                 .isInstantAction = true,
                 .stopsInHangar = true}
        .start();
}

void MainMenuUIController::tapLogo() {
    constexpr int money = 1'000'000, upgradeKits = 1000;
    // The build is checked first, so outside a development build taps are not even counted. After
    // that, each tap returns here until logoTaps reports that enough have come quickly one after
    // another.
    if (!model.isForDevelopers || !logoTaps.add(clock().gameSeconds)) return;
    PrefsService::updateCurrency(ResourceType::Money, money);
    PrefsService::updateCurrency(ResourceType::UpgradeKit, upgradeKits);
    std::string text =
        "Added " + std::to_string(money) + " credits.\nAdded " + std::to_string(upgradeKits) + " Upgrade Kits.";
    engine().interface->ask(*this, {.title = "Dev Mode", .text = text, .answers = {"btn_close"}});
}
