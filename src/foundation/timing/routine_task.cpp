/*
 * Wraps the caller's steps in an outer routine, `run`, which starts them a frame later, waits for
 * them and reports the end; both share one `State` with all copies of the task.
 */
#include "foundation/timing/routine_task.h"

RoutineTask::RoutineTask(Owner& owner, Steps steps) : state(std::make_shared<State>()) {
    state->run = run({owner}, state, std::move(steps));
}

Routine RoutineTask::run(EvenInactive, std::shared_ptr<State> state, Steps steps) {
    Scope task;
    co_await nextFrame();
    if (!state->stopped) {
        // The first step may run before this assignment is done, so a pause or stop made in it has
        // missed `steps` and is repeated below.
        state->steps = steps(task);
        if (state->held) state->steps.pause();  // its first step may have done so
        if (state->stopped) state->steps.lapse();
        co_await state->steps;
    }
    state->finished.raise(state->stopped);
    if (state->stopped) state->run.stop();  // for those who wait for it
}

bool RoutineTask::isRunning() const { return state && state->run.running(); }

void RoutineTask::pause() const {
    if (!state) return;
    state->held = true;
    state->run.pause();
    state->steps.pause();
}

void RoutineTask::resume() const {
    if (!state) return;
    state->held = false;
    state->run.resume();
    state->steps.resume();
}

// Resuming `run` lets a held task reach its end, too, and tell its listeners.
void RoutineTask::stop() const {
    if (!isRunning()) return;
    state->stopped = true;
    state->steps.lapse();
    state->run.resume();
}

RoutineTask::operator Wait() const { return state ? state->run : Routine(); }
