#pragma once

#include <coroutine>
#include <functional>
#include <source_location>
#include <span>

#include "engine/base/log.h"
#include "engine/time/routine.h"

// How a coroutine is tied to the scheduler. Game code needs nothing of this.

/// One running coroutine. It lives inside the coroutine's frame.
class RoutineState : public Owner {
public:
    RoutineState(Owner& owner, bool evenInactive);
    ~RoutineState() override;
    /// Whose it is, and after which wait in the source.
    std::string title() const override;

    void stop();
    void wake(uint32_t ticket, int index, bool came);
    /// Called when the coroutine has come to a wait, which may resume it at once.
    void wait(std::span<const Wait> waits, int wakesNeeded);
    void finish(bool completed);

    std::coroutine_handle<> frame;
    const bool evenInactive;
    uint32_t ticket = 0;
    /// The index of the wait that ended last.
    int wokenBy = 0;
    /// Whether what the last wait was for came about; for an allOf, whether all did.
    bool came = true;
    /// How far the clock had gone past the end of the timed wait from which it was just woken.
    double late = 0;
    std::source_location lastWait;

protected:
    bool stopping = false;

private:
    friend class Routine;
    bool mayRun() const;
    void endWait();

    Handle<Owner> owner;
    std::vector<Routine> called;
    std::vector<Waker> waitingForEnd;
    int wakesNeeded = 0;
    uint32_t woken = 0;  // one bit for each wait of an allOf
    bool paused = false, onStack = true, lapsing = false, wokenWhilePaused = false;
};

/// The owner of routines that are no member of an owner and get none: they live as long as the game runs.
Owner& freeStandingOwner();

struct Routine::promise_type : RoutineState {
    template <class... Parameters>
    explicit promise_type(Parameters&... parameters)
        : RoutineState(ownerAmong(parameters...), (std::is_same_v<Parameters, EvenInactive> || ...)) {}

    Routine get_return_object() {
        frame = std::coroutine_handle<promise_type>::from_promise(*this);
        return Routine(*this);
    }
    std::suspend_never initial_suspend() { return {}; }
    auto final_suspend() noexcept {
        struct Finish {
            promise_type& state;
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<>) noexcept { state.finish(state.succeeded && !state.stopping); }
            void await_resume() noexcept {}
        };
        return Finish{*this};
    }
    void return_void() {}
    void unhandled_exception() {
        succeeded = false;
        logCurrentException(title());
    }

    template <size_t count> struct Awaiter {
        RoutineState& state;
        std::array<Wait, count> waits;
        int wakesNeeded;
        bool await_ready() { return false; }
        void await_suspend(std::coroutine_handle<>) {
            auto copy = waits;  // this awaiter may be gone before the last one is armed
            state.wait(copy, wakesNeeded);
        }
        bool await_resume() { return state.came; }
    };
    template <size_t count> struct FirstAwaiter : Awaiter<count> {
        int await_resume() { return this->state.came ? this->state.wokenBy : -1; }
    };
    using Place = std::source_location;
    Awaiter<1> await_transform(Wait wait, Place place = Place::current()) {
        lastWait = place;
        return {*this, {wait}, 1};
    }
    template <size_t count> FirstAwaiter<count> await_transform(FirstOf<count> first, Place place = Place::current()) {
        lastWait = place;
        return {{*this, first.waits, 1}};
    }
    template <size_t count> Awaiter<count> await_transform(AllOf<count> all, Place place = Place::current()) {
        lastWait = place;
        return {*this, all.waits, int(count)};
    }

private:
    template <class T>
    static constexpr bool isOwner = std::is_convertible_v<T*, const Owner*> || std::is_convertible_v<T, const Owner*>;

    static Owner& ownerAmong() { return freeStandingOwner(); }
    template <class First, class... Others> static Owner& ownerAmong(First& first, Others&...) {
        static_assert(
            !(std::is_const_v<First> || ... || std::is_const_v<Others>),
            "a routine takes its parameters by value, because it outlives the call; it is not const and not a lambda");
        static_assert(!(std::is_same_v<Others, EvenInactive> || ...), "the owner comes first, and in a free function");
        static_assert(!(isOwner<Others> || ...),
                      "only the owner is passed to a routine by reference; pass others as Handle<T>");
        if constexpr (std::is_convertible_v<First*, Owner*>) return first;
        else if constexpr (std::is_same_v<First, EvenInactive>) return first.owner;
        else return freeStandingOwner();
    }

    bool succeeded = true;
};
