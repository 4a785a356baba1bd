#pragma once

#include "engine/base/owner.h"

/// Wakes one routine from one wait. Once that wait is over, for whatever reason, it does nothing.
struct Waker {
    Handle<RoutineState> routine;
    uint32_t ticket = 0;
    /// Which of the waits in a firstOf or allOf.
    int index = 0;

    /// `came` is what `co_await` gives: whether that came about for which the routine waited.
    void wake(bool came = true) const;
    /// Wakes it among the routines that are due next, for callers that cannot run game code now.
    void wakeSoon() const;
    bool waiting() const;
};

/// What a routine can wait for, as a plain value. `co_await` gives true when it came and false when the routine went on
/// without it:
///
///     bool arrived = co_await movement->arrived.next().orAfter(30);
struct Wait {
    /// Go on after so many seconds at the latest.
    Wait orAfter(double seconds) const {
        Wait w = *this;
        w.latest = seconds;
        return w;
    }
    /// Go on when this owner is gone: an object, or a scope that somebody ends to cancel the wait.
    Wait unlessGone(const Owner& owner) const {
        Wait w = *this;
        w.needed = owner.number();
        return w;
    }
    /// Count seconds on the clock that runs on while the battle stands still.
    Wait inRealTime() const {
        Wait w = *this;
        w.realTime = true;
        return w;
    }

    // For those who make waits: `arm` tells the source whom to wake.
    void (*arm)(const Wait&, const Waker&) = nullptr;
    void* source = nullptr;
    double amount = 0;
    Handle<RoutineState> routine = {};
    /// The awaited routine was called for this wait alone and ends with it.
    bool ownsRoutine = false;
    bool realTime = false;
    double latest = -1;
    Number needed = 0;
};
