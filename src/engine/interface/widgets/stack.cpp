/*
 * Sets the vertical positions of named widgets from all awake screens, so that they form one
 * column. The members are looked up again only when the number of shown screens has changed. Each
 * step then walks them from the top and hands the first free height on to the next one.
 */
#include "engine/interface/widgets/stack.h"

#include <algorithm>

#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/screen.h"

namespace ui {

static const RegisterWidget<Stack> registered("stack");

void Stack::fields(Fields& f) {
    Widget::fields(f);
    f("stack", stack);
}

void Stack::findMembers() {
    members.clear();
    for (const std::string& name : stack)
        for (Screen* screen : kit->interface.awake())
            if (Widget* found = screen->root->find(name)) members.emplace_back(*found);
}

/// What is on its way out still takes its room.
static bool takesRoom(const Widget* widget) {
    while (widget && widget->visible()) widget = widget->parent;
    return !widget;
}

void Stack::step(float seconds) {
    constexpr float pace = 12, close = 0.5f;
    const unsigned shown = kit->interface.shown();
    if (std::exchange(screensSeen, shown) != shown) findMembers();
    float free = pos.y;
    for (const Handle<Widget>& member : members) {
        if (!member) continue;
        // A member that takes no room stays at 0. When it appears, it thus has no spare room above
        // it and gets its place at once.
        const float before = std::exchange(member->pos.y, 0);
        if (!takesRoom(member.get())) continue;
        const float spare = before - free;
        // At 60 frames a second, a fifth of the way: from 100 towards 40 it goes to 88. The last
        // half unit is jumped, or it would never arrive.
        member->pos.y = spare > close ? before - spare * std::min(1.f, seconds * pace) : free;
        if (member->pos.y != before) {
            member->arrange(member->box.movedBy({0, member->pos.y - before}));
            kit->isChanged = true;
        }
        // Counted from where the member is now, not from where it glides to, so that the next one
        // does not overlap it on the way.
        free = member->pos.y + member->box.size().y + column;
    }
}

}  // namespace ui
