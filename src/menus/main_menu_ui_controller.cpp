#include "menus/main_menu_ui_controller.h"

#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"
#include "menus/instant_action.h"

static const RegisterComponent<MainMenuUIController> registered;

MainMenuUIController::MainMenuUIController() : UIController("MainMenu") {
    on("instantAction", &MainMenuUIController::loadInstantMission);
    on("quit", &MainMenuUIController::askToQuit);
}

void MainMenuUIController::fields(Fields& f) {
    UIController::fields(f);
    f("sky", sky);
}

void MainMenuUIController::onStart() {
    engine().drawing.sky = sky;
    if (OrvikApplication::isReady()) return;
    isInitializing = true;
    SceneLoadingService::instance()->spawnLoadingScreen();
    SceneLoadingService::instance()->setLoadingScreenTitle("title_initializing");
}

void MainMenuUIController::onFrame(float) {
    if (!isInitializing || !OrvikApplication::isReady()) return;
    isInitializing = false;
    SceneLoadingService::instance()->removeLoadingScreen();
}

void MainMenuUIController::loadInstantMission() { InstantAction::start(engine()); }

void MainMenuUIController::askToQuit() {
    engine().interface->ask(*this, {"title_quit_game", "msg_quit_game_confirmation", {}, {"btn_cancel", "main_menu_btn_quit"}},
                            [this](int answer) { engine().quitting = answer == 1; });
}
