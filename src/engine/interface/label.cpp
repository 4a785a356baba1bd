/*
 * Shows one text, looked up by key and filled with values, and can let its numbers run or its
 * letters appear one by one. changed() finds the text and starts the movement, step() carries the
 * time on, and settle() ends it at once. block() lays out what shown() gives and keeps the result
 * until the width differs or laidOutFor is set to -1, so whatever alters the visible text must
 * reset that. Drawing and finding links use the same layout.
 */
#include "engine/interface/label.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/interface/blueprint.h"

namespace ui {
static const RegisterWidget<Label> registered("label");

void Label::fields(Fields& f) {
    Widget::fields(f);
    f("label", text);
    f("style", style);
    f("colour", colour);
    f("prefix", prefix);
    f("values", values);
    f("align", align);
    f("middle", middle);
    f("wrap", wrap);
    f("halo", halo);
    f("count", count);
    f("letters", letters);
}

void Label::check(const Blueprint& b) {
    if (b.follows(&text)) return;
    if (text.empty()) text = name;
    // A text without a letter, such as "12:30", passes without a key. The cast matters because
    // isalpha is undefined for negative chars.
    const bool words = std::any_of(text.begin(), text.end(), [](char c) { return std::isalpha(static_cast<unsigned char>(c)); });
    if (words && !kit->texts.has(prefix + text)) throw ContentError("there is no text '" + prefix + text + "'");
}

void Label::changed() {
    Widget::changed();
    look = &kit->theme.text(style);
    tint = kit->theme.tint(colour.empty() ? look->colour : colour);
    // Even when the text stays the same, the style may be another, so the layout is made anew.
    laidOutFor = -1;
    std::string now = kit->texts.of(text.empty() ? text : prefix + text, values);
    // Leaving here keeps a running movement from starting again when only the look has changed.
    if (now == full) return;
    before = std::exchange(full, std::move(now));
    since = 0;
    moving = count > 0 || letters > 0;
}

// Copies `to` and replaces each number outside tags. Numbers are paired by their order, not their
// position: halfway from "10 of 50" to "20 of 50" it gives "15 of 50". Where `from` has no more
// numbers, counting starts at 0.
std::string counted(const std::string& from, const std::string& to, float part) {
    struct Number {
        double value = 0;
        size_t length = 0;
        int decimals = 0;
        bool grouped = false;
    };
    // Length 0 means that no number begins here. A point or comma belongs to it only between
    // digits: "1,250.5" has length 7, value 1250.5 and one decimal, while the point that ends a
    // sentence stays outside.
    const auto read = [](const std::string& s, size_t at) {
        Number n;
        std::string digits;
        for (size_t i = at; i < s.size(); ++i) {
            const bool digit = std::isdigit(static_cast<unsigned char>(s[i])),
                       next = i + 1 < s.size() && std::isdigit(static_cast<unsigned char>(s[i + 1]));
            if (!digit && !((s[i] == '.' || s[i] == ',') && next && !digits.empty())) break;
            if (s[i] == ',') n.grouped = true;
            else digits += s[i];
            n.length = i + 1 - at;
        }
        const size_t point = digits.find('.');
        if (point != std::string::npos) n.decimals = int(digits.size() - point - 1);
        if (!digits.empty()) n.value = std::stod(digits);
        return n;
    };
    std::string out;
    size_t old = 0;
    for (size_t i = 0; i < to.size();) {
        const Number target = read(to, i);
        if (!target.length) {
            if (to[i] == '<')
                while (i < to.size() && to[i] != '>') out += to[i++];  // numbers in tags stay
            if (i < to.size()) out += to[i++];
            continue;
        }
        Number start;
        // Tags are skipped here too. With an unclosed one, find gives npos, which min brings back
        // to the last character, so that the search ends.
        while (old < from.size() && !(start = read(from, old)).length)
            if (from[old] == '<') old = std::min(from.find('>', old), from.size() - 1) + 1;
            else ++old;
        old += start.length;
        const double value = start.value + (target.value - start.value) * double(part);
        char text[40];
        std::snprintf(text, sizeof text, "%.*f", target.decimals, value);
        const size_t width = target.grouped ? 0 : target.length;
        std::string number = target.grouped ? formatted(value, ",") : text;
        // Leading zeros keep their width: halfway from "05" to "09", 7 becomes "07". The min keeps
        // the subtraction from wrapping around when the running number is longer than its target.
        if (to[i] == '0' && target.length > 1 && target.decimals == 0) number.insert(0, width - std::min(width, number.size()), '0');
        out += number;
        i += target.length;
    }
    return out;
}

std::string Label::shown() const {
    return moving && count > 0 ? counted(before, full, along(Curve::CubicOut, std::min(1.f, since / count))) : full;
}

void Label::step(float seconds) {
    if (!moving) return;
    since += seconds;
    kit->changed = true;
    // Counting ends after its time, typing when every glyph is out: 60 glyphs at 30 letters a
    // second take 2 seconds. When both are set, counting decides.
    moving = count > 0 ? since < count : since * letters < float(block(box.size().x).glyphs.size());
    if (count > 0) laidOutFor = -1;
}

bool Label::settle() {
    const bool was = moving;
    moving = false;
    if (was) laidOutFor = -1, kit->changed = true;
    return Widget::settle() || was;
}

void Label::renew() {  // it is counted and typed from the beginning
    Widget::renew();
    // Otherwise changed() would find the same text and stop. It also leaves `before` empty, so
    // numbers run from 0.
    full.clear();
    if (kit) changed();
}

const TextBlock& Label::block(float width) {
    if (laidOutFor == width) return laidOut;
    laidOutFor = width;
    laidOut = {};
    // Built beforehand, because the first function below clears `full` before it returns this.
    const std::string place = "text '" + full + "'";
    guarded([&] { return full.clear(), place; },
            [&] { laidOut = layOut(kit->fonts, kit->theme, *look, shown(), width, float(align) * .5f, !wrap && !moving); });
    return laidOut;
}

Vector2 Label::content(float width) {
    if (!moving || count <= 0) return block(wrap ? width : 0).size;
    return layOut(kit->fonts, kit->theme, *look, full, 0, 0, false).size;  // room for where the numbers will end
}

void Label::draw(Painter& p, State state) {
    if (full.empty()) return;
    const TextBlock& b = block(box.size().x);
    // The largest size_t stands for all glyphs; at 30 letters a second, 15 are out after half a
    // second.
    const size_t typed = moving && letters > 0 ? size_t(since * letters) : ~size_t(0);
    p.text({box.min.x * p.scale, (box.min.y + (box.size().y - b.size.y) * middle) * p.scale}, b, tint[state], halo, typed);
}

// Takes off the same offset that draw() adds, so links lie where they are seen. The result points
// into the kept layout and lasts only until the next one.
const std::string* Label::linkAt(Vector2 point) {
    const TextBlock& b = block(box.size().x);
    const Vector2 to = point - box.min - Vector2(0, (box.size().y - b.size.y) * middle);
    for (const TextBlock::Link& l : b.links)
        if (Box{l.min, l.max}.contains(to)) return &l.id;
    return nullptr;
}
}  // namespace ui
