/*
 * Drives coroutines from one wait to the next. A `co_await` ends in RoutineState::wait, which arms
 * the sources with Wakers that carry the current ticket. When a source fires, `wake` counts it,
 * checks pause, lapse and owner, and resumes the frame; by then the ticket has been raised, so
 * that older Wakers no longer match. Stopping and running to the end both lead to `finish`, which
 * destroys the frame and this state with it and then wakes whoever waited. The short forms at the
 * end are routines made of these same waits.
 */
#include "engine/time/routine.h"

#include <algorithm>
#include <utility>

#include "engine/time/clock.h"
#include "engine/time/scheduler.h"

void Waker::wake(bool came) const {
    if (routine) routine->wake(ticket, index, came);
}
void Waker::wakeSoon() const {
    if (waiting()) Scheduler::current().wakeNext(*this);
}
bool Waker::waiting() const { return routine && routine->ticket == ticket; }

Routine::Routine(RoutineState& s) : state(s) {}
void Routine::stop() const {
    if (state) state->stop();
}
void Routine::pause() const {
    if (state) state->paused = true;
}
void Routine::resume() const {
    if (!state || !state->paused) return;
    state->paused = false;
    // The wait ended during the pause, and its source will not fire again, so the stored index is
    // queued; the step then comes from the scheduler and not inside this call.
    if (state->wokenWhilePaused) Waker{state, state->ticket, state->wokenBy}.wakeSoon();
}
void Routine::lapse() const {
    if (!state) return;
    state->lapsing = true;
    // A paused routine whose wait is already over has to be woken once more, or it would never
    // reach the check of `lapsing`.
    resume();
}

Routine::operator Wait() const& {
    return {.arm =
                [](const Wait& wait, const Waker& waker) {
                    // The handle of a routine that has ended is empty: the waiter goes on at once,
                    // as if it had come.
                    if (wait.routine) wait.routine->waitingForEnd.push_back(waker);
                    else waker.wake();
                },
            .routine = state};
}
Routine::operator Wait() && {
    Wait wait = std::as_const(*this);
    wait.ownsRoutine = true;
    return wait;
}

Owner& freeStandingOwner() { return Scheduler::current(); }

RoutineState::RoutineState(Owner& o, bool always) : evenInactive(always), owner(o) {
    moveTo(o.home());
    if (o.alive()) o.routines.push_back(number());
    stopping = !o.alive() || !mayRun();  // then it runs no further than to its first wait
}

bool RoutineState::mayRun() const { return owner && (evenInactive || owner->mayWork()); }

RoutineState::~RoutineState() {
    if (owner) std::erase(owner->routines, number());
}

std::string RoutineState::title() const {
    std::string file = lastWait.file_name();
    std::string place = lastWait.line() ? "after the wait in " + file.substr(file.rfind('/') + 1) + ":" +
                                              std::to_string(lastWait.line())
                                        : "before its first wait";
    return "routine of " + (owner ? owner->title() : "somebody gone") + ", " + place;
}

void RoutineState::stop() {
    // A frame that is executing must not be destroyed under itself, so it gets a flag, which
    // `wait` and the final suspend look at.
    if (onStack) stopping = true;
    else finish(false);
}

void RoutineState::finish(bool completed) {
    // Taken into a local, because the members die with the frame. For the same reason callers
    // return right after `finish`.
    auto waiters = std::move(waitingForEnd);
    endWait();
    vanish();
    frame.destroy();  // this object is part of the frame and gone now
    for (Waker& waker : waiters) waker.wake(completed);
}

/// Every wait has its own ticket, so a source that fires late is ignored and need not be told.
void RoutineState::endWait() {
    // Raised before the called routines are stopped: each stop wakes its waiters, this routine
    // among them, and that wake must find an old ticket.
    ++ticket;
    auto ended = std::move(called);
    called.clear();
    for (Routine& r : ended) r.stop();
}

