/*
 * Edits one string at a caret, with a second place as the other end of the selection; both are
 * offsets in bytes. Pointer, keys and clipboard all end in two methods: `moveCaret`, which brings
 * the caret into sight, and `replace`, which alters the text, puts the caret behind the new part
 * and tells the model. What is still being composed is laid out at the caret, but is not in the
 * string. Drawing and the search for the letter under a point use the same layout, so they agree
 * on where letters lie.
 */
#include "engine/interface/widgets/text_field.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "engine/base/letters.h"
#include "engine/interface/hands.h"
#include "engine/interface/kit.h"

namespace ui {

static const RegisterWidget<TextField> registered("input");

/// The clipboard while there is no window. Otherwise it is that of the system.
static std::string ownClipboard;

static std::string clipboard() {
    // SDL's clipboard needs its video part. The text that SDL returns belongs to the caller and
    // has to be freed with SDL_free, hence the copy.
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

static void setClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
    ownClipboard = text;
}

void TextField::fields(Fields& f) {
    Widget::fields(f);
    f("input", text);
    f("hint", hint);
    f("style", style);
    f("most", most);
    f("lines", hasLines);
    f("done", done);
}

void TextField::changed() {
    Widget::changed();
    kit->theme.text(style);
    // A binding may have put a shorter text here. Both places must stay within it, because
    // `substr` throws when it starts behind the end.
    caret = std::min(caret, text.size());
    selectedFrom = std::min(selectedFrom, text.size());
}

// Places in the text.

size_t TextField::before(size_t place) const {
    // Goes back at least one byte, then on over the bytes inside a letter: behind a letter that
    // fills bytes 4 to 6, it gets from 7 to 4. At 0 it stays.
    while (place && isInsideLetter(text[--place])) {}
    return place;
}

size_t TextField::behind(size_t place) const {
    while (place < text.size() && ++place < text.size() && isInsideLetter(text[place])) {}
    return place;
}

// Backwards it skips spaces, then the word; forwards the word, then the spaces. In "one two" both
// 7 backwards and 0 forwards lead to 4.
size_t TextField::wordEnd(size_t place, bool backwards) const {
    auto isSpace = [&](size_t i) { return text[i] == ' ' || text[i] == '\n'; };
    if (backwards) {
        while (place && isSpace(before(place))) place = before(place);
        while (place && !isSpace(before(place))) place = before(place);
    } else {
        while (place < text.size() && !isSpace(place)) place = behind(place);
        while (place < text.size() && isSpace(place)) place = behind(place);
    }
    return place;
}

TextBlock TextField::laidOut() const {
    // Every place behind the caret is therefore farther on in this layout than in `text`, by the
    // length of `composing`. `placeAt` takes that off again.
    std::string all = text.substr(0, caret) + composing + text.substr(caret);
    float width = hasLines ? box.size().x - pad.x - pad.z : 0;
    return kit->layOut(kit->theme.text(style), all, {.width = width, .typed = true});
}

static Vector2 stopAt(const TextBlock& block, size_t place) {
    // The first stop at or behind the place; the last one serves for anything beyond. The stops
    // must be in order, and there must be at least one.
    auto stop = std::ranges::lower_bound(block.stops, place, {}, &TextBlock::Stop::from);
    return stop == block.stops.end() ? block.stops.back().at : stop->at;
}

Vector2 TextField::corner(const TextBlock& block, Vector2 caretAt) const {
    // With room for 100 units and the caret at 130, the line moves 30 to the left.
    float over = hasLines ? 0 : std::max(0.f, caretAt.x - (box.size().x - pad.x - pad.z));
    return box.min + Vector2(pad.x - over, hasLines ? pad.y : (box.size().y - block.size.y) / 2);
}

size_t TextField::placeAt(Vector2 point) const {
    TextBlock block = laidOut();
    Vector2 inside = point - corner(block, stopAt(block, caret));
    auto cost = [&](const TextBlock::Stop& stop) {
        float under = inside.y - stop.at.y;
        bool isOnLine = !hasLines || (under >= 0 && under < block.lineHeight);
        // The large penalty lets a stop on the line of the point win over one on another line,
        // however near that is sideways. Above or below all lines, the nearest line wins.
        return std::abs(stop.at.x - inside.x) + (isOnLine ? 0 : 1e4f + std::abs(under));
    };
    size_t place = std::ranges::min_element(block.stops, {}, cost)->from;
    // Back from the layout to the text: with the caret at 5 and three bytes being composed, 10
    // becomes 7, and 6, inside the composed part, becomes 5.
    return place <= caret ? place : place - std::min(composing.size(), place - caret);
}

// The player's hands.

bool TextField::takesDrag() const { return !kit->touch; }

void TextField::press(Vector2 at) { moveCaret(placeAt(at), false); }
void TextField::drag(Vector2, Vector2 to) { moveCaret(placeAt(to), true); }

void TextField::moveCaret(size_t to, bool select) {
    if (!std::exchange(isEditing, true)) atFocus = text;
    caret = to;
    if (!select) selectedFrom = to;
    // The blinking begins anew with a lit caret, so that it can be seen while it moves.
    blink = 0;
    kit->isChanged = true;
    TextBlock block = laidOut();
    Vector2 at = corner(block, {}) + stopAt(block, caret);
    for (Widget* above = parent; above; above = above->parent) above->reveal({at, at + Vector2(1, block.lineHeight)});
}

void TextField::replace(size_t from, size_t to, const std::string& by) {
    // Without this, pressing backspace at the beginning would send a change although nothing
    // changed.
    if (from == to && by.empty()) return;
    text.replace(from, to - from, by);
    invalidate();
    moveCaret(from + by.size(), false);
    // Last, so that whoever hears of the change finds text and caret in agreement.
    tell(&text);
}

static size_t characters(const std::string& text) { return size_t(std::ranges::count(text, false, isInsideLetter)); }

void TextField::type(const std::string& written) {
    composing.clear();
    auto [from, to] = selection();
    // What is selected will go, so it does not count: of 40 allowed, 38 written and 5 selected
    // leave 7. The inner minimum keeps the unsigned difference from wrapping when the model has
    // set a longer text.
    size_t free = size_t(most) - std::min(size_t(most), characters(text) - characters(text.substr(from, to - from)));
    std::string fits;
    for (std::string_view rest = written; !rest.empty() && free;) {
        std::string_view whole = rest;
        uint32_t character = nextCharacter(rest);
        if (character < 32 && !(hasLines && character == '\n')) continue;
        // `nextCharacter` shortens `rest`, so the difference in size is the bytes of this one
        // letter. Skipped control characters use up none of the free ones.
        fits += whole.substr(0, whole.size() - rest.size());
        --free;
    }
    replace(from, to, fits);
}

void TextField::compose(const std::string& written) {
    composing = written;
    kit->isChanged = true;
}

bool TextField::keyDown(const std::string& pressed) {
    if (!composing.empty()) return true;  // the input method has the keys
    // The search leaves out the last character, so that plus itself can be the key: "control++"
    // becomes "control" and "+". Without modifiers, npos + 1 is 0, and the whole string is the
    // name.
    size_t plus = pressed.size() > 1 ? pressed.rfind('+', pressed.size() - 2) : pressed.npos;
    std::string modifiers = plus == pressed.npos ? "" : pressed.substr(0, plus), name = pressed.substr(plus + 1);
    bool shift = modifiers.find("shift") != modifiers.npos, control = modifiers.find("control") != modifiers.npos;
    auto [from, to] = selection();

    if (name == "tab") return false;
    if (name == "escape" && isEditing) {
        replace(0, text.size(), atFocus);
        // Ended before the focus goes, so that `focusLost` does not send `done` for a text that
        // was taken back.
        isEditing = false;
    }
    if (name == "escape" || (name == "enter" && !hasLines)) {
        kit->interface.hands().focusOn(nullptr);
        return true;
    }
    if (name == "enter") type("\n");
    // With a selection and without shift, the arrow goes to its edge instead of one letter on.
    if (name == "left") moveCaret(control ? wordEnd(caret, true) : from != to && !shift ? from : before(caret), shift);
    if (name == "right") moveCaret(control ? wordEnd(caret, false) : from != to && !shift ? to : behind(caret), shift);
    if (name == "up" || name == "down") {
        if (!hasLines) return false;
        TextBlock block = laidOut();
        Vector2 way(0, name == "up" ? -block.lineHeight : block.lineHeight);
        // Half a line is added so that the point lies in the middle of the line it aims at, not on
        // its border.
        moveCaret(placeAt(corner(block, {}) + stopAt(block, caret) + way + Vector2(0, block.lineHeight / 2)), shift);
    }
    if (name == "home") moveCaret(0, shift);
    if (name == "end") moveCaret(text.size(), shift);
    if (name == "backspace") replace(from == to ? before(caret) : from, to, "");
    if (name == "delete") replace(from, from == to ? behind(caret) : to, "");
    if (control && name == "a") {
        selectedFrom = 0;
        moveCaret(text.size(), true);
    }
    // Copied before the next line removes it. Without a selection the clipboard keeps what it has.
    if (control && (name == "c" || name == "x") && from != to) setClipboard(text.substr(from, to - from));
    if (control && name == "x") replace(from, to, "");
    if (control && name == "v") type(clipboard());
    return true;
}

void TextField::focusLost() {
    composing.clear();
    selectedFrom = caret;
    // A text that ends up as it began sends nothing, even if it was altered in between.
    if (std::exchange(isEditing, false) && text != atFocus) send(done);
}

// The picture of the field.

Vector2 TextField::content(float width) {
    const TextStyle& look = kit->theme.text(style);
    // A single line has the same height with any text, and asks for no width of its own.
    if (!hasLines) return {0, look.size * look.leading + pad.y + pad.w};
    return kit->layOut(look, text, {.width = width - pad.x - pad.z, .typed = true}).size + Vector2(0, pad.y + pad.w);
}

static bool isCaretLit(float blink) { return blink < 0.55f; }

void TextField::step(float seconds) {
    if (kit->interface.hands().focused() != this) return;
    bool wasLit = isCaretLit(blink);
    blink = std::fmod(blink + seconds, 1.f);
    // The caret is lit for 0.55 of each second; only the two moments of change need a new picture.
    if (wasLit != isCaretLit(blink)) kit->isChanged = true;
}

void TextField::draw(Painter& painter, State) {
    bool isWriting = kit->interface.hands().focused() == this, isEmpty = text.empty() && composing.empty();
    TextBlock block = laidOut();
    Vector2 caretAt = stopAt(block, caret + composing.size()), composingAt = stopAt(block, caret),
            at = corner(block, caretAt);
    Vector4 ice = kit->theme.colour("ice");
    auto mark = [&](Vector2 from, Vector2 to, Vector4 colour) {
        painter.fill(painter.pixels({at + from, at + to}), colour);
    };
    auto drawText = [&] {
        auto [from, to] = selection();
        for (size_t i = 0; isWriting && from != to && i + 1 < block.stops.size(); ++i) {
            const TextBlock::Stop &stop = block.stops[i], &next = block.stops[i + 1];
            if (stop.from < from || stop.from >= to) continue;
            // Where the next stop is on another line, there is no letter to measure; 4 units show
            // that the line break is selected.
            float end = next.at.y == stop.at.y ? next.at.x : stop.at.x + 4;
            mark(stop.at, {end, stop.at.y + block.lineHeight}, ice * Vector4(1, 1, 1, 0.35f));
        }
        if (isEmpty)
            painter.text(at, kit->layOut(kit->theme.text(style), kit->texts.of(hint)), kit->theme.colour("faint"),
                         false);
        else painter.text(at, block, kit->theme.colour("text"), false);
        if (!composing.empty())
            mark(composingAt + Vector2(0, block.lineHeight - 1), caretAt + Vector2(0, block.lineHeight + 0.5f), ice);
        if (isWriting && isCaretLit(blink))
            mark(caretAt + Vector2(0, 1), caretAt + Vector2(1.5f, block.lineHeight - 1), ice);
    };
    // Two units more on either side, so that a caret at the edge, 1.5 units wide, is not cut off.
    painter.clipped({box.min + Vector2(pad.x - 2, 0), box.max - Vector2(pad.z - 2, 0)}, drawText);
}

}  // namespace ui
