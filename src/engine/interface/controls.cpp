/*
 * Gives the sliders, toggles, drop-downs, text fields and scrolling areas of the interface their
 * behaviour. In each control, fields() binds the properties, changed() brings the parts or the
 * state in line with them, and input goes through a method that checks the new value, stores it
 * and reports it with tell(). Movement over time (the knob of a toggle, the blinking caret, the
 * run of a scrolled page) happens in step(), which does nothing once the control is at rest. A
 * list is a scrolling area that works out from its position which rows have to exist.
 */
#include "engine/interface/controls.h"

#include <algorithm>

#include "engine/interface/blueprint.h"
#include "engine/interface/interface.h"
#include "engine/interface/label.h"

namespace ui {
// The word registered here is also the first property that the kind's own fields() binds after
// those of Widget.
static const RegisterWidget<Slider> slider("slider");
static const RegisterWidget<Toggle> toggle("toggle");
static const RegisterWidget<Choice> choice("choice");
static const RegisterWidget<Input> input("input");
static const RegisterWidget<Scroll> scroll("scroll");
static const RegisterWidget<List> list("list");

/// Moves a part of a control along it.
static void move(Widget& control, const char* name, Vector4 anchor, Vector2 pivot) {
    // A template may leave the part out, and then nothing moves. An unchanged place returns early
    // as well, so that calling this often does not invalidate the part each time.
    Widget* part = control.find(name);
    if (!part || (part->anchor == anchor && part->pivot == pivot)) return;
    part->anchor = anchor, part->pivot = pivot;
    part->changed();
    part->invalidate();
}

// --- Slider, toggle ---

void Slider::fields(Fields& f) {
    Widget::fields(f);
    f("slider", value);
    f("from", from);
    f("to", to);
    f("step", step);
}

void Slider::changed() {
    Widget::changed();
    // The share of the way that the value has covered: 2.5 between 0 and 10 gives 0.25. The clamp
    // keeps the parts inside the control even when the value lies outside the range.
    const float part = std::clamp((value - from) / (to - from), 0.f, 1.f);
    move(*this, "Fill", {0, .5f, part, .5f}, {0, .5f});
    // The pivot runs along with the anchor, so the knob ends flush with the slider at both ends
    // instead of hanging over by half its width.
    move(*this, "Knob", {part, .5f, part, .5f}, {part, .5f});
}

void Slider::choose(float wanted) {
    // Steps count from the lower end, not from zero: from 1 in steps of 2, a wish for 4.2 becomes
    // 5. The clamp has to come after the rounding: from 0 to 10 in steps of 4, a wish for 10
    // rounds to 12 and is brought back to 10.
    if (step > 0) wanted = from + std::round((wanted - from) / step) * step;
    wanted = std::clamp(wanted, from, to);
    // A drag calls this for every small movement; only a value that really differs is reported.
    if (wanted == value) return;
    value = wanted;
    changed();
    tell(&value);
}

// Only the present place counts, so the value jumps to the pointer, also at the first press.
// Places beyond the ends are clamped in choose().
void Slider::drag(Vector2, Vector2 at) { choose(glm::mix(from, to, (at.x - box.min.x) / box.size().x)); }

bool Slider::keyDown(const std::string& key) {
    // Without steps, a key moves the value by a twentieth of the range, which is 0.05 between 0
    // and 1.
    const float way = step > 0 ? step : (to - from) / 20;
    if (key == "left") choose(value - way);
    else if (key == "right") choose(value + way);
    else return false;
    return true;
}

void Toggle::fields(Fields& f) {
    Widget::fields(f);
    f("toggle", on);
}

void Toggle::step(float seconds) {
    const float wanted = on;
    if (shown == wanted) return;
    // A negative value means that nothing has been shown since renew(), so the knob appears in its
    // place at once. Otherwise it moves at 8 per second and crosses in an eighth of a second. The
    // clamp lets it land exactly on the wanted value, which the comparison above needs in order to
    // stop.
    shown = shown < 0 ? wanted : shown + std::clamp(wanted - shown, -seconds * 8, seconds * 8);
    move(*this, "Knob", {shown, .5f, shown, .5f}, {shown, .5f});
}

// --- Choice ---

void Choice::fields(Fields& f) {
    Widget::fields(f);
    f("choice", value);
    f("options", options);
}

void Choice::changed() {
    Widget::changed();
    auto* label = dynamic_cast<Label*>(find("Text"));
    if (!label) return;
    // A number outside the options shows an empty text, for example while the list of options is
    // still empty.
    label->text = value >= 0 && size_t(value) < options.size() ? options[size_t(value)] : "";
    label->changed();
    label->invalidate();
}

void Choice::choose(int option) {
    // Refusing numbers outside the list makes the arrow keys stop at both ends rather than go
    // round.
    if (option < 0 || option >= int(options.size()) || option == value) return;
    value = option;
    changed();
    tell(&value);
}

void Choice::tapped() {
    // What is picked comes back through choose(), so picking the present option again reports
    // nothing.
    kit->interface.choose(*this, options, value, [this](int option) { choose(option); });
}

bool Choice::keyDown(const std::string& key) {
    if (key == "left") choose(value - 1);
    else if (key == "right") choose(value + 1);
    else return false;
    return true;
}

// --- Input ---

void Input::fields(Fields& f) {
    Widget::fields(f);
    f("input", text);
    f("hint", hint);
    f("style", style);
    f("most", most);
}

void Input::changed() {
    Widget::changed();
    kit->theme.text(style);
    // The text may have been replaced by a shorter one. The caret is an offset in bytes and must
    // not lie beyond the end, because draw() and type() cut and insert there.
    caret = std::min(caret, text.size());
}

TextBlock Input::lineOf(const std::string& s) const { return layOut(kit->fonts, kit->theme, kit->theme.text(style), s, 0, 0, false); }
float Input::widthOf(const std::string& s) const {  // blanks at the end count here
    // The bar behind the text keeps blanks at the end from being lost in the layout; its own width
    // is taken off again.
    return s.empty() ? 0 : lineOf(s + "|").size.x - lineOf("|").size.x;
}

void Input::press(Vector2 to) {
    // Looks for the first character whose middle lies to the right of the pointer and puts the
    // caret before it; if there is none, the caret stays at the end. For a character from 10 to
    // 20, a press at 14 lands before it and one at 16 behind it. Going by whole characters keeps
    // the caret off the inside of a UTF-8 sequence.
    caret = text.size();
    for (std::string_view rest = text; !rest.empty();) {
        const size_t before = text.size() - rest.size();
        nextCharacter(rest);
        const float middle = (widthOf(text.substr(0, before)) + widthOf(text.substr(0, text.size() - rest.size()))) * .5f;
        if (to.x - box.min.x - pad.x < middle) {
            caret = before;
            break;
        }
    }
    blink = 0;
}

void Input::type(const std::string& utf8) {
    composing.clear();
    std::string fits;
    size_t count = 0;
    // The limit is in characters while the text is in bytes, so what is already there has to be
    // counted first.
    for (std::string_view rest = text; !rest.empty(); ++count) nextCharacter(rest);
    for (std::string_view rest = utf8; !rest.empty() && count < size_t(most); ++count) {
        const std::string_view whole = rest;
        // The bytes of a character are what nextCharacter() has taken off the front. Control
        // characters below 32, such as line breaks in a pasted text, are left out.
        if (nextCharacter(rest) >= 32) fits += whole.substr(0, whole.size() - rest.size());
    }
    text.insert(caret, fits);
    caret += fits.size();
    blink = 0;
    tell(&text);
}

void Input::compose(const std::string& utf8) {
    composing = utf8;
    kit->changed = true;
}

bool Input::keyDown(const std::string& key) {
    // These keys are no business of a text field and go on to the interface, for example to move
    // the focus. While something is being composed they are held back, since they belong to the
    // input method.
    if (key == "tab" || key == "enter" || key == "escape" || key == "up" || key == "down") return !composing.empty();
    if (!composing.empty()) return true;  // the input method has the keys
    const auto back = [&] {
        size_t i = caret;
        // Bytes of the form 10xxxxxx continue a character, so the loop goes back to the byte that
        // starts it: behind a character of two bytes, from 2 to 0. At the start of the text it
        // stays at 0.
        while (i && (uint8_t(text[--i]) & 0xC0) == 0x80) {}
        return i;
    };
    const auto next = [&] {
        size_t i = caret;
        // At the end, text[size] is the terminating zero, which continues no character, so the
        // loop stops there.
        while (i < text.size() && (uint8_t(text[++i]) & 0xC0) == 0x80) {}
        return i;
    };
    if (key == "left") caret = back();
    if (key == "right") caret = next();
    if (key == "home") caret = 0;
    if (key == "end") caret = text.size();
    // Both ways of deleting become one range to erase. For other keys, or with nothing left on
    // that side, the range is empty and nothing is reported.
    const size_t from = key == "backspace" ? back() : caret, to = key == "delete" ? next() : caret;
    if (from != to) {
        text.erase(from, to - from);
        caret = from;
        tell(&text);
    }
    blink = 0;
    kit->changed = true;
    return true;
}

void Input::step(float seconds) {
    if (kit->interface.focused() != this) return;
    // The caret is visible for the first 0.55 of each second. A new picture is asked for only when
    // it appears or vanishes, not in every frame.
    const bool was = std::fmod(blink, 1.f) < .55f;
    blink += seconds;
    if (was != (std::fmod(blink, 1.f) < .55f)) kit->changed = true;
}

void Input::draw(Painter& p, State) {
    const bool writing = kit->interface.focused() == this;
    const bool empty = text.empty() && composing.empty();
    const std::string before = text.substr(0, caret);
    const TextBlock line = lineOf(empty ? kit->texts.of(hint) : before + composing + text.substr(caret));
    const float height = box.size().y, left = widthOf(before), reach = widthOf(before + composing), width = box.size().x - pad.x - pad.z;
    // With a caret at 130 in a field 100 wide, the line starts 30 further left.
    const Vector2 at = box.min + Vector2(pad.x - std::max(0.f, reach - width), (height - line.size.y) * .5f);  // the caret stays in sight
    // The clip is 2 units wider than the text area on both sides, so that a caret 1.5 wide is not
    // cut off at the edge.
    p.clipped({box.min + Vector2(pad.x - 2, 0), box.max - Vector2(pad.z - 2, 0)}, [&] {
        p.text(at * p.scale, line, kit->theme.colour(empty ? "faint" : "text"), false);
        const Vector4 ice = kit->theme.colour("ice");
        const auto mark = [&](float x, float y, float w, float h) {
            p.fill(p.pixels({at + Vector2(x, y), at + Vector2(x + w, y + h)}), ice);
        };
        if (!composing.empty()) mark(left, line.size.y - 1, reach - left, 1.5f);
        if (writing && std::fmod(blink, 1.f) < .55f) mark(reach, 1, 1.5f, line.size.y - 2);
    });
}

// --- Scroll, list ---

void Scroll::fields(Fields& f) {
    Widget::fields(f);
    f("scroll", on);
}

void Scroll::moveTo(float to) {
    if (to == position) return;
    position = to;
    invalidate();
}

void Scroll::drag(Vector2 from, Vector2 to) {
    // How far the page has been pulled beyond its end. At 40 units beyond, a finger moves it only
    // half as far as it moves itself.
    const float over = position < 0 ? -position : std::max(0.f, position - room());
    const float way = (from.y - to.y) / (1 + over / 40);  // pulls back harder the further it is
    moveTo(position + way);
    moved += way;
}

bool Scroll::wheel(float notches) {
    // A notch gives speed, and step() does the moving: with the braking there, 600 units per
    // second carry the page about 150 units.
    speed -= notches * 600;
    return room() > 0;
}

void Scroll::reveal(const Box& place) {
    // Nothing moves when the place is already in sight. Unlike a drag, this never goes beyond the
    // ends.
    const float over = std::max(0.f, place.max.y - box.max.y), under = std::max(0.f, box.min.y - place.min.y);
    moveTo(std::clamp(position + over - under, 0.f, room()));
}

void Scroll::step(float seconds) {
    if (seconds <= 0) return;
    // While a finger holds the page, drag() moves it and this only measures how fast. Mixing in 40
    // percent of the newest speed evens out jerky frames, and the result is what the page runs on
    // with after release().
    if (held) {
        speed = glm::mix(speed, moved / seconds, .4f);
        moved = 0;
        return;
    }
    const float inside = std::clamp(position, 0.f, room());
    // At rest nothing may be moved, or the layout would be invalidated in every frame.
    if (speed == 0 && position == inside) return;
    float to = position + speed * seconds;
    speed *= std::exp(-4 * seconds);
    if (std::abs(speed) < 2) speed = 0;
    // Beyond an end, the run is braked harder and the overshoot shrinks exponentially, at a pace
    // that hardly depends on the frame rate. Below 0.1 it snaps to the edge, because the shrinking
    // alone would never quite arrive.
    if (const float edge = std::clamp(to, 0.f, room()); to != edge) {
        speed *= std::exp(-20 * seconds);
        to = glm::mix(edge, to, std::exp(-14 * seconds));
        if (std::abs(to - edge) < .1f) to = edge, speed = 0;
    }
    moveTo(to);
}

void Scroll::draw(Painter& p, State) {
    if (room() <= 0) return;
    const float all = length();
    Box bar = box;  // a thin mark at the right shows where we are
    bar.min.x = box.max.x - 2;
    // The mark takes the same share of the height as the visible part has of the whole: 100 of 400
    // units, scrolled by 100, gives a mark 25 high that starts at 25. Clamping keeps it inside
    // during an overshoot.
    bar.min.y = box.min.y + std::clamp(position, 0.f, room()) / all * box.size().y;
    bar.max.y = bar.min.y + box.size().y / all * box.size().y;
    p.fill(p.pixels(bar), kit->theme.colour("line"));
}

void List::fields(Fields& f) {
    Widget::fields(f);
    f("list", on);
    f("between", between);
}

// The distance from one row to the next. It comes from the example in the blueprint, so it is
// known before any row exists.
float List::pitch() const { return blueprint->item->example->size.y + between; }

std::pair<size_t, size_t> List::rowsInSight(size_t all) {
    const size_t first = std::min(all, size_t(std::max(0.f, position) / pitch()));
    // The second number is a count, not an end. The extra row is for a first one that is partly
    // scrolled out: 100 units at a pitch of 30 need 5 rows, since at position 45 row 1 shows only
    // its lower half.
    return {first, std::min(all - first, size_t(std::ceil(box.size().y / pitch())) + 1)};
}

void List::arrangeChildren(const Box& inner) {
    const auto [first, count] = rowsInSight(rowCount);
    if (children.size() != count) kit->interface.refreshAgain();  // it has another height now
    for (size_t i = 0; i < children.size(); ++i) {
        const float top = inner.min.y + float(first + i) * pitch();
        // When the list is higher than its box, 8 units at the right stay free for the mark that
        // Scroll draws.
        children[i]->arrange({{inner.min.x, top}, {inner.max.x - (length() > box.size().y ? 8.f : 0.f), top + pitch() - between}});
    }
}
}  // namespace ui