void RoutineState::wait(std::span<const Wait> waits, int needed) {
    // Cleared before arming, since a source may wake the routine from within `arm`, and `wake`
    // ignores one that is on the stack.
    onStack = false;
    if (stopping) return finish(false);
    uint32_t current = ticket;
    wakesNeeded = needed;
    woken = 0;
    came = true;
    wokenWhilePaused = false;
    // Collected before arming, so that `endWait` also stops those whose turn to be armed never
    // comes.
    for (const Wait& w : waits)
        if (w.ownsRoutine && w.routine) called.push_back(Routine(*w.routine));
    Handle<RoutineState> self = *this;
    // Arming can resume or destroy this routine. In a firstOf whose first wait comes at once, the
    // ticket goes from 0 to 1 while `current` stays 0, and the second is not armed.
    for (size_t i = 0; i < waits.size() && self && ticket == current; ++i) {
        const Wait& wait = waits[i];
        Waker waker{self, current, int(i)};
        // The limit shares ticket and index with the wait itself, so whichever comes first counts
        // and the other is ignored.
        if (wait.latest >= 0 || wait.needed) Scheduler::current().wakeWithout(wait, waker);
        wait.arm(wait, waker);
    }
}

void RoutineState::wake(uint32_t forTicket, int index, bool itCame) {
    if (forTicket != ticket || onStack) return;
    if (!wokenWhilePaused) {
        if (woken >> index & 1) return;  // it came just before its time was up
        // For an allOf of two, index 0 sets `woken` to 1 and leaves one wake needed; index 1 makes
        // it 3 and lets the routine go on.
        woken |= 1u << index;
        wokenBy = index;
        came = came && itCame;
        if (--wakesNeeded > 0) return;
    }
    // Remembers that the wait is over, so that the wake after the pause skips the counting, where
    // its bit is already set.
    wokenWhilePaused = paused || asleep();
    if (paused) return;
    if (asleep()) return Scheduler::current().wakeNext({*this, ticket, wokenBy});
    if (lapsing || !mayRun()) return finish(false);  // or woken while everything of this owner is being ended
    endWait();
    onStack = true;
    Home::Stay here(home());
    // Runs to the next wait or the end, which may destroy this object: no member may be used
    // afterwards.
    frame.resume();
}

static Wait timed(Wait wait, Timeline timeline) { return timeline == Timeline::Real ? wait.inRealTime() : wait; }

Wait nextFrame() {
    return {.arm = [](const Wait&, const Waker& waker) { Scheduler::current().wakeNextFrame(waker); }};
}
Wait seconds(double amount) {
    return {.arm =
                [](const Wait& wait, const Waker& waker) {
                    Scheduler::current().wakeAfter(wait.realTime ? Timeline::Real : Timeline::Game, wait.amount, waker);
                },
            .amount = amount};
}
Wait endOfFrame() {
    return {.arm = [](const Wait&, const Waker& waker) { Scheduler::current().wakeAtEndOfFrame(waker); }};
}
Wait physicsStep() {
    return {.arm = [](const Wait&, const Waker& waker) { Scheduler::current().wakeAfterPhysicsStep(waker); }};
}

// The owner needs no name here: the promise's constructor gets the same parameters and picks it
// from them.
Routine after(Owner&, double delay, std::function<void()> action, Timeline timeline) {
    co_await timed(seconds(delay), timeline);
    action();
}

Routine every(Owner& owner, double interval, std::function<void()> action, Timeline timeline) {
    for (;;) {
        co_await timed(seconds(interval), timeline);
        guarded([&] { return "repeated work of " + owner.title(); }, action);
    }
}

Routine atEndOfFrame(Owner&, std::function<void()> action) {
    co_await endOfFrame();
    action();
}

Routine over(Owner&, double duration, std::function<void(float)> action, Timeline timeline) {
    const GameClock& clock = Scheduler::current().clock;
    // A duration of 0.5 with frames of 0.2 gives 0, 0.4, 0.8 and then 1; a duration of 0 gives
    // just 1, at once.
    for (double passed = 0; passed < duration - Clock::rounding; passed += clock.passed(timeline)) {
        action(float(passed / duration));
        co_await nextFrame();
    }
    action(1);
}

// Belongs to the free-standing owner, so when a waiting caller is stopped, this ends through the
// caller's `endWait`.
Routine until(std::function<bool()> condition) {
    while (!condition()) co_await nextFrame();
}

Routine secondsWhile(Owner&, std::function<bool()> condition, double left, Timeline timeline) {
    while (left > Clock::rounding) {
        co_await nextFrame();
        // Asked after the frame, so a frame counts as a whole or not at all.
        if (condition()) left -= Scheduler::current().clock.passed(timeline);
    }
}
