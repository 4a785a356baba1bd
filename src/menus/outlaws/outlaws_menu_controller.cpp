/*
 * Runs the menu of the Outlaws mode, from which the player begins or continues a run, looks at his
 * statistics or goes back. The newGame and stats panels are separate objects, and each way here
 * hides both before it shows one or loads a scene, so they do not overlap. onFrame works out from
 * the two whether the menu itself is open. onStart prepares the statistics, the sky and the
 * environment, and presents the splash if the scene's parameters ask for it.
 */
#include "menus/outlaws/outlaws_menu_controller.h"

#include "battle/battle_end_service.h"
#include "battle/battle_launch.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "engine/math/random.h"
#include "foundation/cameras/skybox.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/stats_ui_controller.h"
#include "outlaws/map/sector_environment.h"
#include "outlaws/outlaws_content_generator.h"

static const RegisterComponent<OutlawsMenuController> registered;

void OutlawsMenuModel::fields(Fields& f) {
    f("showsSplash", showsSplash);
    f("isOpen", isOpen);
    f("canContinue", canContinue);
}

/// Whether the run is over. Its results wait on the sector map when the player has closed the game before he saw them.
static bool isRunOver() {
    const Outlaws::Session& run = PrefsService::playableOutlawsSession();
    // An empty session is no run at all, so it is ruled out before the question whether it has
    // ended.
    return !run.isEmpty() && BattleEndService::didOutlawsSessionEnd(run);
}

OutlawsMenuController::OutlawsMenuController() : UIController("OutlawsMenu") {
    screen.on("newRun", [this] {
        if (isRunOver()) return load(Constants::Scene::OutlawsMapScene);  // which pays before the next one begins
        hideAllMenus();
        newGame->setActive(true);
    });
    screen.on("continue", [this] { load(Constants::Scene::OutlawsMapScene); });
    screen.on("perks", [this] {
        hideAllMenus();
        AlertUIController::instance()->presentQuickAlert("outlaws_menu_coming_soon", 1);
    });
    on("stats", &OutlawsMenuController::showStats);
    screen.on("back", [this] { load(Constants::Scene::MenuScene); });
}

void OutlawsMenuController::fields(Fields& f) {
    UIController::fields(f);
    f("newGame", newGame);
    f("stats", stats);
    f("environment", environment);
    f("sky", sky);
}

/// The menu shows another part of another sky each time.
void OutlawsMenuController::showSky() {
    auto angle = [] { return float(Random::whole(-360, 360)); };
    const float x = angle(), y = angle(), z = angle();
    sky->transform.setLocalRotation(fromAngles({x, y, z}));
    setSky(*this, OutlawsContentGenerator::generateSkyboxPath());
}

void OutlawsMenuController::onStart() {
    BattleLaunch::takeBack();
    model.canContinue = !PrefsService::playableOutlawsSession().isEmpty();
    auto& statistics = stats->require<StatsUIController>();
    // Hiding the panels is enough to get back: onFrame then finds neither active and opens the
    // menu.
    statistics.onBackButtonPressed = [this] { hideAllMenus(); };
    // Chosen while setting up, so the statistics already stand at this mode's tab when showStats
    // reveals them.
    statistics.onTabChanged(StatMenuTab::Outlaws);
    showSky();
    environment->require<SectorEnvironment>().draw();
    // Without the parameter the splash is shown; only a stored false leaves it out.
    if (SceneLoadingService::instance()->params.get(SceneParameters::showsOutlawsTitle, true)) presentSplash();
}

/// The mode's name comes flying, and lands hard.
Routine OutlawsMenuController::presentSplash() {
    constexpr double landing = 0.2, stay = 2.25;
    static const Vector3 behindTheName{0, 7.2f, 50};
    model.showsSplash = true;
    playSound("Sound/ui_splash");
    // The burst waits until the name has landed, 0.2 seconds after the sound. With the 2.25
    // seconds that follow, the splash stays for 2.45 in all.
    co_await seconds(landing);
    engine().effects.play("crate_burst", {.position = behindTheName, .tint = Colour("FF9A52")});
    screen.play("Splash", "upheaval");
    co_await seconds(stay);
    model.showsSplash = false;
}

// Derived anew each frame, so whoever shows or hides a panel, here or elsewhere, need not keep the
// model in step.
void OutlawsMenuController::onFrame(float) { model.isOpen = !newGame->active() && !stats->active(); }

void OutlawsMenuController::hideAllMenus() {
    newGame->setActive(false);
    stats->setActive(false);
}

void OutlawsMenuController::showStats() {
    hideAllMenus();
    stats->setActive(true);
}

void OutlawsMenuController::load(int scene) {
    hideAllMenus();
    SceneLoadingService::instance()->loadScene(scene);
}
