/*
 * Holds what all widgets share: their properties, the way they follow the data, rows of lists,
 * search and taps. `refresh` runs down the tree: a widget enters its record, applies the bindings
 * whose stamps have changed, decides whether it is there, and only then goes on to its rows or
 * children. The other way, `tell` and `activate` write into the model and send events to the
 * screen. Widgets keep pointers to the scopes they were refreshed with, so those have to live on
 * between refreshes.
 */
#include "engine/interface/widgets/widget.h"

#include <algorithm>
#include <sstream>

#include "engine/base/log.h"
#include "engine/input/keys.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/screen.h"
#include "engine/interface/templates/written.h"
#include "engine/interface/values.h"

namespace ui {

static const RegisterWidget<Widget> registered("");

std::map<std::string, WidgetKind>& WidgetKind::all() {
    // A static inside the function exists from the first call on, so kinds can register from any
    // source file before `main`, in whatever order those are initialised.
    static std::map<std::string, WidgetKind> kinds;
    return kinds;
}

void Widget::fields(Fields& f) {
    f("name", name);
    f("show", show);
    f("enabled", enabled);
    f("selected", selected);
    f("keyHint", keyHint);
    f("inFront", inFront);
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
    f("hold", hold);
    f("change", change);
    f("key", key);
    f("sound", sound);
    f("tip", tip);
    f("languages", languages);
    f("motion", motion);
    f("idle", idle);
    f("play", play);
    f("cue", cue);
    f("by", by);
    f("selection", selection);
    f("sort", sort);
    f("filter", filter);
    f("section", section);
}

std::string Widget::title() const { return blueprint ? blueprint->place : "widget"; }

std::vector<std::string> Widget::keys() const {
    std::vector<std::string> all;
    std::istringstream names(key);
    for (std::string name; names >> name;) all.push_back(keyFor(name));
    return all;
}

void Widget::changed() {
    // The motions are only looked up here, so that a wrong name is told when the properties are
    // set and not when the motion first plays.
    for (const std::string* name : {&motion, &idle, &play})
        if (!name->empty()) kit->theme.motion(*name);
    for (const std::string& name : keys())
        if (!isKey(name)) throw std::runtime_error("no key is called '" + name + "'");
    if (at.find_first_not_of("-abcdefghijklmnopqrstuvwxyz") != at.npos)
        throw std::runtime_error("no place is called '" + at + "'");
    auto says = [&](const char* word) { return at.find(word) != at.npos; };
    // Each axis is decided alone. "left-fill" gives 0 to 0 across and 0 to 1 down; "bottom" gives
    // the middle across and 1 down. An `anchor` or `pivot` whose first number is not negative
    // replaces this on both axes.
    for (int axis = 0; axis < 2; ++axis) {
        bool low = says(axis ? "top" : "left"), high = says(axis ? "bottom" : "right"),
             fills = at.empty() || (says("fill") && !low && !high);
        float point = low || at.empty() ? 0.f : high ? 1.f : 0.5f;
        anchorMin[axis] = anchor.x >= 0 ? anchor[axis] : fills ? 0 : point;
        anchorMax[axis] = anchor.x >= 0 ? anchor[axis + 2] : fills ? 1 : point;
        held[axis] = pivot.x >= 0 ? pivot[axis] : point;
    }
}

// Following the model.

void Widget::refresh(const DataScope& outer) {
    seen = &outer;
    // Without a record the bindings are not applied: there is nothing to read, and the widget
    // keeps its last content while it disappears.
    bool hasData = !blueprint->data || enterData(outer);
    if (hasData && applyBindings()) {
        guarded([&] { return title(); }, [&] { changed(); });
        invalidate();
        uint64_t now = std::hash<std::string>()(cue);
        // `lastCue` is 0 in a new or renewed widget, so its first cue plays nothing; only a later
        // change does.
        if (lastCue && now != lastCue && !play.empty()) start(play);
        lastCue = now;
    }
    bool isInLanguage = languages.empty() || std::ranges::count(languages, kit->texts.language);
    bool isCovered = inFront && !std::ranges::count(kit->interface.reachable(), screen());
    bool isWanted =
        show && !isCovered && hasData && isInLanguage && (!keyHint || kit->interface.showsKeysOf(*screen()));
    if (isWanted != isThere) appear(isWanted);
    // Whatever is not there is not refreshed, and neither is anything below it.
    if (!isThere) return;
    if (blueprint->each) return refreshRows();
    for (auto& child : children) child->refresh(*seen);
}

/// The children of the widget see another record from here on. False when there is none.
bool Widget::enterData(const DataScope& outer) {
    const ValueType& type = blueprint->data->type();
    void* data = blueprint->data->in(outer);
    bool isOptional = type.kind == ValueType::Kind::Optional;
    // An optional record is unwrapped, so that bindings see its fields directly; an empty one
    // leaves null, which hides the widget. The outer scope stays linked behind it.
    own = {isOptional ? type.element : &type, isOptional && data ? insideOf(type, data) : data, &outer};
    seen = &own;
    return own.data;
}

bool Widget::applyBindings() {
    bool isNew = false;
    stamps.resize(blueprint->bindings.size());
    for (size_t i = 0; i < stamps.size(); ++i) {
        uint64_t now = blueprint->bindings[i].stamp(*seen, kit->texts);
        // Equal stamps leave the property alone. This spares a new layout, and what the player
        // does to a control stays until the model's value changes.
        if (now == stamps[i]) continue;
        stamps[i] = now;
        blueprint->bindings[i].apply(*seen, this, kit->texts);
        isNew = true;
    }
    return isNew;
}

void Widget::reread() {
    guarded([&] { return title(); }, [&] { changed(); });
    for (auto& child : children) child->reread();
    invalidate();
}

void Widget::renew() {
    lastCue = 0;
    // Repeating motions go on; those that play once belonged to what it showed before.
    std::erase_if(runs, [](const Run& run) { return !run.motion->repeat; });
    for (auto& child : children) child->renew();
}

void Widget::tell(const void* property) {
    for (size_t i = 0; i < stamps.size(); ++i)
        if (blueprint->bindings[i].write(*seen, this, property))
            stamps[i] = blueprint->bindings[i].stamp(*seen, kit->texts);
    kit->isChanged = true;
    send(change);
}

void Widget::send(const std::string& event) {
    if (!event.empty()) screen()->send(event, *this);
}

Widget* Widget::find(std::string_view wanted) {
    // Itself first, then its children in depth: of several with the same name, the first one is
    // found.
    if (name == wanted) return this;
    for (auto& child : children)
        if (Widget* found = child->find(wanted)) return found;
    return nullptr;
}

Widget* Widget::findPath(std::string_view path) {
    const size_t end = path.find('/');
    // "Offers#2/Buy" is split into the name "Offers", the row "#2" and the rest "Buy", which is
    // then looked for inside that row.
    const std::string_view step = path.substr(0, end), name = step.substr(0, step.find_first_of("#="));
    Widget* found = find(name);
    if (found && name != step) found = found->findRow(step.substr(name.size()));
    return found && end != path.npos ? found->findPath(path.substr(end + 1)) : found;
}

// Rows.

/// "#2" is the third one, "=missile" the one with that key.
Widget* Widget::findRow(std::string_view which) {
    const std::string wanted(which.substr(1));
    if (!blueprint->each || (which[0] == '=' && by.empty())) return nullptr;
    const ValueType& item = *blueprint->each->type().element;
    size_t number = 0;
    auto isWanted = [&](const RowOrder::Line& line) {
        // Headers are passed over before this is called, so the number counts items only.
        if (which[0] == '#') return std::to_string(number++) == wanted;
        const Fields::Field& key = item.fields().named(by);
        return textOf(*key.type, key.in(lines.items[line.item].value)) == wanted;
    };
    for (size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].isHeader || !isWanted(lines[i])) continue;
        // For a line above those in sight this wraps to a huge number, fails the test below and
        // leads to `revealLine` as well. The row is then found by a later call.
        const size_t index = i - linesInSight().first;
        if (index < children.size()) return children[index].get();
        revealLine(i);
    }
    return nullptr;
}

