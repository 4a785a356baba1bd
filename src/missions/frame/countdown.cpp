#include "missions/frame/countdown.h"

#include "battle_ui/displays/battle_timer_ui_controller.h"

Countdown::Countdown(const std::string& title, float seconds)
    : left(seconds), display(BattleTimerUIController::instance()) {
    run();
    if (!display) return;
    display->isRunning = true;
    display->setTitle(title);
    display->setDurationSeconds(seconds);
}

Countdown::~Countdown() {
    end();
    if (display) display->reset();
}

Routine Countdown::run() {
    while (left > 0) {
        co_await nextFrame();
        left = std::max(0.f, left - Engine::current().clock.frameTime);
    }
}

Routine Countdown::reaches(float seconds) {
    while (left > seconds) co_await nextFrame();
}
