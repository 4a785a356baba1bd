#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/helpers/quick_taps.h"

class TimelineDirector;

/// The groups of buttons, of which one is shown.
NAMED_ENUM(MenuMode, Splash, Main, GameMode);

struct MainMenuModel {
    MenuMode currentMenu = MenuMode::Splash;
    bool isLogoPlaying = false;
    /// A development build has more on it.
    bool isForDevelopers = false;
    /// Ways that are open: there is such a scene, mission or page.
    bool hasStory = false, hasOutlaws = false, hasHangar = false, hasFeedbackPage = false, hasSocialsPage = false;
    /// Somebody takes reports.
    bool canReportBugs = false;
    void fields(Fields& f);
};

/// The first screen of the game, to which all others lead back. It opens with a short scene, once in each run. The
/// buttons themselves lead from group to group; this does what leaves the menu.
class MainMenuUIController : public UIController<MainMenuModel> {
public:
    MainMenuUIController();

    /// The sky behind the menu.
    std::string sky;
    Handle<TimelineDirector> logoScene;

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

private:
    Routine open();
    void skipLogo();
    void askToQuit();
    void play();
    void openHangar();
    void openOutlawsMenu();
    void startTestMission();
    /// For developers: five quick taps fill the purse.
    void tapLogo();

    QuickTaps logoTaps{5};
};
