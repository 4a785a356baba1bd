#pragma once

#include <array>
#include <type_traits>

#include "engine/time/event.h"
#include "engine/time/timeline.h"
#include "engine/time/wait.h"

/// Steps over time, written as a coroutine:
///
///     Routine ShipController::breakApart() {
///         co_await seconds(0.5);
///         object().destroy();
///     }
///
/// Calling it runs it at once up to its first wait; nothing needs to be started. It belongs to the object it is
/// a member of, or to its first parameter, and never runs after that owner is gone; a component's ends when its object
/// becomes inactive, unless the parameter is `EvenInactive`. A free function without an owner makes a routine that
/// outlives the scene. Any other component or object is passed as a Handle, because it may die while the routine waits;
/// everything else by value. The compiler checks both, and that a routine is no lambda, whose captures would be gone
/// after the first wait.
///
/// `co_await other()` waits for a routine and gives false when that one was stopped. A routine called inside the
/// co_await belongs to the wait: it is stopped with it.
class Routine {
public:
    struct promise_type;

    Routine() = default;
    explicit Routine(RoutineState& s);

    bool running() const { return bool(state); }
    /// Ends it for good: its locals are destroyed now, nothing behind its current wait ever runs.
    void stop() const;
    /// Takes no further step until `resume`. The wait that it is in runs on; when that has ended by then, the next step
    /// comes with the work that is due next.
    void pause() const;
    void resume() const;
    /// Takes no further step, and ends when the wait that it is in has run out.
    void lapse() const;

    operator Wait() const&;
    operator Wait() &&;

private:
    Handle<RoutineState> state;
};

/// The first parameter of a routine that goes on while its owner's object is inactive.
struct EvenInactive {
    Owner& owner;
};

Wait nextFrame();
/// Seconds of game time, which stands still with the battle. `seconds(2).inRealTime()` does not.
Wait seconds(double);
Wait endOfFrame();
Wait physicsStep();

template <size_t count> struct FirstOf {
    std::array<Wait, count> waits;
};
template <size_t count> struct AllOf {
    std::array<Wait, count> waits;
};

/// Gives the index of the wait that ended first, -1 when it ended without having come; the others are dropped.
template <class... Waits> auto firstOf(Waits&&... waits) {
    return FirstOf<sizeof...(waits)>{{Wait(std::forward<Waits>(waits))...}};
}
/// Gives true when all of them came.
template <class... Waits> auto allOf(Waits&&... waits) {
    return AllOf<sizeof...(waits)>{{Wait(std::forward<Waits>(waits))...}};
}

// The short forms. Each belongs to the owner that it is given.
Routine after(Owner& owner, double delay, std::function<void()> action, Timeline timeline = Timeline::Game);
/// Calls the action again and again: in the long run exactly that often, although each call falls on a frame.
Routine every(Owner& owner, double interval, std::function<void()> action, Timeline timeline = Timeline::Game);
Routine atEndOfFrame(Owner& owner, std::function<void()> action);
/// Calls the action once a frame with the part of the time that has passed; the last call always gets 1.
Routine over(Owner& owner, double duration, std::function<void(float part)> action, Timeline timeline = Timeline::Game);
/// Waits until the condition holds, asking once a frame: `co_await until([=] { return !pirate; })`.
Routine until(std::function<bool()> condition);
/// Waits until the condition has held for so many seconds in all: `co_await secondsWhile(*this, isSeen, 3)`.
Routine secondsWhile(Owner& owner, std::function<bool()> condition, double left, Timeline timeline = Timeline::Game);

#include "engine/time/routine_state.h"
