#pragma once

#include "engine/interface/ui_controller.h"

struct OutlawsMenuModel {
    bool showsSplash = false;
    /// No other screen covers the buttons. The mode's name flies over them.
    bool isOpen = false;
    /// A run is under way.
    bool canContinue = false;
    void fields(Fields& f);
};

/// The way into the Outlaws mode: a new run, the one that is under way, and what the player has reached in others.
class OutlawsMenuController : public UIController<OutlawsMenuModel> {
public:
    OutlawsMenuController();

    /// Screens of their own, which are off until their buttons are pressed.
    Handle<SceneObject> newGame, stats;
    Handle<SceneObject> environment;
    /// The object that turns the sky.
    Handle<SceneObject> sky;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void showSky();
    Routine presentSplash();
    void hideAllMenus();
    void showStats();
    void load(int scene);
};
