/*
 * Sizes and places a tree of widgets. Measuring runs from the leaves up: each widget adds up what
 * its visible children need and caches that for one offered width. Arranging runs from the top
 * down: a widget gets its box and hands parts of it to its children as a grid, a row, a column or
 * by anchors. A change has to go through invalidate, or both passes stop at their stored results.
 */
#include <algorithm>

#include "engine/interface/kit.h"
#include "engine/interface/widgets/widget.h"

namespace ui {

void Widget::invalidate() {
    // The ancestors are marked too, because their sizes rest on this one and arrange would
    // otherwise stop at an unmoved parent.
    for (Widget* widget = this; widget; widget = widget->parent) widget->isStale = widget->isMisplaced = true;
    if (kit) kit->isChanged = true;
}

/// What those that do not grow leave in a row of this width, for each share of those that do. A text wraps within that.
float Widget::widthPerShare(float width) {
    // Starts one gap too wide, because n children have n - 1 gaps. Width 100, gap 10, two fixed
    // children of 20 and one that grows: 110 - 30 - 30 - 10 leaves 40.
    float left = width + row, shares = 0;
    for (auto& child : children) {
        if (!child->visible()) continue;
        left -= row + (child->grow > 0 ? 0 : child->measure(0).x);
        shares += child->grow;
    }
    return shares > 0 ? std::max(0.f, left) / shares : 0;
}

Vector2 Widget::measureAtRest(float width) {
    if (size.x > 0 && size.y > 0) return size;
    if (!isStale && width == measuredFor) return measured;
    // The key is the width that was offered, so it is kept before a fixed size.x replaces it.
    measuredFor = width;
    isStale = false;
    if (size.x > 0) width = size.x;
    Vector2 need, padding(pad.x + pad.z, pad.y + pad.w);
    // An inside of 0 means that no width is given, and then nothing is shared out.
    const float inside = width > 0 ? width - padding.x : 0,
                perShare = row >= 0 && inside > 0 ? widthPerShare(inside) : 0;
    int count = 0;
    for (auto& child : children) {
        if (!child->visible()) continue;
        ++count;
        if (grid) continue;
        Vector2 own = child->measure(perShare > 0 && child->grow > 0 ? perShare * child->grow : inside);
        if (row >= 0) need = {need.x + own.x, std::max(need.y, own.y)};
        else if (column >= 0) need = {std::max(need.x, own.x), need.y + own.y};
        else
            for (int axis = 0; axis < 2; ++axis) {
                // A child stretched between two anchors needs its insets on both sides: 100 wide
                // with 10 and 20 makes 130.
                bool fills = child->anchorMin[axis] != child->anchorMax[axis];
                need[axis] = std::max(need[axis], own[axis] + (fills ? child->inset[axis] + child->inset[axis + 2]
                                                                     : std::abs(child->pos[axis])));
            }
    }
    if (grid) {
        // Rounds up: 7 children in 3 columns take (7 + 2) / 3 = 3 rows.
        auto rows = float((count + grid - 1) / grid), columns = float(grid);
        need = {cell.x * columns + gap.x * (columns - 1), cell.y * rows + gap.y * std::max(0.f, rows - 1)};
    } else if (count > 1) {
        // A negative spacing marks a direction that is not in use, so it must not count as a gap.
        need += Vector2(std::max(row, 0.f), std::max(column, 0.f)) * float(count - 1);
    }
    need = glm::max(need + padding, content(std::max(width, 0.f)));
    return measured = {size.x > 0 ? size.x : need.x, size.y > 0 ? size.y : need.y};
}

/// In the middle of a screen a widget is never larger than the screen: the player can enlarge the interface.
Box Widget::anchored(const Box& around) {
    Box to;
    bool fillsWidth = anchorMin.x != anchorMax.x;
    Vector2 want = measure(fillsWidth ? around.size().x * (anchorMax.x - anchorMin.x) - inset.x - inset.z : 0);
    for (int axis = 0; axis < 2; ++axis) {
        float from = glm::mix(around.min[axis], around.max[axis], anchorMin[axis]);
        if (anchorMin[axis] != anchorMax[axis]) {
            to.min[axis] = from + inset[axis];
            to.max[axis] = glm::mix(around.min[axis], around.max[axis], anchorMax[axis]) - inset[axis + 2];
        } else {
            // This holds just for children of the root; deeper ones may outgrow their
            // surroundings.
            if (anchorMin[axis] == 0.5f && !parent->parent) want[axis] = std::min(want[axis], around.size()[axis]);
            // Near the far edge pos counts back from it. In a width of 200, anchor 1, pos 10, held
            // 1 and a width of 50 give 140 to 190.
            float inwards = anchorMin[axis] > 0.75f ? -pos[axis] : pos[axis];
            to.min[axis] = from + inwards - held[axis] * want[axis];
            to.max[axis] = to.min[axis] + want[axis];
        }
    }
    return to;
}

void Widget::arrange(const Box& to) {
    if (!isMisplaced && box == to) return;
    box = to;
    // Cleared before the children are arranged, so that an invalidate from below during that pass
    // is kept.
    isMisplaced = false;
    kit->isChanged = true;
    arrangeChildren({box.min + Vector2(pad.x, pad.y) - scrolled(), box.max - Vector2(pad.z, pad.w) - scrolled()});
}

void Widget::arrangeChildren(const Box& inner) {
    if (grid) return arrangeGrid(inner);
    if (row >= 0) return arrangeFlow(inner, 0);
    if (column >= 0) return arrangeFlow(inner, 1);
    for (auto& child : children)
        if (child->visible()) child->arrange(child->anchored(child->bleed ? box : inner));
}

void Widget::arrangeGrid(const Box& inner) {
    // Without a cell width the columns share the room: 320 with 3 columns and gaps of 10 gives 100
    // each.
    Vector2 each(cell.x > 0 ? cell.x : (inner.size().x - gap.x * float(grid - 1)) / float(grid), cell.y);
    int index = 0;
    for (auto& child : children) {
        if (!child->visible()) continue;
        Vector2 to = inner.min + Vector2(index % grid, index / grid) * (each + gap);
        child->arrange({to, to + each});
        ++index;
    }
}

/// In a row, along is 0 for x, and across is y.
void Widget::arrangeFlow(const Box& inner, int along) {
    int across = 1 - along;
    // The negative start cancels the gap counted after the last child.
    float between = along ? column : row, used = -between, shares = 0;
    std::vector<std::pair<Widget*, Vector2>> flow;
    const float perShare = along ? 0 : widthPerShare(inner.size().x);
    for (auto& child : children) {
        if (!child->visible()) continue;
        Vector2 size = child->measure(along ? inner.size().x : perShare * child->grow);
        // One that grows gets its length from the spare room alone; its measured length along the
        // flow does not count.
        if (child->grow > 0) size[along] = 0;
        used += size[along] + between;
        shares += child->grow;
        flow.emplace_back(child.get(), size);
    }
    float spare = std::max(0.f, inner.size()[along] - used);
    // Growing children use up the spare room, so justify matters just when there are none: 0.5
    // centres the flow.
    float pen = inner.min[along] + (shares > 0 ? 0 : spare * justify);
    for (auto& [child, size] : flow) {
        Box to;
        to.min[along] = pen;
        // With 110 of room, gaps of 10, a fixed 30 and shares of 1 and 2, 60 are spare and go out
        // as 20 and 40.
        to.max[along] = pen + size[along] + (child->grow > 0 ? spare * child->grow / shares : 0);
        // A negative place means none is set: then a child without a fixed size stretches across,
        // and others sit at the start of a column or the middle of a row.
        bool fills = child->place < 0 && child->size[across] <= 0;
        float part = child->place >= 0 ? child->place : along ? 0.f : 0.5f;
        to.min[across] = inner.min[across] + (fills ? 0 : (inner.size()[across] - size[across]) * part);
        to.max[across] = fills ? inner.max[across] : to.min[across] + size[across];
        child->arrange(to);
        pen = to.max[along] + between;
    }
}

}  // namespace ui
