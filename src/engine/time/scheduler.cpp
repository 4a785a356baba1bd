/*
 * Holds the Wakers of routines that wait for a frame or a time, and wakes the due ones in
 * `runDue`. Timers also serve as time limits, as watches on an owner that a wait needs, and as a
 * queue for wakes put off. The newest scheduler is the current one and puts the previous one back
 * when it ends, so they have to end in reverse order.
 */
#include "engine/time/scheduler.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/time/clock.h"
#include "engine/time/routine.h"

static constexpr double never = std::numeric_limits<double>::infinity();
static Scheduler* currentScheduler = nullptr;

Scheduler::Scheduler(const GameClock& c) : clock(c), previous(std::exchange(currentScheduler, this)) {}
Scheduler::~Scheduler() {
    // Routines end while this is still current, because a waiter woken by that may ask for it.
    vanish();
    stopRoutines();
    currentScheduler = previous;
}
Scheduler& Scheduler::current() {
    if (!currentScheduler) throw std::logic_error("there is no Engine to run this work");
    return *currentScheduler;
}
Scheduler* Scheduler::find() { return currentScheduler; }

void Scheduler::wakeAfter(Timeline timeline, double amount, const Waker& waker) {
    // What the last timed wait overshot is taken off the next, so that steps in a row do not drift.
    double late = std::exchange(waker.routine->late, 0);
    // After a wake that was 0.01 late, a wait of 0.5 is due in 0.49.
    timers.push_back({waker, timeline, clock.now(timeline) + amount - late, 0, true, clock.frame});
}

void Scheduler::wakeNextFrame(const Waker& waker) { nextFrame.push_back({waker, clock.frame}); }

void Scheduler::wakeNext(const Waker& waker) { timers.push_back({waker, Timeline::Real, 0, 0, false}); }

void Scheduler::wakeWithout(const Wait& wait, const Waker& waker) {
    Timeline timeline = wait.realTime ? Timeline::Real : Timeline::Game;
    timers.push_back(
        {waker, timeline, wait.latest >= 0 ? clock.now(timeline) + wait.latest : never, wait.needed, false});
}

static bool sleeps(const Waker& waker) { return waker.routine && waker.routine->asleep(); }

void Scheduler::runDue() {
    struct Due {
        Waker waker;
        bool comes;
        double late;
    };
    // Collected first, because a resumed routine adds new waits to the very lists that are being
    // erased from.
    std::vector<Due> due;
    std::erase_if(nextFrame, [&](const Next& next) {
        if (next.since == clock.frame || sleeps(next.waker)) return false;
        due.push_back({next.waker, true, 0});
        return true;
    });
    std::erase_if(timers, [&](Timer& timer) {
        if (!timer.waker.waiting()) return true;
        if (sleeps(timer.waker)) {
            // Moves along with the clock, so a sleeper with 2 seconds left still has 2 when it
            // wakes up.
            timer.due += clock.passed(timer.timeline);
            return false;
        }
        bool gone = timer.needed && !Owner::find(timer.needed);
        double late = clock.now(timer.timeline) - timer.due;
        if ((late < -Clock::rounding || timer.since == clock.frame) && !gone) return false;
        double frame = timer.timeline == Timeline::Game ? double(clock.frameTime) : Clock::frameSeconds;
        // An interval of 0.01 at frames of 0.02 would gather ever more lateness; this holds it at
        // 0.02.
        due.push_back({timer.waker, timer.comes, timer.comes ? std::min(late, frame) : 0});
        return true;
    });
    for (const Due& d : due) {
        // A wake earlier in this loop may have ended this wait.
        if (!d.waker.waiting()) continue;
        d.waker.routine->late = d.late;
        d.waker.wake(d.comes);
        // Lateness that no timed wait took up in this step must not shorten a later one.
        if (d.waker.routine) d.waker.routine->late = 0;
    }
}

void Scheduler::wakeAll(std::vector<Waker>& wakers) {
    // Emptied first, so that waits begun by the woken routines stay for the next call.
    for (const Waker& waker : std::exchange(wakers, {}))
        if (sleeps(waker)) wakers.push_back(waker);
        else waker.wake();
}
