#include "engine/interface/screen.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/interface/interface.h"

namespace ui {
Screen::Screen(Interface& i, const std::string& name, const ValueType& model, void* data)
    : interface(i), name(name), scope{&model, data, nullptr}, ready(i.templates.ready(name, model, i.kit)) {
    root = ready.root->build(i.kit, nullptr);
    root->owner = this;
    root->show = false;
}

Screen::~Screen() { interface.remove(*this); }

void Screen::show() {
    if (!checked) check();
    checked = root->show = true;
    interface.raise(*this);
}

void Screen::hide() { root->show = false; }

void Screen::check() const {
    for (const Blueprint::Sends& s : ready.sends) {
        const auto found = listeners.find(s.event);
        if (found == listeners.end()) throw ContentError(s.place + ": nobody listens to '" + s.event + "'");
        const ValueType* record = found->second.record;
        if (record && std::find(s.records.begin(), s.records.end(), record) == s.records.end())
            throw ContentError(s.place + ": '" + s.event + "' does not bring what its listener wants");
    }
    for (const auto& [event, listener] : listeners)
        if (std::none_of(ready.sends.begin(), ready.sends.end(), [&, &event = event](auto& s) { return s.event == event; }))
            throw ContentError(name + ": nothing sends '" + event + "'");
}

void Screen::listen(const std::string& event, std::function<void()> call) {
    listeners[event] = {nullptr, [call = std::move(call)](void*) { call(); }};
}

void Screen::send(const std::string& event, Widget& from) {
    const auto found = listeners.find(event);
    if (found == listeners.end()) return;
    const Listener listener = found->second;
    const DataScope* s = &from.scope();
    while (listener.record && s && s->type != listener.record) s = s->outer;
    interface.post(*this, [listener, data = s ? s->data : nullptr, place = name + ", event '" + event + "'"] {
        guarded([&] { return place; }, [&] { listener.call(data); });
    });
}

void Screen::refresh() { root->refresh(scope); }

Widget& Screen::named(const std::string& widget) {
    Widget* w = widget.empty() ? root.get() : root->find(widget);
    if (!w) throw ContentError(name + " has no widget '" + widget + "'");
    return *w;
}

void Screen::play(const std::string& widget, const std::string& motion) { named(widget).start(motion); }
bool Screen::settle(const std::string& widget) { return named(widget).settle(); }
}  // namespace ui
