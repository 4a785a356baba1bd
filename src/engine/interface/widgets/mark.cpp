#include "engine/interface/widgets/mark.h"

#include <algorithm>
#include <cmath>

#include <glm/trigonometric.hpp>

#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/widgets/pictures.h"
#include "engine/scene/scene_object.h"

namespace ui {

static const RegisterWidget<Mark> registered("mark");

void Mark::fields(Fields& f) {
    Widget::fields(f);
    f("mark", mark);
    f("above", above);
    f("offset", offset);
    f("free", free);
    f("scale", scale);
    f("sight", sight);
}

static bool isFree(const Box& box, const std::vector<Box>& taken) {
    return std::ranges::none_of(taken, [&](const Box& other) { return other.touches(box); });
}

void Mark::step(float seconds) { lift += (wantedLift - lift) * std::min(1.f, seconds * 12); }

/// Places itself in the picture that is being painted, because the world is drawn between two frames, too.
void Mark::drawAll(Painter& painter, State inherited) {
    if (!visible()) return;
    kit->isChanged = true;  // the next picture is another one
    bool wasHidden = std::exchange(isHidden, true);
    if (!mark && (mark.number() || offset == Vector3())) return;
    auto [pixel, depth] =
        kit->view.placeOf((mark ? mark->transform.drawn().position : Vector3()) + offset + upward * above);
    Vector2 point = pixel / painter.pixelsPerUnit();
    bool isInSight = depth > 0 && Box{{}, kit->interface.size()}.contains(point);
    if (isInSight != (sight == Sight::InSight)) return;
    if (!(isInSight ? standOver(point) : standAtEdge(point))) return;
    isHidden = false;
    if (!free) kit->marks.push_back(wanted);
    if (wasHidden) lift = wantedLift;

    Box drawn = wanted.movedBy({0, wantedLift - lift});
    Vector2 whole = glm::floor(drawn.min);
    arrange({whole, whole + wanted.size()});
    if (!isInSight) pointTo(point - kit->interface.size() / 2.f);
    painter.displaced({.scale = scale, .move = drawn.min - whole}, box, [&] { Widget::drawAll(painter, inherited); });
}

/// What is free comes down from under a panel, as far as to below its object. All else takes the first place where it
/// lies on no other mark and under no panel: over its object, below it, over the mark in its way, or on the object.
bool Mark::standOver(Vector2 point) {
    Vector2 size = measure(0), hold = pivot.x >= 0 ? pivot : Vector2(0.5f, 1), corner = point + pos - size * hold;
    wanted = {corner, corner + size};
    const float toMiddle = point.y - wanted.centre().y, below = std::max(0.f, 2 * toMiddle);
    if (free) {
        constexpr float step = 4;
        for (float down = std::clamp(-wanted.min.y, 0.f, below); down <= below; down += step) {
            const Box lower = wanted.movedBy({0, down});
            if (!isFree(Box{lower.centre(), lower.centre()}.grown(1), kit->panels)) continue;
            wanted = lower;
            return true;
        }
        return false;
    }
    const float farthest = std::max(0.f, kit->interface.size().x - size.x);
    const Box first = wanted.movedBy({std::clamp(corner.x, 0.f, farthest) - corner.x, 0});
    const auto other = std::ranges::find_if(kit->marks, [&](const Box& mark) { return mark.touches(first); });
    const float over = other == kit->marks.end() ? 0 : other->min.y - first.max.y;
    for (float down : {0.f, 2 * toMiddle, over, toMiddle}) {
        wanted = first.movedBy({0, down});
        wantedLift = -down;
        const bool isWhole = wanted.min.y >= 0 && wanted.max.y <= kit->interface.size().y;
        if (isWhole && isFree(wanted, kit->marks) && isFree(wanted, kit->panels)) return true;
    }
    return false;
}

/// Where something of that size stands on the inner side of a box at the edge of the screen.
static Box besideOf(const Box& box, Vector2 size, Vector2 screen) {
    Vector2 inwards = screen / 2.f - box.centre();
    inwards = std::abs(inwards.x) > std::abs(inwards.y) ? Vector2(std::copysign(1.f, inwards.x), 0)
                                                        : Vector2(0, std::copysign(1.f, inwards.y));
    const Vector2 centre = box.centre() + inwards * (box.size() + size) / 2.f;
    return {centre - size / 2.f, centre + size / 2.f};
}

bool Mark::standAtEdge(Vector2 point) {
    constexpr float margin = 8, step = 12, air = 8;
    Vector2 size = measure(0), half = size / 2.f;
    Widget* beside = find("Beside");
    const Vector2 sizeBeside = beside && beside->visible() ? beside->measure(0) : Vector2();
    Vector4 safe = kit->interface.safeArea();
    Box room{Vector2(safe.x, safe.y) + half + margin, kit->interface.size() - Vector2(safe.z, safe.w) - half - margin};
    Vector2 reach = room.size() / 2.f, way = (point - room.centre()) / reach;
    if (way == Vector2()) way.y = 1;                         // straight behind
    int across = std::abs(way.x) > std::abs(way.y) ? 1 : 0;  // it may slide along its edge
    Vector2 at = room.centre() + way / std::abs(way[1 - across]) * reach;
    for (float slide = 0; slide < room.size()[across]; slide += step)
        for (float side : {-slide, slide}) {
            Vector2 to = at;
            to[across] += side;
            wanted = {to - half, to + half};
            const Box words = besideOf(wanted, sizeBeside, kit->interface.size());
            bool isInRoom = to[across] >= room.min[across] && to[across] <= room.max[across];
            if (!isInRoom || !isFree(wanted.grown(air), kit->panels) || !isFree(wanted, kit->marks)) continue;
            if (!isFree(words, kit->panels) || !isFree(words, kit->marks)) continue;
            if (!free) kit->marks.push_back(words);
            return true;
        }
    return false;
}

void Mark::pointTo(Vector2 way) {
    if (auto* arrow = dynamic_cast<Icon*>(find("Arrow"))) arrow->angle = glm::degrees(std::atan2(way.x, -way.y));
    if (Widget* beside = find("Beside")) beside->arrange(besideOf(box, beside->measure(0), kit->interface.size()));
}

void collectPanels(const Widget& widget, std::vector<Box>& panels) {
    const auto* panel = dynamic_cast<const Panel*>(&widget);
    const bool hides = widget.solid || (panel && panel->hidesMarks);
    if (!widget.visible() || !hides || widget.alpha <= 0 || dynamic_cast<const Mark*>(&widget)) return;
    const bool isCovered = !panels.empty() && panels.back().shared(widget.box) == widget.box;
    if (panel && !isCovered) panels.push_back(widget.box);
    for (auto& child : widget.children) collectPanels(*child, panels);
}

}  // namespace ui
