#pragma once

#include "engine/interface/ui_controller.h"

/// The groups of buttons, of which one is shown.
NAMED_ENUM(MenuMode, Splash, Main, GameMode);

struct MainMenuModel {
    MenuMode currentMenu = MenuMode::Splash;
    void fields(Fields& f) { f("currentMenu", currentMenu); }
};

/// The first screen of the game, to which all others lead back. The buttons themselves lead from group to group; this does
/// what leaves the menu. While the game still starts, it is covered.
class MainMenuUIController : public UIController<MainMenuModel> {
public:
    MainMenuUIController();

    /// Behind the menu.
    std::string sky;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void loadInstantMission();
    void askToQuit();

    bool isInitializing = false;
};
