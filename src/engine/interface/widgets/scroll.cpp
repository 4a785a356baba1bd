/*
 * Moves content that is longer than its box, and lets a list lay out just the lines in sight. Hand
 * and wheel leave a position and a speed; step() carries them on, brakes, and brings back what
 * went past an end. What is seen follows one step behind: step() keeps the last two places, and
 * drawChildren() paints between them. The list replaces the measuring and arranging of the base
 * with sums over lines of known heights.
 */
#include "engine/interface/widgets/scroll.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/scene/transform.h"

namespace ui {

static const RegisterWidget<Scroll> scrollKind("scroll");
static const RegisterWidget<List> listKind("list");

void Scroll::fields(Fields& f) {
    Widget::fields(f);
    f("scroll", on);
    f("sideways", sideways);
}

void Scroll::changed() {
    Widget::changed();
    clip = true;
}

// As an index, !sideways is 0 for x and 1 for y, here and below.
float Scroll::length() { return children.empty() ? 0 : children[0]->measure(sideways ? 0 : box.size().x)[!sideways]; }

void Scroll::arrangeChildren(const Box& inner) {
    if (children.empty()) return;
    Box all = inner;
    // Content shorter than the box still gets all of its space.
    all.max[!sideways] = all.min[!sideways] + std::max(length(), space());
    children[0]->arrange(all);
}

/// By whole pixels, so that all that it holds moves as one.
Vector2 Scroll::scrolled() const {
    const float scale = kit->interface.pixelsPerUnit(), way = std::round(position * scale) / scale;
    return sideways ? Vector2(way, 0) : Vector2(0, way);
}

/// Pictures lie between two frames.
void Scroll::drawChildren(Painter& painter, State state) {
    // The share of the last step that is still to come: from 100 to 110, a quarter into the frame,
    // the content is moved back by 7.5 and seen at 102.5.
    const float back = DrawTime::drawing ? 1 - DrawTime::sinceFrame : 0;
    if (now != before) kit->isChanged = true;  // the next picture is another one
    painter.displaced({.move = (now - before) * back}, box, [&] { Widget::drawChildren(painter, state); });
}

// Does not clamp, since drag() and step() may go past the ends. An unchanged position costs no new
// layout.
void Scroll::moveTo(float to) {
    if (to == position) return;
    position = to;
    invalidate();
}

void Scroll::press(Vector2) {
    isHeld = true;
    speed = 0;
}

void Scroll::drag(Vector2 from, Vector2 to) {
    float over = position < 0 ? -position : std::max(0.f, position - room());
    // At 40 units past an end, the content follows at half the way of the hand.
    float way = (from - to)[!sideways] / (1 + over / 40);  // pulls back harder the further it is
    moveTo(position + way);
    pulled += way;
}

bool Scroll::wheel(float notches) {
    // Only the speed changes; with the braking in step(), one notch comes to roughly 150 units.
    speed -= notches * 600;
    return room() > 0;
}

void Scroll::reveal(const Box& place) {
    int axis = !sideways;
    showPart(place.min[axis] - box.min[axis] + position, place.max[axis] - box.min[axis] + position);
}

void Scroll::showPart(float from, float to) {
    // Goes no further than needed: in a space of 100 at position 0, a part from 150 to 180 leads
    // to 80. If the part is longer than the space, its beginning wins.
    float wanted = std::min(std::max(position, to - space()), from);
    moveTo(std::clamp(wanted, 0.f, room()));
    before = now = scrolled();  // it is not seen on the way
}

void Scroll::step(float seconds) {
    // Comes before the early returns, so that a scroll at rest ends with both places equal and
    // drawChildren() stops asking for new pictures.
    before = std::exchange(now, scrolled());
    if (seconds <= 0) return;
    if (isHeld) {
        // Mixing in 40% of the newest speed evens out jerks of the hand; while it rests, the speed
        // fades, and a late release throws nothing.
        speed = glm::mix(speed, std::exchange(pulled, 0) / seconds, 0.4f);
        return;
    }
    if (speed == 0 && position == std::clamp(position, 0.f, room())) return;
    float to = position + speed * seconds, edge = std::clamp(to, 0.f, room());
    // Brakes far harder past an end. The exponent makes it independent of the length of a step.
    speed *= std::exp((to == edge ? -4 : -24) * seconds);
    if (std::abs(speed) < 2) speed = 0;
    // What is past the end shrinks: in a step of 0.1 seconds, 10 units become about 2.5. The last
    // tenth is cut off below, as it would never quite reach 0.
    if (to != edge) to = glm::mix(edge, to, std::exp(-14 * seconds));
    if (std::abs(to - edge) < 0.1f && to != edge) {
        to = edge;
        speed = 0;
    }
    moveTo(to);
}

/// A thin mark at its side shows where we are.
void Scroll::draw(Painter& painter, State) {
    if (room() <= 0) return;
    int axis = !sideways;
    // With 100 of 400 units in sight, the mark is 25 long and starts at 75 for position 300. The
    // clamp keeps it in the box while the content is pulled past an end.
    float part = space() / length();
    Box mark = box;
    mark.min[!axis] = box.max[!axis] - 2;
    mark.min[axis] = box.min[axis] + std::clamp(position, 0.f, room()) * part;
    mark.max[axis] = mark.min[axis] + space() * part;
    painter.fill(painter.pixels(mark), kit->theme.colour("line"));
}

void List::fields(Fields& f) {
    Widget::fields(f);
    f("list", on);
    f("between", between);
}

float List::heightOf(const RowOrder::Line& line) const {
    return (line.isHeader ? blueprint->header : blueprint->item)->example->size.y + between;
}

// Needs no walk over the lines, because all headers share one height and all rows another. With
// headers of 20, rows of 30 and 5 between, a line after one header and two rows starts at 95. It
// reads only the line before, so lines.size() is a valid index and gives the end.
float List::top(size_t index) const {
    if (index == 0) return 0;
    const RowOrder::Line& before = lines[index - 1];
    size_t headers = before.headers + before.isHeader;
    float header = headers ? blueprint->header->example->size.y + between : 0;
    return float(headers) * header + float(index - headers) * (blueprint->item->example->size.y + between);
}

float List::length() { return top(lines.size()) - (lines.size() ? between : 0); }

std::pair<size_t, size_t> List::linesInSight() {
    auto all = std::views::iota(size_t(0), lines.size());
    // Covers both the place last shown and the newest position, so that no gap opens between them
    // while it moves.
    const float from = std::min(position, now.y), to = std::max(position, now.y) + space();
    size_t first = size_t(
        std::ranges::upper_bound(all, std::max(0.f, from), {}, [&](size_t i) { return top(i) + heightOf(lines[i]); }) -
        all.begin());
    size_t last = size_t(std::ranges::lower_bound(all, to, {}, [&](size_t i) { return top(i); }) - all.begin());
    // Pulled far past an end, last can lie before first; without the max, the unsigned count would
    // wrap around.
    return {first, std::max(first, last) - first};
}

void List::revealLine(size_t index) {
    // Waits for arrangeChildren(), which drops an index that no longer has a line.
    toReveal = index;
    invalidate();
}

void List::arrangeChildren(const Box& inner) {
    if (auto index = std::exchange(toReveal, {}); index && *index < lines.size()) {
        float before = position;
        showPart(top(*index), top(*index + 1) - between);
        // Other lines may be in sight now, so this pass ends here. The request is already cleared,
        // and the next pass does not repeat it.
        if (position != before) return kit->interface.layOutAgain();
    }
    auto [first, count] = linesInSight();
    if (children.size() != count) kit->interface.layOutAgain();    // it has another height now
    float right = inner.max.x - (length() > space() ? 8.f : 0.f);  // room for the mark
    // Until the number of children fits, only those are placed that have both a widget and a line.
    for (size_t i = 0; i < std::min(children.size(), count); ++i) {
        float y = inner.min.y + top(first + i);
        children[i]->arrange({{inner.min.x, y}, {right, y + heightOf(lines[first + i]) - between}});
    }
}

}  // namespace ui
