/*
 * Builds the widgets of a template, refreshes them from a model and carries their events to
 * listeners. show() builds the tree if there is none and opens it with the interface; hide() only
 * clears flags, so the root outlives that call. The calls that take a widget's name go through
 * widget(), which lays out first, gives null while there is no root and throws for an unknown
 * name.
 */
#include "engine/interface/screen.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/interface/hands.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/widgets/widget.h"
#include "engine/time/routine.h"

namespace ui {

// ScreenOf passes the address of a model that is not constructed yet, so `data` may be stored here
// but not read.
Screen::Screen(std::string name, const ValueType& model, void* data)
    : name(std::move(name)), model(&model), scope{&model, data, nullptr} {}

Screen::~Screen() {
    // show() sets `interface` before it builds the root, so where there is a root the pointer is
    // set.
    if (root) interface->close(*this);
}

void Screen::show(Interface& i) {
    interface = &i;
    if (!root) root = built(i.kit());
    isWanted = true;
    root->show = isOpen();
    i.open(*this);
}

void Screen::hide() {
    isWanted = false;
    if (root) root->show = false;
}

std::unique_ptr<Widget> Screen::built(Kit& kit) {
    const ScreenTemplates::Ready& ready = kit.templates.ready(name, *model, kit);
    for (const ScreenTemplates::Sends& sends : ready.sends) {
        auto found = listeners.find(sends.event);
        if (found == listeners.end())
            throw std::runtime_error(sends.place + ": nobody listens to '" + sends.event + "'");
        const ValueType* record = found->second.record;
        // send() relies on this check: without it, the search for the record could run past the
        // outermost scope.
        if (record && !std::ranges::count(sends.records, record))
            throw std::runtime_error(sends.place + ": '" + sends.event + "' does not bring what its listener wants");
    }
    for (auto& [event, listener] : listeners)
        if (!std::ranges::count(ready.sends, event, &ScreenTemplates::Sends::event))
            throw std::runtime_error(name + ": nothing sends '" + event + "'");
    isModal = ready.isModal;
    layer = ready.layer;
    auto widget = ready.root->build(kit, nullptr);
    widget->owner = this;
    return widget;
}

void Screen::refresh() {
    root->show = isOpen();
    root->refresh(scope);
}

void Screen::send(const std::string& event, Widget& from) {
    if (!isOpen()) return;  // another finger was faster
    const Listener& listener = listeners.at(event);
    const DataScope* place = &from.scope();
    while (listener.record && place->type != listener.record) place = place->outer;
    // with() copies the record now, so later changes to the model do not reach the listener. The
    // closure holds copies and not `this`, because the listener may destroy the screen.
    interface->post(*this, [call = listener.with(place->data), place = name + ", event '" + event + "'"] {
        guarded([&] { return place; }, call);
    });
}

Widget* Screen::widget(const std::string& wanted) const {
    if (!root) return nullptr;
    interface->layOut();  // rows are those of the model as it is now, and what is about to appear has begun to
    Widget* found = wanted.empty() ? root.get() : root->findPath(wanted);
    if (!found) {
        interface->layOut();  // a row that was out of sight has been scrolled to, and is made only now
        found = root->findPath(wanted);
    }
    if (!found) throw std::runtime_error(name + " has no widget '" + wanted + "'");
    return found;
}

Wait Screen::play(const std::string& name, const std::string& motion) {
    Widget* found = widget(name);
    if (!found) return nextFrame();
    const Motion& started = found->start(motion);
    const Wait end = seconds(started.seconds).unlessGone(*found);
    // For a motion on the Real timeline the wait counts real time as well, so that both end
    // together.
    return started.timeline == Timeline::Real ? end.inRealTime() : end;
}

bool Screen::settle(const std::string& name) {
    Widget* found = widget(name);
    return found && found->settle();
}

void Screen::reveal(const std::string& name) {
    Widget* found = widget(name);
    if (!found) return;
    // Each ancestor is asked, from the inside out, because areas that scroll may be nested.
    for (Widget* above = found->parent; above; above = above->parent) above->reveal(found->box);
}

void Screen::scroll(const std::string& name, float notches) {
    if (Widget* found = widget(name)) found->wheel(notches);
}

void Screen::focus(const std::string& name) {
    if (Widget* found = widget(name)) interface->hands().focusOn(found);
}

}  // namespace ui
