/*
 * Counts the seconds down in a routine that the constructor starts, and passes title, length and
 * running state to the battle's timer display. Without a display the time runs all the same.
 */
#include "missions/frame/countdown.h"

#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "combat/battle_tracking_service.h"

Countdown::Countdown(const std::string& title, float seconds, Shown shown)
    : left(seconds), display(BattleTimerUIController::instance()) {
    run();
    if (!display) return;
    display->setTitle(title);
    display->setDurationSeconds(seconds);
    display->toggleProgressBar(shown != Shown::Digits);
    display->toggleDigits(shown == Shown::Digits);
    display->toggleTime(shown == Shown::Bar);
}

Countdown::~Countdown() {
    end();
    if (display) display->reset();
}

void Countdown::change(float seconds) {
    // Never below 0: with 20 seconds left, taking 30 away leaves 0.
    left = std::max(0.f, left + seconds);
    if (display) display->setDurationSeconds(left);
}

Routine Countdown::run() {
    for (;;) {
        co_await nextFrame();
        const auto* battle = BattleTrackingService::instance();
        // Without a tracking service nothing can hold the clock, so it runs.
        const bool isRunning = !battle || !battle->clockOff.held();
        if (display) display->isRunning = isRunning;
        if (isRunning) left = std::max(0.f, left - Engine::current().clock.frameTime);
    }
}

// Looks at the time afresh on each frame, so change() moves the end of a wait under way.
// reaches(0) can end because the time stops at exactly 0.
Routine Countdown::reaches(float seconds) {
    while (left > seconds) co_await nextFrame();
}
