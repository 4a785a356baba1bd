/*
 * Holds what widgets have in common: following the model, taking their place, moving, drawing and
 * reacting. refresh() goes down the tree, applies bindings whose stamps have changed and marks
 * what has to be placed again. measure() and arrange() then skip the parts that are neither dirty
 * nor given other room, stepAll() advances the running motions, and drawAll() draws with their
 * pose. In the other direction, hit() finds the widget under a point, and activate() and tell()
 * write to the model before they send an event.
 */
#include "engine/interface/widget.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/interface/blueprint.h"
#include "engine/interface/interface.h"
#include "engine/interface/screen.h"

namespace ui {
static const RegisterWidget<Widget> registered("");

std::map<std::string, WidgetKind>& WidgetKind::all() {
    // Made at the first call, so that widgets can register during static initialization, whichever
    // source file comes first.
    static std::map<std::string, WidgetKind> kinds;
    return kinds;
}

void Widget::fields(Fields& f) {
    f("name", name);
    f("show", show);
    f("enabled", enabled);
    f("selected", selected);
    f("solid", solid);
    f("clip", clip);
    f("alpha", alpha);
    f("at", at);
    f("anchor", anchor);
    f("pivot", pivot);
    f("pos", pos);
    f("size", size);
    f("inset", inset);
    f("pad", pad);
    f("bleed", bleed);
    f("row", row);
    f("column", column);
    f("gap", gap);
    f("grid", grid);
    f("cell", cell);
    f("grow", grow);
    f("place", place);
    f("justify", justify);
    f("tap", tap);
    f("change", change);
    f("key", key);
    f("tip", tip);
    f("motion", motion);
    f("idle", idle);
    f("play", play);
    f("cue", cue);
    f("by", by);
    f("selection", selection);
    f("sort", sort);
    f("filter", filter);
}

Widget::~Widget() {
    if (kit) kit->interface.forget(*this);
}

void Widget::changed() {
    // The result is not needed: an unknown motion throws here already, not only when it is to
    // start.
    for (const std::string* name : {&motion, &idle, &play})
        if (!name->empty()) kit->theme.motion(*name);
    if (at.find_first_not_of("-abcdefghijklmnopqrstuvwxyz") != std::string::npos) throw ContentError("no place is called '" + at + "'");
    const auto has = [&](const char* word) { return at.find(word) != std::string::npos; };
    // Each axis is worked out by itself. "top-right" gives 1 across and 0 down; "top" alone is
    // centred across; "top-fill" fills the width and stays at the top. An empty `at` fills both
    // ways. An explicit anchor or pivot goes before the words.
    for (int axis = 0; axis < 2; ++axis) {
        const bool low = has(axis ? "top" : "left"), high = has(axis ? "bottom" : "right"),
                   fills = at.empty() || (has("fill") && !low && !high);
        const float a = low || at.empty() ? 0.f : high ? 1.f : .5f;
        anchorMin[axis] = anchor.x >= 0 ? anchor[axis] : fills ? 0 : a;
        anchorMax[axis] = anchor.x >= 0 ? anchor[axis + 2] : fills ? 1 : a;
        hold[axis] = pivot.x >= 0 ? pivot[axis] : a;
    }
}

// --- Following the model ---

void Widget::refresh(const DataScope& outer) {
    // The pointer outlives this call, since tell() and activate() read through it later. The scope
    // has to stay where it is; those of this class are the members `own` and `item`.
    seen = &outer;
    bool there = true;
    if (blueprint->data) {
        const ValueType& type = blueprint->data->type();
        void* data = blueprint->data->in(outer);
        const bool optional = type.kind == ValueType::Kind::Optional;
        if (optional && data) data = insideOf(type, data);
        // When the data is null, the bindings are left alone and the widget counts as not shown.
        own = {optional ? type.element : &type, data, &outer};
        seen = &own;
        there = data;
    }
    bool fresh = false;
    if (there) {
        // The stamps run parallel to the blueprint's bindings. While a model's value stays the
        // same, its binding is not applied, so it does not overwrite what the widget holds.
        for (size_t i = 0; i < stamps.size(); ++i) {
            const uint64_t now = blueprint->bindings[i].stamp(*seen, kit->texts);
            if (now == stamps[i]) continue;
            stamps[i] = now;
            blueprint->bindings[i].apply(*seen, this, kit->texts);
            fresh = true;
        }
    }
    if (fresh) {
        // Waits until all bindings are applied, so that changed() does not see new values mixed
        // with old ones.
        guarded([&] { return blueprint->place; }, [&] { changed(); });
        invalidate();
        // The first cue is only remembered; a later, different one plays the motion. renew() sets
        // lastCue back to 0, so a reused widget does not play because its new item has another
        // cue.
        if (const uint64_t now = std::hash<std::string>()(cue); now != lastCue) {
            if (lastCue && !play.empty()) start(play);
            lastCue = now;
        }
    }
    if ((show && there) != present) appear(show && there);
    // The children of a widget that is gone or on its way out keep what they showed last.
    if (!present) return;
    if (blueprint->each) return refreshRows(*seen);
    for (auto& c : children) c->refresh(*seen);
}

void Widget::reread() {
    changed();
    for (auto& c : children) c->reread();
    invalidate();
}

void Widget::renew() {
    lastCue = 0;
    // Motions that repeat go on; the others belonged to what the widget showed before.
    std::erase_if(runs, [](const Run& r) { return !r.motion->repeat; });
    for (auto& c : children) c->renew();
}

void Widget::refreshRows(const DataScope& scope) {
    const ValueType& list = blueprint->each->type();
    void* items = blueprint->each->in(scope);
    bool ordered = false;
    // If sorting or filtering fails, `ordered` stays false and both are cleared, so that the next
    // refresh does not meet the same error.
    guarded([&] { return blueprint->place; }, [&] { order.update(list, items, sort, filter, kit->texts), ordered = true; });
    if (!ordered) sort.clear(), filter.clear();
    if (rowCount != order.size()) rowCount = order.size(), invalidate();
    // There are widgets for the rows in sight only: child i shows item order[first + i].
    const auto [first, count] = rowsInSight(order.size());
    if (children.size() != count) invalidate();
    while (children.size() > count) children.pop_back();
    while (children.size() < count) children.push_back(blueprint->item->build(*kit, this));
    auto all = items ? list.items(items) : std::vector<ValueType::Item>();
    const Fields::Field* key = by.empty() || !count ? nullptr : &fieldNamed(list.element->fields(), by);
    for (size_t i = 0; i < count; ++i) {
        char* data = static_cast<char*>(all[order[first + i]].value);
        if (const uint64_t now = key ? stampOf(*key->type, data + key->offset) : 0; now != children[i]->itemKey) {
            // Looks from i on, because the widgets before it already have their items. When A, B,
            // C become C, A, B, the first swap gives C, B, A and the second C, A, B, and no widget
            // has to start anew.
            const auto same = std::find_if(children.begin() + long(i), children.end(), [&](auto& c) { return c->itemKey == now; });
            // If no widget had this item, the one at hand takes it over. Unless it recycles, it
            // counts as not present, so that the refresh below lets it appear.
            if (same != children.end()) std::swap(children[i], *same);  // an item keeps its widget when others come and go
            else children[i]->renew(), children[i]->itemKey = now, children[i]->present = recycles() && children[i]->present;
            invalidate();
        }
        Widget& row = *children[i];
        row.item = {list.element, data, &scope};
        // Compared as text, which is how activate() stores the selection.
        const bool now = key && textOf(*key->type, data + key->offset) == selection;
        if (now != row.chosen) row.chosen = now, kit->changed = true;
        row.refresh(row.item);
    }
}

void Widget::tell(const void* property) {
    // The new stamp is taken at once; otherwise the next refresh would see the widget's own change
    // as one of the model and apply it back. The event goes out after this, so its handler finds
    // the new value.
    for (size_t i = 0; i < stamps.size(); ++i)
        if (blueprint->bindings[i].write(*seen, this, property)) stamps[i] = blueprint->bindings[i].stamp(*seen, kit->texts);
    kit->changed = true;
    if (!change.empty()) screen()->send(change, *this);
}

Widget* Widget::find(std::string_view wanted) {
    if (name == wanted) return this;
    for (auto& c : children)
        if (Widget* w = c->find(wanted)) return w;
    return nullptr;
}

// --- Placing ---

void Widget::invalidate() {
    // Goes up to the root, because arrange() stops at a widget that is clean and keeps its box,
    // and would not reach this one.
    for (Widget* w = this; w; w = w->parent) w->dirty = true;
    if (kit) kit->changed = true;
}

Vector2 Widget::measure(float width) {
    if (size.x > 0 && size.y > 0) return size;
    // The result holds for one width. arrange() clears `dirty`, not this method, so until then a
    // dirty widget is measured anew at each call.
    if (!dirty && width == measuredFor) return measured;
    measuredFor = width;
    if (size.x > 0) width = size.x;
    Vector2 need(0);
    const Vector2 padding(pad.x + pad.z, pad.y + pad.w);
    int count = 0;
    for (auto& c : children) {
        if (!c->visible()) continue;
        ++count;
        if (grid) continue;
        // A width of 0 means that there is no limit.
        const Vector2 m = c->measure(width > 0 ? width - padding.x : 0);
        // Along the direction the sizes add up, across it the largest counts. Children without a
        // direction lie over each other, so each needs its size and its distance from the edges:
        // 40 wide at pos 10 needs 50.
        if (row >= 0) need = {need.x + m.x, std::max(need.y, m.y)};
        else if (column >= 0) need = {std::max(need.x, m.x), need.y + m.y};
        else
            for (int a = 0; a < 2; ++a)
                need[a] =
                    std::max(need[a], m[a] + (c->anchorMin[a] == c->anchorMax[a] ? std::abs(c->pos[a]) : c->inset[a] + c->inset[a + 2]));
    }
    if (grid) {
        // Rounded up to whole rows: 7 children in 3 columns take (7 + 2) / 3 = 3 rows, with 2 gaps
        // between them.
        const float rows = float((count + grid - 1) / grid), n = float(grid);
        need = {cell.x * n + gap.x * (n - 1), cell.y * rows + gap.y * std::max(0.f, rows - 1)};
    } else if (count > 1) {
        // `row` and `column` are a direction and its gap in one; a negative one is off and must
        // not count as a gap.
        need += Vector2(std::max(row, 0.f), std::max(column, 0.f)) * float(count - 1);
    }
    need = glm::max(need + padding, content(std::max(width, 0.f)));
    return measured = {size.x > 0 ? size.x : need.x, size.y > 0 ? size.y : need.y};
}

Box Widget::anchored(const Box& p) {
    Box b;
    // A widget that fills the width is measured for what the insets leave of it, as its height may
    // depend on that; any other gets its natural width.
    const Vector2 want = measure(anchorMin.x == anchorMax.x ? 0 : (p.max.x - p.min.x) * (anchorMax.x - anchorMin.x) - inset.x - inset.z);
    for (int a = 0; a < 2; ++a) {
        const float from = glm::mix(p.min[a], p.max[a], anchorMin[a]), to = glm::mix(p.min[a], p.max[a], anchorMax[a]);
        const bool fills = anchorMin[a] != anchorMax[a];
        // From the right or bottom, `pos` counts inwards. In a parent from 0 to 200, a widget 40
        // wide at "right" with pos 10 goes from 200 - 10 - 40 = 150 to 190.
        b.min[a] = fills ? from + inset[a] : from + (anchorMin[a] > .75f ? -1.f : 1.f) * pos[a] - hold[a] * want[a];
        b.max[a] = fills ? to - inset[a + 2] : b.min[a] + want[a];
    }
    return b;
}

void Widget::arrange(const Box& to) {
    // Skips the whole tree below, which is why a change has to go through invalidate().
    if (!dirty && box == to) return;
    box = to;
    arrangeChildren({box.min + Vector2(pad.x, pad.y) - scrolled(), box.max - Vector2(pad.z, pad.w) - scrolled()});
    dirty = false;
}

void Widget::arrangeChildren(const Box& inner) {
    if (grid) {
        // Without a cell width the columns share the room: 320 with 3 columns and gaps of 10 gives
        // (320 - 20) / 3 = 100 each.
        const float width = cell.x > 0 ? cell.x : (inner.size().x - gap.x * float(grid - 1)) / float(grid);
        int i = 0;
        for (auto& c : children) {
            if (!c->visible()) continue;
            const Vector2 to = inner.min + Vector2(float(i % grid), float(i / grid)) * (Vector2(width, cell.y) + gap);
            c->arrange({to, to + Vector2(width, cell.y)});
            ++i;
        }
        return;
    }
    if (row < 0 && column < 0) {
        // One that bleeds gets the whole box, so neither padding nor scrolling applies to it.
        for (auto& c : children)
            if (c->visible()) c->arrange(c->anchored(c->bleed ? box : inner));
        return;
    }
    const int m = column >= 0, x = 1 - m;  // along and across
    const float space = std::max(row, column);
    // Starts one gap below zero, since each child adds one and there is none after the last.
    float used = -space, grows = 0;
    std::vector<Vector2> sizes;
    for (auto& c : children) {
        if (!c->visible()) continue;
        sizes.push_back(c->measure(m || c->grow > 0 ? inner.size().x : 0));
        // Those that grow start from nothing, so that their shares follow `grow` alone and not
        // their content.
        if (c->grow > 0) sizes.back()[m] = 0;
        used += sizes.back()[m] + space;
        grows += c->grow;
    }
    // With 300 of room, gaps of 10, one child of 70 and two that grow by 1 and 2, 90 are used; the
    // spare 210 become 70 and 140. When nothing grows, `justify` places the spare room instead.
    const float spare = std::max(0.f, inner.size()[m] - used);
    const auto share = [](Place p) { return p == Place::end ? 1.f : p == Place::center ? .5f : 0.f; };
    float pen = inner.min[m] + (grows > 0 ? 0 : spare * share(justify));
    size_t i = 0;
    for (auto& c : children) {
        if (!c->visible()) continue;
        const Vector2 s = sizes[i++];
        Box b;
        b.min[m] = pen;
        b.max[m] = pen + s[m] + (c->grow > 0 ? spare * c->grow / grows : 0);
        // A child with a size of its own is not stretched across: by default it is centred in a
        // row and stands at the left in a column.
        const bool fixed = c->size[x] > 0 || c->place != Place::stretch;
        const float part = c->place != Place::stretch ? share(c->place) : m ? 0.f : .5f;
        b.min[x] = inner.min[x] + (fixed ? (inner.size()[x] - s[x]) * part : 0);
        b.max[x] = fixed ? b.min[x] + s[x] : inner.max[x];
        c->arrange(b);
        pen = b.max[m] + space;
    }
}

// --- Moving ---

void Widget::appear(bool here) {
    present = here;
    const auto old = std::find_if(runs.begin(), runs.end(), [](const Run& r) { return r.shows; });
    // Turned round after 0.1 of 0.3 seconds, the new run starts at 0.2, which is the same pose
    // seen backwards. A run that was still waiting for its stagger counts as 0.
    const float turned = old == runs.end() ? -1 : old->motion->seconds - std::max(0.f, old->time);  // it turns round where it is
    if (old != runs.end()) runs.erase(old);
    else if (here)
        for (auto& c : children) c->renew(), c->present = false;  // they appear, too
    invalidate();
    if (motion.empty()) return;
    const Motion& m = kit->theme.motion(motion);
    // Later rows start at a negative time: the third with a stagger of 0.05 at -0.1. pose() holds
    // the first pose until 0. Leaving, or turning round, does not wait.
    size_t row = 0;
    if (m.stagger > 0 && parent)
        while (row < parent->children.size() && parent->children[row].get() != this) ++row;
    runs.push_back({&m, turned >= 0 ? turned : here ? -m.stagger * float(row) : 0, !here, true});
}

bool Widget::leaving() const {
    return std::any_of(runs.begin(), runs.end(), [](const Run& r) { return r.shows && r.backwards; });
}

void Widget::start(const std::string& name) {
    const Motion* m = &kit->theme.motion(name);
    // Starting a motion again begins it anew instead of adding it twice. The runs that show or
    // hide the widget are left alone.
    std::erase_if(runs, [&](const Run& r) { return r.motion == m && !r.shows; });
    runs.push_back({m, 0, false, false});
}

bool Widget::settle() {
    // Ends at once what would end by itself, and so also finishes a widget that is leaving.
    bool moved = std::erase_if(runs, [](const Run& r) { return !r.motion->repeat; });
    for (auto& c : children) moved |= c->settle();
    if (moved) invalidate();
    return moved;
}

void Widget::stepAll(float real, float game) {
    if (!visible()) return;
    if (!runs.empty()) {
        kit->changed = true;
        const bool was = leaving();
        for (Run& r : runs) r.time += r.motion->timeline == Timeline::Game ? game : real;
        std::erase_if(runs, [](const Run& r) { return !r.motion->repeat && r.time >= r.motion->seconds; });
        // Once it has left, the layout has to be made again without it.
        if (was && !leaving()) invalidate();
    }
    // Any run that repeats counts as the idle one, so it is not started a second time.
    if (!idle.empty() && present && std::none_of(runs.begin(), runs.end(), [](const Run& r) { return r.motion->repeat; })) start(idle);
    if (idle.empty()) std::erase_if(runs, [](const Run& r) { return r.motion->repeat; });
    step(real);
    for (auto& c : children) c->stepAll(real, game);
}

Displacement Widget::pose() const {
    Displacement pose{.alpha = alpha};
    // The runs add up in the order in which they began. One that goes backwards is read from its
    // end, and times before the start count as 0.
    for (const Run& r : runs) pose = pose.after(r.motion->at(std::max(0.f, r.backwards ? r.motion->seconds - r.time : r.time)));
    return pose;
}

// --- Drawing ---

void Widget::drawAll(Painter& p, State inherited) {
    if (!visible() || alpha <= 0) return;
    State state = inherited;
    // What cannot be tapped or chosen passes on the state from above, so that a label looks like
    // the button it is in. For the others pressed goes before selected, and selected before
    // hovered.
    if (!enabled) state = Disabled;
    else if (selected || chosen || tappable()) state = pressed ? Pressed : selected || chosen ? Selected : hovered ? Hover : inherited;
    const auto inside = [&] {
        for (auto& c : children) c->drawAll(p, state);
    };
    const auto all = [&] {
        // The widget itself is drawn first and lies below its children; `clip` cuts only these.
        draw(p, state);
        if (clip) p.clipped(box, inside);
        else inside();
    };
    if (runs.empty() && alpha == 1) all();
    else p.displaced(pose(), box, all);
}

// --- Reacting ---

bool Widget::tappable() const {
    // The rows of a list with `by` can be tapped without an event of their own, because a tap
    // selects them.
    return !tap.empty() || reacts() || (blueprint && blueprint->set) || (parent && !parent->by.empty() && parent->blueprint->each);
}

void Widget::activate() {
    if (!usable()) return;
    // The tap event comes last, so that its handler finds the value already set and the selection
    // already made.
    tapped();
    if (blueprint->set)
        if (void* value = blueprint->set->in(*seen)) readValue(blueprint->set->type(), value, blueprint->setTo);
    if (parent && !parent->by.empty() && item.data) {
        const Fields::Field& key = fieldNamed(item.type->fields(), parent->by);
        parent->selection = textOf(*key.type, static_cast<char*>(item.data) + key.offset);
        parent->tell(&parent->selection);
    }
    if (!tap.empty()) screen()->send(tap, *this);
}

Widget* Widget::hit(Vector2 point, const std::function<bool(const Widget&)>& wanted) {
    // Asks `present`, so a widget that is leaving can still be seen but no longer hit. Being not
    // solid rules out the children, too.
    if (!present || !solid || alpha <= 0 || (clip && !box.contains(point))) return nullptr;
    // Backwards, because later children are drawn above earlier ones. They are asked before the
    // own box is tested, since without `clip` they may reach beyond it.
    for (size_t i = children.size(); i-- > 0;)
        if (Widget* w = children[i]->hit(point, wanted)) return w;
    return box.contains(point) && wanted(*this) ? this : nullptr;
}
}  // namespace ui
