/*
 * Runs a countdown and writes its texts. setDurationSeconds sets the time, onFrame takes the
 * passing seconds off and raises onTimerEnd, and onLateFrame then puts the result into the model.
 * isCounting is armed by a time above 0 and cleared when the end is raised, so each run ends once.
 */
#include "battle_ui/displays/battle_timer_ui_controller.h"

#include "battle_ui/clock_texts.h"
#include "engine/interface/values.h"

static const RegisterComponent<BattleTimerUIController> registered;

static constexpr float alertSeconds = 10, changeShownSeconds = 1.5f, tickVolume = 0.5f;

/// The last part is small: nobody shall take minutes for hours, or read "2:00 seconds".
static std::string withSmallEnd(const std::string& text, size_t length) {
    // length counts from the end and must not exceed the text: "12.50" with 3 makes ".50" small.
    const size_t from = text.size() - length;
    return text.substr(0, from) + "<size=0.6em>" + text.substr(from) + "</size>";
}

void BattleTimerModel::fields(Fields& f) {
    f("isShown", isShown);
    f("isAlert", isAlert);
    f("hasBar", hasBar);
    f("hasDigits", hasDigits);
    f("hasTime", hasTime);
    f("title", title);
    f("time", time);
    f("delta", delta);
    f("isGain", isGain);
    f("left", left);
    f("barColour", barColour);
}

void BattleTimerUIController::reset() {
    clearing.stop();
    remaining = lastSetDuration = 0;
    // Disarmed, so that the 0 above does not count as a time that has run out.
    isCounting = false;
    model = {};
}

void BattleTimerUIController::setDurationSeconds(float seconds) {
    seconds = std::max(0.f, seconds);
    // Comes before remaining is overwritten: from 20 to 35 seconds shows a gain of 15.
    showChange(seconds - remaining);
    remaining = lastSetDuration = seconds;
    // A time cut to 0 leaves the countdown armed, so the next running frame still raises the end.
    isCounting |= seconds > 0;
    setUIVisible(seconds > 0);
}

void BattleTimerUIController::setUIVisible(bool visible) {
    model.isShown = visible;
    if (!visible) toggleProgressBar(false);
}

void BattleTimerUIController::showChange(float seconds) {
    if (seconds == 0) return;
    model.isGain = seconds > 0;
    float hundredths = std::round(seconds * 100) / 100;
    model.delta = withSmallEnd(
        (seconds > 60 ? "+" + ClockTexts::formatSecondsToDisplay(seconds) : ui::formatted(hundredths, "+")) + "s", 1);
    // Otherwise the clearing of an earlier change would wipe this one too soon.
    clearing.stop();
    clearing = after(object(), changeShownSeconds, [this] { model.delta.clear(); });
}

void BattleTimerUIController::onFrame(float seconds) {
    if (isRunning) remaining = std::max(0.f, remaining - seconds);
    if (isRunning && remaining == 0 && std::exchange(isCounting, false)) {
        playSound("Sound/ui_countdown_done");
        onTimerEnd.raise();
    }
    long wholeSecond = std::lround(remaining);
    // The exchange stands first, so the number is kept up even when nothing ticks. Rounding puts
    // the tick at the half second, as when 9.51 falls to 9.49.
    if (std::exchange(lastWholeSecond, wholeSecond) != wholeSecond && model.isAlert && lastSetDuration > 0)
        playSound("Sound/ui_countdown_tick", tickVolume);
}

void BattleTimerUIController::onLateFrame(float) {
    // Set before the return, as a hidden countdown ticks too.
    model.isAlert = remaining < alertSeconds;
    if (!model.isShown) return;
    model.time = model.hasDigits ? withSmallEnd(ClockTexts::formatSecondsWithHundredths(remaining), 3)
                                 : ClockTexts::formatSecondsLeft(remaining);
    model.left = lastSetDuration > 0 ? remaining / lastSetDuration : 0;
}
