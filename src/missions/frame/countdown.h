#pragma once

#include "engine/time/event.h"
#include "engine/time/routine.h"

/// The time that a mission gives the player. It runs with the battle's clock, so it stands while somebody talks to him
/// and he has not the helm. The battle's screen shows it while it lives.
///
///     Countdown countdown(getMissionStringRes("timer_title"), 300);
///     bool isInTime = co_await firstOf(ship.onDestroyed, countdown.reaches(0)) == 0;
class Countdown : public Scope {
public:
    /// A bar alone is for where the screen already tells the same time.
    enum class Shown { Digits, Bar, BarAlone };
    Countdown(const std::string& title, float seconds, Shown shown = Shown::Digits);
    ~Countdown() override;

    float secondsLeft() const { return left; }
    /// Gives the player more time, or takes some away. He is shown how much.
    void change(float seconds);
    /// Waits until so many seconds or fewer are left.
    Routine reaches(float seconds);

private:
    Routine run();

    float left;
    Handle<class BattleTimerUIController> display;
};
