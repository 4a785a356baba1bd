/*
 * Shows a text that can count its numbers or type its letters when it changes. changed() looks up
 * the text and starts the motion, step() moves it on, and block() lays out what is to be seen.
 * Measuring, drawing and finding links share that layout, which is kept for one width until
 * laidOutFor is set to -1.
 */
#include "engine/interface/widgets/label.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/interface/kit.h"
#include "engine/interface/templates/blueprint.h"

namespace ui {

static const RegisterWidget<Label> registered("label");

void Label::fields(Fields& f) {
    Widget::fields(f);
    f("label", text);
    f("prefix", prefix);
    f("values", values);
    f("style", style);
    f("colour", colour);
    f("align", align);
    f("middle", middle);
    f("wrap", wrap);
    f("smallest", smallest);
    f("halo", halo);
    f("count", count);

    f("letters", letters);
    f("byWord", byWord);
}

void Label::check(const Blueprint& blueprint) {
    // A text that follows the model is not known yet when the template is read.
    if (blueprint.follows(&text)) return;
    if (text.empty()) text = name;
    // No key has a space: that is a text as it stands, for the screens of programmers.
    bool isKey = text.find(' ') == std::string::npos &&
                 std::ranges::any_of(text, [](char c) { return std::isalpha(static_cast<unsigned char>(c)); });
    if (isKey && kit->texts.source && !kit->texts.has(prefix + text))
        throw std::runtime_error("there is no text '" + prefix + text + "'");
}

void Label::changed() {
    Widget::changed();
    look = &kit->theme.text(style);
    tint = kit->theme.tint(colour.empty() ? look->colour : colour);
    laidOutFor = -1;
    std::string now = text.empty() ? "" : kit->texts.of(prefix + text, values);
    // The same text, perhaps in another colour, lets a running motion go on; a new one starts from
    // what `full` held.
    if (now == full) return;
    before = std::exchange(full, std::move(now));
    since = 0;
    isMoving = count > 0 || letters > 0;
}

void Label::step(float seconds) {
    if (!isMoving) return;
    since += seconds;
    kit->isChanged = true;
    // At 10 letters a second, 30 glyphs are done after 3 seconds; `count` goes first when both are
    // set.
    isMoving = count > 0 ? since < count : since * letters < float(block(box.size().x).glyphs.size());
    if (count > 0) laidOutFor = -1;
    if (count > 0 && !isMoving) invalidate();  // it may need less room now
}

bool Label::settle() {
    bool wasMoving = std::exchange(isMoving, false);
    if (wasMoving) {
        laidOutFor = -1;
        invalidate();
    }
    // The base is asked first, or a moving label would leave the motions of Widget unsettled.
    return Widget::settle() || wasMoving;
}

/// Counted and typed from the beginning.
void Label::renew() {
    Widget::renew();
    // With nothing in `full`, changed() sees a new text and the numbers start from 0.
    full.clear();
    changed();
}

const TextBlock& Label::block(float width) {
    if (laidOutFor == width) return laidOut;
    // Width and empty block are set before the layout is tried, so a failed one is not tried again
    // at each call.
    laidOutFor = width;
    laidOut = {};
    bool isCounting = isMoving && count > 0;
    std::string now = isCounting ? counted(before, full, along(Curve::CubicOut, std::min(1.f, since / count))) : full;
    TextRoom room{.width = width,
                  .align = align,
                  .tooLong = wrap         ? TextRoom::Break
                             : isCounting ? TextRoom::Exceed
                                          : TextRoom::Shorten,
                  .leastSize = smallest};
    guarded([&] { return title() + ", '" + std::exchange(full, "") + "'"; },
            [&] { laidOut = kit->layOut(*look, now, room); });
    return laidOut;
}

Vector2 Label::content(float width) {
    if (isMoving && count > 0)  // room for where the numbers begin and end
        return max(kit->layOut(*look, before).size, kit->layOut(*look, full).size);
    // Without `wrap` the offered width plays no part in the size.
    return block(wrap ? width : 0).size;
}

void Label::draw(Painter& painter, State state) {
    if (full.empty()) return;
    const TextBlock& text = block(box.size().x);
    // After 0.55 seconds at 10 letters a second 5 are typed; `byWord` then goes back to a glyph
    // without a sprite, so that no word stands half finished.
    size_t typed = isMoving && letters > 0 ? std::min(size_t(since * letters), text.glyphs.size()) : text.glyphs.size();
    while (byWord && typed && typed < text.glyphs.size() && text.glyphs[typed].glyph->sprite) --typed;
    painter.text(corner(text), text, tint[state], halo, typed);
}

const std::string* Label::linkAt(Vector2 point) {
    // The result points into this layout, so it must not be kept beyond the next one.
    const TextBlock& text = block(box.size().x);
    for (const TextBlock::Link& link : text.links)
        if (Box{link.from, link.to}.contains(point - corner(text))) return &link.id;
    return nullptr;
}

}  // namespace ui
