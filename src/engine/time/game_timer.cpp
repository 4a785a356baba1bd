/*
 * Answers whether a stored moment of game time has come, with Clock::rounding as the tolerance.
 */
#include "engine/time/game_timer.h"

bool GameTimer::isDue(const Clock& clock) const { return clock.gameSeconds >= moment - Clock::rounding; }

double GameTimer::left(const Clock& clock) const { return isDue(clock) ? 0 : moment - clock.gameSeconds; }

GameTimer GameTimer::operator+(double seconds) const {
    GameTimer later;
    later.moment = moment + seconds;
    return later;
}

bool GameTimer::every(double seconds, const Clock& clock) {
    const bool wasDue = isDue(clock);
    // Counts from now, so each late call shifts the later ones.
    if (wasDue) *this = {clock, seconds};
    return wasDue;
}
