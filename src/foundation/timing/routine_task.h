#pragma once

#include <memory>

#include "engine/time/routine.h"

/// Work over time that somebody keeps in hand: it can be held, let go on and stopped, and tells when it has ended. Its
/// first step comes in the next frame. Unlike a routine of a component it goes on while its owner's object is inactive;
/// it ends with its owner. What has to go on without anybody belongs to `Scheduler::current()`.
class RoutineTask {
public:
    /// The steps are a routine that belongs to the owner that it is given: `[](Owner& task) { return blink(task); }`.
    using Steps = std::function<Routine(Owner& task)>;

    RoutineTask() = default;
    RoutineTask(Owner& owner, Steps steps);

    /// Whether it has not ended yet. It runs from its making on, also while it is held.
    bool isRunning() const;
    /// Takes no further step until `resume`. The wait that it is in runs on.
    void pause() const;
    void resume() const;
    /// Takes no further step at all. It counts as ended when the wait that it was in has run out.
    void stop() const;

    /// Tells the listener when it ends, and whether it was stopped by hand. An owner that is gone ends it without a
    /// word.
    template <class Listener> void onFinished(const Owner& listener, Listener function) const {
        if (state) state->finished.subscribe(listener, std::move(function));
    }
    /// `co_await task` gives false when it was stopped.
    operator Wait() const;

private:
    struct State {
        Routine run, steps;
        bool held = false, stopped = false;
        Event<bool> finished;
    };
    static Routine run(EvenInactive owner, std::shared_ptr<State> state, Steps steps);

    std::shared_ptr<State> state;
};
