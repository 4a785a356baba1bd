#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <tuple>

#include "engine/time/wait.h"

/// The part of an event that does not depend on what it tells.
class EventBase {
public:
    EventBase() = default;
    EventBase(const EventBase&) {}  // a copied record or component starts without subscribers
    EventBase& operator=(const EventBase&) { return *this; }
    /// Whoever waits for it goes on without it.
    ~EventBase();

    /// Ends all that this owner subscribed.
    void unsubscribe(const Owner& owner);
    /// For routines: the next time that it is raised.
    Wait next();
    operator Wait() { return next(); }

protected:
    /// Which function it is: the address of a variable that exists once for each type, and the bytes of a method
    /// pointer.
    struct Key {
        const void* type = nullptr;
        std::array<char, 16> bytes{};
        bool operator==(const Key&) const = default;
    };
    template <class Function> static inline char typeOf = 0;
    template <class Method> static Key keyOf(Method method) {
        Key key{&typeOf<Method>};
        std::memcpy(key.bytes.data(), &method, sizeof method);
        return key;
    }

    void subscribe(const Owner& owner, const Key& key, std::function<void(void* arguments)> call);
    void unsubscribe(const Owner& owner, const Key& key);
    void raise(void* arguments);

private:
    struct Subscriber {
        Number owner;
        Key key;
        std::function<void(void* arguments)> call;
        Waker waker;
    };
    using List = std::vector<Subscriber>;
    /// The list to change, without the dead. A raise that is under way keeps the old one.
    List& changing();

    std::shared_ptr<List> subscribers;
};

/// Something that happens, told to all who subscribed, in that order, also on inactive objects:
///
///     Event<ShipController&> destroyed;                          // in the ship
///     ship.destroyed.subscribe(*this, &Hud::onShipDestroyed);    // ends by itself with the Hud
///     co_await ship.destroyed;                                   // in a routine
///
/// The same owner and function again replaces the earlier subscription; a lambda is the same function when it is the
/// same piece of source text. A raise goes over the list as it was at its beginning.
template <class... Args> class Event : public EventBase {
public:
    template <class Function> void subscribe(const Owner& owner, Function function) {
        EventBase::subscribe(owner, {&typeOf<Function>}, [function](void* arguments) mutable {
            std::apply(function, *static_cast<std::tuple<Args...>*>(arguments));
        });
    }
    template <class T, class Base> void subscribe(T& owner, void (Base::*method)(Args...)) {
        EventBase::subscribe(owner, keyOf(method), [&owner, method](void* arguments) {
            std::apply([&](Args&... args) { (owner.*method)(args...); }, *static_cast<std::tuple<Args...>*>(arguments));
        });
    }
    using EventBase::unsubscribe;
    template <class T, class Base> void unsubscribe(const T& owner, void (Base::*method)(Args...)) {
        EventBase::unsubscribe(owner, keyOf(method));
    }
    void raise(Args... args) {
        std::tuple<Args...> arguments(args...);
        EventBase::raise(&arguments);
    }
};