void Widget::refreshRows() {
    const DataScope& around = *seen;
    const ValueType& list = blueprint->each->type();
    size_t before = lines.size();
    auto place = [&] {
        sort.clear();
        section.clear();
        filter.clear();
        return title();
    };  // a wrong wish is told once
    guarded(place, [&] { lines.update(list, blueprint->each->in(around), {sort, section, filter}, kit->texts); });
    if (lines.size() != before) invalidate();
    const Fields::Field* key = by.empty() ? nullptr : &list.element->fields().named(by);
    auto isSelected = [&](const RowOrder::Line& line) {
        return key && !selection.empty() && !line.isHeader &&
               textOf(*key->type, key->in(lines.items[line.item].value)) == selection;
    };
    bool isNewChoice = std::exchange(lastSelection, selection) != selection;
    // Only a new choice is scrolled to; otherwise the player could not scroll away from the chosen
    // row.
    if (isNewChoice)
        for (size_t i = 0; i < lines.size(); ++i)
            if (isSelected(lines[i])) revealLine(i);

    auto [first, count] = linesInSight();
    for (size_t i = 0; i < count; ++i) {
        const RowOrder::Line& line = lines[first + i];
        void* data = lines.items[line.item].value;
        uint64_t itemKey = key ? stampOf(*key->type, key->in(data)) : 0;
        Widget& row = takeRow(i, line.isHeader ? *blueprint->header : *blueprint->item, itemKey);
        // Has to be set before `refresh`, which keeps a pointer to it as the row's scope.
        row.item = {list.element, data, &around};
        bool isChosen = isSelected(line);
        if (isChosen != std::exchange(row.isChosen, isChosen)) {
            kit->isChanged = true;
            // Only a row that was there already plays it; one that has a `cue` leaves its motion
            // to that.
            if (isNewChoice && isChosen && row.isThere && row.cue.empty() && !row.play.empty()) row.start(row.play);
        }
        row.refresh(row.item);
    }
    // `takeRow` has moved the rows in use to the front, so the ones left over are at the end.
    if (children.size() > count) {
        children.resize(count);
        invalidate();
    }
}

