/*
 * Counts seconds down to zero by each frame's time, clamped there, while other routines can wait
 * until a given number is left.
 */
#include "missions/countdown.h"

#include "engine/engine.h"

Countdown::Countdown(const std::string&, float seconds) : left(seconds) { run(); }

Countdown::~Countdown() { end(); }

Routine Countdown::run() {
    while (left > 0) {
        co_await nextFrame();
        left = std::max(0.f, left - Engine::current().clock.frameTime);
    }
}

Routine Countdown::reaches(float seconds) {
    while (left > seconds) co_await nextFrame();
}
