#include "menus/main_menu_ui_controller.h"

#include "battle/battle_launch.h"
#include "engine/application/device.h"
#include "engine/interface/interface.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/cameras/skybox.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/reward.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"
#include "menus/instant_action.h"

static const RegisterComponent<MainMenuUIController> registered;

static std::string feedbackPage() { return DefaultsService::getDefaultString("feedback_url"); }
static std::string socialsPage() { return DefaultsService::getDefaultString("linktree_url"); }

void MainMenuModel::fields(Fields& f) {
    f("currentMenu", currentMenu);
    f("isLogoPlaying", isLogoPlaying);
    f("isForDevelopers", isForDevelopers);
    f("hasFeedbackPage", hasFeedbackPage);
    f("hasSocialsPage", hasSocialsPage);
}

MainMenuUIController::MainMenuUIController() : UIController("MainMenu") {
    on("skipLogo", &MainMenuUIController::skipLogo);
    on("logo", &MainMenuUIController::tapLogo);
    on("quit", &MainMenuUIController::askToQuit);
    screen.on("instantAction", [] { InstantAction::start(); });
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
    model.isLogoPlaying = !std::exchange(GameSession::instance()->didShowSplash, true);
    model.isForDevelopers = Constants::isEditorOrDebug;
    model.hasFeedbackPage = !feedbackPage().empty();
    model.hasSocialsPage = !socialsPage().empty();
}

void MainMenuUIController::onStart() {
    if (model.isLogoPlaying) showLogoSplash();
}

Routine MainMenuUIController::showLogoSplash() {
    co_await until(OrvikApplication::isReady);  // it would play behind the loading screen
    logoScene->play();
    co_await logoScene->stopped;
    model.isLogoPlaying = false;
}

void MainMenuUIController::skipLogo() { logoScene->skip(); }

void MainMenuUIController::askToQuit() {
    engine().interface->ask(*this,
                            {"title_quit_game", "msg_quit_game_confirmation", {}, {"btn_cancel", "main_menu_btn_quit"}},
                            [this](int answer) { engine().quitting = answer == 1; });
}

void MainMenuUIController::tapLogo() {
    constexpr int tapsForGift = 5, money = 1'000'000, upgradeKits = 1000;
    constexpr double longestPause = 1;
    if (!model.isForDevelopers) return;
    double now = clock().gameSeconds;
    if (now - std::exchange(lastLogoTap, now) > longestPause) logoTaps = 0;
    if (++logoTaps < tapsForGift) return;
    logoTaps = 0;
    PrefsService::updateCurrency(ResourceType::Money, money);
    PrefsService::updateCurrency(ResourceType::UpgradeKit, upgradeKits);
    std::string text =
        "Added " + std::to_string(money) + " credits.\nAdded " + std::to_string(upgradeKits) + " Upgrade Kits.";
    engine().interface->ask(*this, {.title = "Dev Mode", .text = text, .answers = {"btn_close"}});
}
