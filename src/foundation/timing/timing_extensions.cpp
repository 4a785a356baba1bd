/*
 * Builds delayed and repeated work from the engine's routines. The task forms wrap the same
 * routines in a `RoutineTask` and give them the task's own scope as owner, not the caller's. Their
 * lambdas copy the action and the settings, since they run after the call has returned.
 */
#include "foundation/timing/timing_extensions.h"

#include "engine/time/clock.h"
#include "engine/time/scheduler.h"

static Timeline timelineFor(bool ignoreTimescale) { return ignoreTimescale ? Timeline::Real : Timeline::Game; }

Routine TimingExtensions::post(Owner& owner, Action action) { return atEndOfFrame(owner, std::move(action)); }

Routine TimingExtensions::postDelayed(Owner& owner, Action action, float delay, bool ignoreTimescale) {
    if (delay > 0) return after(owner, delay, std::move(action), timelineFor(ignoreTimescale));
    // The action has already run when the caller gets this empty routine, so there is nothing left
    // to cancel.
    guarded([&] { return "work of " + owner.title(); }, action);
    return {};
}

RoutineTask TimingExtensions::postTask(Owner& owner, Action action) {
    return {owner, [=](Owner& task) { return post(task, action); }};
}

RoutineTask TimingExtensions::postTaskDelayed(Owner& owner, Action action, float delay, bool ignoreTimescale) {
    return {owner, [=](Owner& task) { return postDelayed(task, action, delay, ignoreTimescale); }};
}

static Routine everyFrame(Owner&, TimingExtensions::Action action) {
    for (;;) {
        if (action) action();
        co_await endOfFrame();
    }
}

RoutineTask TimingExtensions::updateUnscaled(Owner& owner, Action action) {
    return {owner, [=](Owner& task) { return everyFrame(task, action); }};
}

// Time is added before the first update, so progress does not begin at 0. With a duration of 1 and
// frames of 0.4 the updates get 0.4 and 0.8; at 1.2 the loop ends and `onComplete` is called.
static Routine overTime(Owner&, std::function<void(float)> onUpdate, TimingExtensions::Action onComplete,
                        float duration, bool realTime) {
    const GameClock& clock = Scheduler::current().clock;
    for (float elapsed = 0;; co_await endOfFrame()) {
        elapsed += realTime ? float(Clock::frameSeconds) : clock.frameTime;
        // A duration of zero or less goes straight to `onComplete`, which also keeps the division
        // below from dividing by zero.
        if (duration <= 0 || elapsed > duration) break;
        if (onUpdate) onUpdate(elapsed / duration);
    }
    if (onComplete) onComplete();
}

RoutineTask TimingExtensions::updateOverTime(Owner& owner, std::function<void(float)> onUpdate, Action onComplete,
                                             float duration, bool ignoreTimeScale) {
    return {owner, [=](Owner& task) { return overTime(task, onUpdate, onComplete, duration, ignoreTimeScale); }};
}
