#pragma once

#include "engine/time/clock.h"

/// A moment of game time that somebody waits for: the end of a reload, the next look around. One that was never set is
/// due.
///
///     if (!nextShot.isDue(clock())) return;
///     nextShot = {clock(), turret.reloadTime};
///
/// Sums of sixtieths are not exact, and this allows for that: it is due in the same frame every time.
class GameTimer {
public:
    GameTimer() = default;
    /// Is due in so many seconds from now.
    GameTimer(const Clock& clock, double seconds) : moment(clock.gameSeconds + seconds) {}

    bool isDue(const Clock& clock) const;
    /// Seconds until it is due, then 0.
    double left(const Clock& clock) const;
    /// For what is done every so many seconds: true when it is due, and then it is set again.
    bool every(double seconds, const Clock& clock);
    GameTimer operator+(double seconds) const;

private:
    double moment = 0;
};
