#pragma once

#include "combat/battle_stage.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct PauseButtonModel {
    bool canPause = true;
    void fields(Fields& f) { f("canPause", canPause); }
};

NAMED_ENUM(PauseTab, Settings, Stats);

struct PauseMenuModel {
    struct Figure {
        std::string icon, title, value;
        void fields(Fields& f) {
            f("icon", icon);
            f("title", title);
            f("value", value);
        }
    };
    std::string mission;
    PauseTab tab = PauseTab::Settings;
    /// What the battle has come to so far.
    std::vector<Figure> figures;
    void fields(Fields& f) {
        f("mission", mission);
        f("tab", tab);
        f("figures", figures);
    }
};

/// The pause button and its menu: go on, begin again, leave, or set something. While it is open the battle stands still
/// and takes no orders; whatever slowed it before slows it again afterwards. It opens by itself when the player turns
/// to another window, or else his ship would be sunk there.
class PauseMenuUIController : public UIController<PauseButtonModel>, public SceneService<PauseMenuUIController> {
public:
    PauseMenuUIController();

    /// A hold of this owner on the button. Without the button the pause key is dead, too.
    void setCanPause(const Owner& owner, bool canPause) { forbidden.set(owner, !canPause); }
    /// Nobody can once the flagship is sunk or the battle decided: whoever left it then would undo its end.
    bool canPause() const;
    bool isGamePaused() const { return pause.has_value(); }

    /// Pauses, or goes on.
    void onPauseButtonPressed();
    void onResumeButtonPressed();
    // Both ask first. Whoever quits a battle that is won has finished it.
    void onRestartButtonPressed();
    void onQuitButtonPressed();

    void onStart() override;
    void onLateFrame(float) override;

private:
    void pauseUnwatched();
    void openMenu();
    void confirm(const std::string& title, const std::string& text, const std::string& answer,
                 std::function<void()> then);

    ui::ScreenOf<PauseMenuModel> menu{"PauseMenu"};
    Holds forbidden;
    /// The player has turned to another window, and the battle has not paused for it yet.
    bool isPauseDue = false;
    /// The screen of the settings, while their tab is open.
    Handle<SceneObject> settings;
    /// Owns the holds on time and input, and the questions.
    std::optional<Scope> pause;
};
