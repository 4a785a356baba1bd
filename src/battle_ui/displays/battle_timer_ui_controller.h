#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct BattleTimerModel {
    bool isShown = false, isAlert = false, hasBar = false, hasDigits = true;
    /// The time stands in small letters beside the title.
    bool hasTime = false;
    std::string title, time;
    /// The last change of the time, for a moment.
    std::string delta;
    bool isGain = false;
    /// What is left of the bar, from 0 to 1.
    float left = 0;
    std::string barColour = "ice";
    void fields(Fields& f);
};

/// A mission's countdown. The mission sets, stretches and cuts it, and hears when it has run out; it runs whether it is
/// seen or not, and ticks in its last seconds.
class BattleTimerUIController : public UIController<BattleTimerModel>, public SceneService<BattleTimerUIController> {
public:
    BattleTimerUIController() : UIController("BattleTimer") {}

    /// Hides the countdown, and takes away its time and its title.
    void reset();
    /// The seconds that are left, never less than 0. Setting them shows the change, fills the bar, and shows the
    /// countdown if there is any time.
    float durationSeconds() const { return remaining; }
    void setDurationSeconds(float seconds);
    bool isRunning = true;
    bool isAlert() const { return model.isAlert; }
    /// The time is over. Raised once each time it runs down, or is cut down to nothing.
    Event<> onTimerEnd;

    /// The bar is hidden with the countdown, and comes only when it is asked for.
    void setUIVisible(bool visible);
    bool isUIVisible() override { return model.isShown && UIController::isUIVisible(); }
    void toggleProgressBar(bool visible) { model.hasBar = visible; }
    void toggleDigits(bool visible) { model.hasDigits = visible; }
    void toggleTime(bool visible) { model.hasTime = visible; }
    /// A text, or its key.
    void setTitle(const std::string& title) { model.title = title; }
    /// A colour of the theme. Nothing in the game uses it at present.
    void setProgressBarColor(const std::string& colour) { model.barColour = colour; }

    void onFrame(float seconds) override;
    /// Shows the time, also one that a mission has set in this frame.
    void onLateFrame(float seconds) override;

private:
    void showChange(float seconds);

    float remaining = 0, lastSetDuration = 0;
    bool isCounting = false;
    long lastWholeSecond = 0;
    Routine clearing;
};
