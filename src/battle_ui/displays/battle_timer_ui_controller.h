#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct BattleTimerModel {
    bool isShown = false, isAlert = false, hasBar = false, hasDigits = true;
    /// Small, beside the title.
    bool hasTime = false;
    std::string title, time;
    /// The last change of the time, for a moment.
    std::string delta;
    bool isGain = false;
    /// Of the bar, from 0 to 1.
    float left = 0;
    std::string barColour = "ice";
    void fields(Fields& f);
};

/// A mission's countdown. The mission sets, stretches and cuts it, and hears when it has run out; it runs whether it is
/// seen or not, and ticks in its last seconds.
class BattleTimerUIController : public UIController<BattleTimerModel>, public SceneService<BattleTimerUIController> {
public:
    BattleTimerUIController() : UIController("BattleTimer") {}

    /// Hidden, without time and without a title.
    void reset();
    /// What is left, never less than nothing. Setting it shows the change, fills the bar, and shows the countdown if
    /// there is any time.
    float durationSeconds() const { return remaining; }
    void setDurationSeconds(float seconds);
    bool isRunning = true;
    bool isAlert() const { return model.isAlert; }
    /// Once each time it runs down, or is cut down to nothing.
    Event<> onTimerEnd;

    /// The bar goes with it, and comes only when it is asked for.
    void setUIVisible(bool visible);
    bool isUIVisible() override { return model.isShown && UIController::isUIVisible(); }
    void toggleProgressBar(bool visible) { model.hasBar = visible; }
    void toggleDigits(bool visible) { model.hasDigits = visible; }
    void toggleTime(bool visible) { model.hasTime = visible; }
    /// A text, or its key; a colour of the theme.
    void setTitle(const std::string& title) { model.title = title; }
    void setProgressBarColor(const std::string& colour) { model.barColour = colour; }

    void onFrame(float seconds) override;

private:
    void showChange(float seconds);

    float remaining = 0, lastSetDuration = 0;
    bool isCounting = false;
    long lastWholeSecond = 0;
    Routine clearing;
};
