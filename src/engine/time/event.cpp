/*
 * Keeps handlers and waiting routines in one shared list, which is copied before a change if a
 * raise is still walking through it. Handlers have a call and an owner, routines only a waker.
 */
#include "engine/time/event.h"

#include "engine/base/log.h"

EventBase::~EventBase() {
    if (subscribers)
        for (const Subscriber& s : *subscribers) s.waker.wakeSoon();
}

EventBase::List& EventBase::changing() {
    // The count is 0 before the first subscriber and above 1 during a raise; both need a new list.
    if (subscribers.use_count() != 1)
        subscribers = subscribers ? std::make_shared<List>(*subscribers) : std::make_shared<List>();
    std::erase_if(*subscribers,
                  [](const Subscriber& s) { return s.call ? !Owner::find(s.owner) : !s.waker.waiting(); });
    return *subscribers;
}

void EventBase::subscribe(const Owner& owner, const Key& key, std::function<void(void*)> call) {
    unsubscribe(owner, key);
    // The unsubscribe above went through changing, so the list exists here and is unshared.
    subscribers->push_back({owner.number(), key, std::move(call), {}});
}

void EventBase::unsubscribe(const Owner& owner, const Key& key) {
    std::erase_if(changing(), [&](const Subscriber& s) { return s.call && s.owner == owner.number() && s.key == key; });
}

void EventBase::unsubscribe(const Owner& owner) {
    std::erase_if(changing(), [&](const Subscriber& s) { return s.call && s.owner == owner.number(); });
}

void EventBase::raise(void* arguments) {
    // A handler removed during the raise is still called this time, unless its owner is gone.
    auto snapshot = subscribers;
    if (!snapshot) return;
    for (const Subscriber& s : *snapshot) {
        if (!s.call) s.waker.wake();
        else if (const Owner* owner = Owner::find(s.owner)) {
            Home::Stay here(owner->home());
            guarded([&] { return "event handler of " + owner->title(); }, [&] { s.call(arguments); });
        }
    }
}

Wait EventBase::next() {
    return {.arm =
                [](const Wait& wait, const Waker& waker) {
                    static_cast<EventBase*>(wait.source)->changing().push_back({0, {}, {}, waker});
                },
            .source = this};
}
