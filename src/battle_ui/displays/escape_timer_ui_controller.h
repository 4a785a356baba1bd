#pragma once

#include "engine/base/holds.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct EscapeTimerModel {
    bool isShown = false, isReady = false, isBarred = false;
    /// Leaving is all that is left to do, and counts as a victory.
    bool isWon = false;
    /// Nobody fights here: the player does not escape, he leaves.
    bool isInHarbour = false;
    bool isMoveMode = false;
    /// What the button says once the battle is won: how it has ended, and what the player may do.
    std::string wonTitle, wonAdvice;
    /// How warm the keel is, from 0 to 1.
    float charge = 0;
    std::string time;
    void fields(Fields& f) {
        f("isShown", isShown);
        f("isReady", isReady);
        f("isBarred", isBarred);
        f("isWon", isWon);
        f("isInHarbour", isInHarbour);
        f("isMoveMode", isMoveMode);
        f("wonTitle", wonTitle);
        f("wonAdvice", wonAdvice);
        f("charge", charge);
        f("time", time);
    }
};

/// The way out of a battle, where the mission allows one: from the first shot on the keel warms up, then a button lets
/// the player leave, after he has said that he means it. Once the battle is won, it says so until he goes.
class EscapeTimerUIController : public UIController<EscapeTimerModel>, public SceneService<EscapeTimerUIController> {
public:
    EscapeTimerUIController();

    /// How long the keel takes; at first what the mission says. Setting it begins the wait anew.
    float durationSeconds() const { return duration; }
    void setDurationSeconds(float seconds);
    float remainingTimeSeconds() const { return remaining; }
    /// The wait goes on while it is hidden. It cannot be shown while the mission allows no escape.
    void setUIVisible(bool visible) { model.isShown = visible && canEscape(); }
    bool isUIVisible() override { return model.isShown && UIController::isUIVisible(); }
    bool canEscape() const;
    /// The mission has opened the way in mid-battle: a keel that is not warm yet will be in a few seconds.
    void enableEscape();

    /// A mission that is won, but not over, may put words of its own in the place of "Victory" and what the player may
    /// do then.
    std::string victoryTitleText = "title_victory", victoryAdviceText;
    /// While anybody holds this, a guest is on his way or there: it does not say that nothing is left.
    Holds guestExpected;

    /// Nobody is kept in a harbour: the keel is warm there.
    void setInHarbour(bool isInHarbour);

    /// What the button does: it asks, unless a mission has overridden that.
    void performEscape();
    /// The button does this instead of asking, for as long as the owner lives.
    void overrideEscapeButton(const Owner& owner, std::function<void()> action);
    /// What the player is asked before he leaves.
    ui::Question farewell() const;
    /// While anybody holds this, it says that the way is barred. The button can still be pressed.
    Holds barred;
    bool isPopupVisible() const { return question != nullptr; }
    void dismissPopup() { question.reset(); }

    void onCreate() override;
    void onFrame(float seconds) override;

private:
    const char* usualAdvice();

    float duration = 0, remaining = 0;
    /// The owner of the open question.
    std::unique_ptr<Scope> question;
    Handle<Owner> overrider;
    std::function<void()> overriddenAction;
};
