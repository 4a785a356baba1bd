/*
 * Gives each owner a slot in one table and a number made of a rising serial and that slot. A
 * reused slot gets a new serial, so an old number no longer matches and leads to null. Neither the
 * table nor the pool has a lock: owners must come and go on one thread.
 */
#include "engine/base/owner.h"

#include <algorithm>
#include <memory_resource>

#include "engine/time/routine.h"

static constinit size_t slotCount = 0;
static constinit Number lastSerial = 0;

/// Never freed, so that static owners may die in any order.
static std::vector<Number>& freeSlots() {
    static auto& instance = *new std::vector<Number>;
    return instance;
}

constinit Owner::Slot* Owner::slots = nullptr;

static std::pmr::memory_resource& pool() {
#if defined(__SANITIZE_ADDRESS__) || __has_feature(address_sanitizer)
    return *std::pmr::new_delete_resource();  // so that it sees each object by itself
#else
    static auto& instance = *new std::pmr::unsynchronized_pool_resource;
    return instance;
#endif
}

void* Owner::operator new(size_t size) { return pool().allocate(size); }
void Owner::operator delete(void* memory, size_t size) { pool().deallocate(memory, size); }

Owner::Owner() {
    if (freeSlots().empty()) {
        constexpr size_t forLargeBattle = 1 << 15;  // to double them takes a few milliseconds
        // 32768 slots at first, then twice as many each time; 2^23 is the most, since 2^24 exceeds
        // the mask.
        size_t larger = std::max(forLargeBattle, slotCount * 2);
        if (larger > slotMask) throw std::runtime_error("too many objects");
        Slot* grown = new Slot[larger];
        std::copy(slots, slots + slotCount, grown);
        delete[] std::exchange(slots, grown);
        for (size_t slot = larger; slot-- > std::max<size_t>(1, slotCount);)
            freeSlots().push_back(slot);  // 0 stays nobody's
        slotCount = larger;
    }
    Number slot = freeSlots().back();
    freeSlots().pop_back();
    // The first owner gets serial 1 and slot 1: 1 << 24 | 1 = 16777217.
    ownNumber = ++lastSerial << slotBits | slot;
    slots[slot] = {this, ownNumber};
}

Owner::~Owner() {
    // Its number leads nowhere before its routines are stopped.
    vanish();
    stopRoutines();
    slots[ownNumber & slotMask] = {};
    freeSlots().push_back(ownNumber & slotMask);
}

// Slot 0 is never given out, so it counts as neither living nor free.
size_t Owner::living() { return slotCount ? slotCount - 1 - freeSlots().size() : 0; }

void Owner::vanish() {
    isAlive = false;
    appear(false);
}

void Owner::moveTo(Home home) {
    ownHome = home;
    for (Number number : routines)
        if (auto* routine = static_cast<RoutineState*>(find(number))) routine->moveTo(home);
}

void Owner::stopRoutines() {
    // Empties the list before stopping, so that the loop does not depend on what a routine does to
    // it.
    for (Number number : std::exchange(routines, {}))
        if (auto* routine = static_cast<RoutineState*>(find(number))) routine->stop();
}

void Owner::stopActiveRoutines() {
    for (Number number : std::vector(routines)) {
        auto* routine = static_cast<RoutineState*>(find(number));
        if (routine && !routine->evenInactive) routine->stop();
    }
}

void Scope::end() {
    vanish();
    stopRoutines();
}