/// Puts the right widget into this place: an item keeps its own when others come and go, and what scrolled out of sight
/// is filled anew.
Widget& Widget::takeRow(size_t index, const Blueprint& wanted, uint64_t key) {
    // The search starts at this place, because the earlier ones have been given away in this
    // round. If B goes from A, B, C, the second place finds C and swaps it with B, which
    // `refreshRows` then cuts off.
    auto here = children.begin() + long(std::min(index, children.size()));
    auto fits = [&](auto& child) { return child->blueprint == &wanted; };
    auto found = std::find_if(here, children.end(), [&](auto& child) { return fits(child) && child->itemKey == key; });
    if (found != here || here == children.end()) invalidate();
    if (found == children.end()) {
        // No row with this key: another one of the same blueprint is filled anew, and only without
        // one is a new row built. Inserting makes the old iterators invalid, so both are set
        // again.
        found = std::find_if(here, children.end(), fits);
        if (found == children.end()) here = found = children.insert(here, wanted.build(*kit, this));
        Widget& row = **found;
        row.renew();
        row.itemKey = key;
        // A row that was filled anew appears with its motion, except in a list that recycles,
        // where it has merely scrolled into sight.
        row.isThere = row.isThere && recycles();
        invalidate();
    }
    std::swap(*here, *found);
    return **here;
}

// Reacting.

bool Widget::isChoice() const {
    // A header is no choice, nor is a row of a list without `by`, since its item could not be
    // named.
    if (!parent || parent->by.empty() || blueprint == parent->blueprint->header.get()) return false;
    const Blueprint& list = *parent->blueprint;
    return list.each && list.follows(&list.example->selection);
}

bool Widget::tappable() const {
    return !tap.empty() || !hold.empty() || reacts() || (blueprint && blueprint->set) || isChoice();
}

void Widget::activate() {
    if (!usable()) return;
    kit->interface.playSound(sound);
    // With a `cue`, the motion waits until that changes.
    if (cue.empty() && !play.empty()) start(play);
    tapped();
    if (blueprint->set)
        if (void* value = blueprint->set->in(*seen)) readValue(blueprint->set->type(), value, blueprint->setTo);
    if (isChoice() && item.data) {
        const Fields::Field& field = item.type->fields().named(parent->by);
        parent->selection = textOf(*field.type, field.in(item.data));
        parent->tell(&parent->selection);
    }
    // Comes last, so that the controller finds the new value and the new selection in the model
    // already.
    send(tap);
}

Widget* Widget::hit(Vector2 point, const Wanted& wanted) {
    // This shuts out the children, too. Without `clip`, a child that stands over the edge can
    // still be hit outside of this box.
    if (!isThere || isHidden || !solid || alpha <= 0 || (clip && !box.contains(point))) return nullptr;
    // From the last child to the first, so that of two that overlap the later one is found.
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (Widget* found = (*child)->hit(point, wanted)) return found;
    return box.contains(point) && wanted(*this) ? this : nullptr;
}

}  // namespace ui
