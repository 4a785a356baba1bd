#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/base/home.h"

class RoutineState;

/// Unique for the run, rising in the order of creation, never used again. 0 is nobody.
using Number = uint64_t;

/// Anything that can own work, subscriptions and holds: a component, an object, a scene, a scope, a routine.
/// Owned things keep its number, and a number leads nowhere once its owner is gone: so all that it owns ends with it.
class Owner {
public:
    Owner();
    Owner(const Owner&) = delete;
    Owner& operator=(const Owner&) = delete;
    virtual ~Owner();

    Number number() const { return ownNumber; }
    /// False from the moment it is destroyed, also while its last hooks run.
    bool alive() const { return isAlive; }
    /// Whether routines of it may run. Those of a component end when its object becomes inactive.
    virtual bool mayWork() const { return true; }
    /// The scene that it belongs to, seen as something that can sleep. Then its routines stand still, and its holds do
    /// not count.
    Home home() const { return ownHome; }
    bool asleep() const { return ownHome.asleep(); }
    /// What the log calls it.
    virtual std::string title() const { return "scope " + std::to_string(ownNumber); }

    void stopRoutines();
    /// Stops only the routines that end when their owner becomes inactive.
    void stopActiveRoutines();

    /// The owner of this number; null once it is gone.
    static Owner* find(Number number) {
        const Slot& slot = slots[number & slotMask];
        return slot.number == number ? slot.owner : nullptr;
    }

    /// How many owners there are now: for tests that look for what is left over.
    static size_t living();

    /// All owners, and the frames of routines with them, live in one pool: what has died gives its memory to the next
    /// newcomer of its size. So there is no pool to return an object to, and none that comes back with old values.
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

protected:
    /// From here on it is gone for everybody; its destructor may follow much later. Its routines are stopped next.
    void vanish();
    /// Lets numbers lead to what has vanished while its last hooks run, so that it still sees itself.
    void appear(bool visible) { slots[ownNumber & slotMask].number = visible ? ownNumber : 0; }
    /// Gives it another home, and all routines that it owns with it.
    void moveTo(Home home);

private:
    friend class RoutineState;

    // The low bits of a number are its slot, so that a number finds its owner without a search.
    struct Slot {
        Owner* owner = nullptr;
        Number number = 0;
    };
    static constexpr int slotBits = 24;
    static constexpr Number slotMask = (Number(1) << slotBits) - 1;
    static Slot* slots;

    Number ownNumber;
    bool isAlive = true;
    Home ownHome = Home::current();
    /// By number, because a routine that ends together with others may be gone before its turn.
    std::vector<Number> routines;
};

/// An owner without a body. As a member or a local of a routine it bounds what was started, subscribed or held for it.
/// A class that derives from it and has members which its routines touch calls `end()` in its destructor.
class Scope : public Owner {
public:
    void end();
};

struct GoneError : std::runtime_error {
    GoneError() : runtime_error("used a handle whose target is gone") {}
};

/// A weak reference of eight bytes: reads as null once its target is gone. Keep this, never a pointer, beyond the
/// current call. It needs only a forward declaration of T. Following an empty one throws, so a mistake ends one call
/// and not the game.
template <class T> class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(const T* target) : target(target ? target->number() : 0) {}
    Handle(const T& target) : target(target.number()) {}

    T* get() const { return static_cast<T*>(Owner::find(target)); }
    T& operator*() const { return *checked(); }
    T* operator->() const { return checked(); }
    explicit operator bool() const { return Owner::find(target) != nullptr; }
    bool operator==(const Handle& other) const { return Owner::find(target) == Owner::find(other.target); }
    /// The number of what it was set to, also when that is gone.
    Number number() const { return target; }

private:
    T* checked() const {
        if (T* found = get()) return found;
        throw GoneError();
    }

    Number target = 0;
};
