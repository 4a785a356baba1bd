#include "engine/interface/widgets/mark.h"

#include <algorithm>
#include <cmath>

#include <glm/trigonometric.hpp>

#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/widgets/pictures.h"
#include "engine/scene/scene_object.h"

namespace ui {

static const RegisterWidget<Mark> registered("mark");

/// Between two pictures: a mark that would go so far, both on the screen and from its object, glides there; one whose
/// object has gone so far does not.
static constexpr float jump = 6, cut = 60;
/// How fast it glides: of the rest of its way, each second.
static constexpr float quick = 24;

void Mark::fields(Fields& f) {
    Widget::fields(f);
    f("mark", mark);
    f("above", above);
    f("offset", offset);
    f("free", free);
    f("scale", scale);
    f("sight", sight);
}

/// A widget's box with what hangs over its edges.
static Box withAllIn(const Widget& widget, Box all) {
    for (auto& child : widget.children)
        if (child->visible()) all = withAllIn(*child, all.joined(child->box));
    return all;
}

/// Brackets frame something and take no room from other marks, but icons do, and the buttons beside them.
static void takeRoom(const Widget& widget, std::vector<Box>& marks) {
    for (auto& child : widget.children) {
        if (!child->visible() || child->alpha <= 0) continue;
        if (child->tappable() || dynamic_cast<const Icon*>(child.get())) marks.push_back(withAllIn(*child, child->box));
        else takeRoom(*child, marks);
    }
}

/// Places itself in the picture that is being painted, because the world is drawn between two frames, too.
void Mark::drawAll(Painter& painter, State inherited) {
    if (!visible()) return;
    kit->isChanged = true;  // the next picture is another one
    bool wasHidden = std::exchange(isHidden, true);
    const double now = kit->interface.engine.clock.watchSeconds;
    behind *= std::exp(-quick * float(now - std::exchange(drawnAt, now)));
    if (!mark && (mark.number() || offset == Vector3())) return;
    auto [pixel, depth] =
        kit->view.placeOf((mark ? mark->transform.drawn().position : Vector3()) + offset + upward * above);
    Vector2 point = pixel / painter.pixelsPerUnit();
    bool isInSight = depth > 0 && Box{{}, kit->interface.size()}.contains(point);
    if (isInSight != (sight == Sight::InSight)) return;
    const Vector2 before = shift, placeBefore = wanted.min, ownBefore = placeBefore - shift;
    if (!(isInSight ? standOver(point) : standAtEdge(point))) return;
    isHidden = false;
    if (wasHidden || distance(ownBefore, wanted.min - shift) > cut) behind = {};
    else if (std::min(distance(before, shift), distance(placeBefore, wanted.min)) > jump) behind += before - shift;

    Box drawn = wanted.movedBy(behind);
    Vector2 whole = glm::floor(drawn.min);
    arrange({whole, whole + wanted.size()});
    if (!isInSight) pointTo(point - kit->interface.size() / 2.f);
    if (free) takeRoom(*this, kit->marks);
    const Box all = withAllIn(*this, box);
    hem = {(all.min - box.centre()) * scale + box.centre() - box.min,
           (all.max - box.centre()) * scale + box.centre() - box.max};
    painter.displaced({.scale = scale, .move = drawn.min - whole}, box, [&] { Widget::drawAll(painter, inherited); });
}

std::vector<Box> Mark::takenIn(const Box& room) const {
    std::vector<Box> taken;
    for (const std::vector<Box>* all : {&kit->marks, &kit->panels})
        std::ranges::copy_if(*all, std::back_inserter(taken), [&](const Box& box) { return box.touches(room); });
    return taken;
}

/// The ways from a place to where nothing that is in the way there is any more.
static std::vector<Vector2> waysOut(const Box& place, const std::vector<Box>& taken) {
    std::vector<Vector2> ways;
    for (const Box& other : taken) {
        if (!other.touches(place)) continue;
        const Vector2 back = other.min - place.max, on = other.max - place.min;
        ways.insert(ways.end(), {{back.x, 0}, {on.x, 0}, {0, back.y}, {0, on.y}});
    }
    if (ways.empty()) ways.emplace_back();
    return ways;
}

/// A mark's first place is over its object. When that is taken it goes to the nearest one that is not: aside of what is
/// in the way, below its object, or on it. It rather stays where it was in the last picture. From beyond the upper or
/// lower edge the way back into the picture counts twice, as it leads onto the object.
bool Mark::standOver(Vector2 point) {
    constexpr float farthest = 130, belowObject = 10, onObject = 35, unrest = 10, mostForWay = 50;
    const Vector2 size = measure(0), hold = pivot.x >= 0 ? pivot : Vector2(0.5f, 1), corner = point + pos - size * hold;
    wanted = {corner, corner + size};
    if (free) return Box{wanted.centre(), wanted.centre()}.grown(1).isClearOf(kit->panels);

    const Box own{wanted.min + hem.min, wanted.max + hem.max}, screen{{}, kit->interface.size()};
    const float toMiddle = point.y - own.centre().y, far = std::min(std::abs(toMiddle) / 2, mostForWay);
    const Vector2 before = shift;
    float least = farthest;
    for (auto [down, price] : {std::pair(0.f, 0.f), {2 * toMiddle, belowObject + far}, {toMiddle, onObject + far}}) {
        if (price >= least) break;
        Box there = own.movedBy({0, down});
        const Vector2 back = glm::max(-there.min, Vector2()) + glm::min(screen.max - there.max, Vector2());
        there = there.movedBy(back);
        const std::vector<Box> taken = takenIn(there.grown(farthest));
        for (Vector2 aside : waysOut(there, taken)) {
            const Box place = there.movedBy(aside);
            const Vector2 to = place.min - own.min;
            const float way = 2 * std::abs(back.y) + length(aside);
            const float cost = price + way + (distance(to, before) > jump ? unrest : 0);
            if (cost >= least || place.shared(screen) != place || !place.isClearOf(taken)) continue;
            least = cost;
            shift = to;
        }
    }
    if (least == farthest) return false;
    wanted = wanted.movedBy(shift);
    kit->marks.push_back(own.movedBy(shift));
    return true;
}

/// Where something of that size stands on the inner side of a box at the edge of the screen.
static Box besideOf(const Box& box, Vector2 size, Vector2 screen) {
    Vector2 inwards = screen / 2.f - box.centre();
    inwards = std::abs(inwards.x) > std::abs(inwards.y) ? Vector2(std::copysign(1.f, inwards.x), 0)
                                                        : Vector2(0, std::copysign(1.f, inwards.y));
    const Vector2 centre = box.centre() + inwards * (box.size() + size) / 2.f;
    return {centre - size / 2.f, centre + size / 2.f};
}

/// How far a box has to go along an axis, on or back, to come past all that is in its way.
static float wayPast(const std::vector<Box>& others, const Box& own, int axis, float side) {
    float way = 0;
    for (const Box& other : others)
        if (own.touches(other))
            way = std::max(way, side > 0 ? other.max[axis] - own.min[axis] : own.max[axis] - other.min[axis]);
    return way;
}

/// It slides along its edge to the nearest place that is free, and glides there: see `behind`. It rather stays in the
/// gap where it was in the last picture, and near a corner of the screen on the same edge.
bool Mark::standAtEdge(Vector2 point) {
    constexpr float margin = 8, air = 8, unrest = 20, corner = 0.15f;
    constexpr float hair = 0.01f;  // it must not stay in the way by a rounding
    Vector2 size = measure(0), half = size / 2.f;
    Widget* beside = find("Beside");
    const Vector2 sizeBeside = beside && beside->visible() ? beside->measure(0) : Vector2();
    Vector4 safe = kit->interface.safeArea();
    Box room{Vector2(safe.x, safe.y) + half + margin, kit->interface.size() - Vector2(safe.z, safe.w) - half - margin};
    Vector2 reach = room.size() / 2.f, way = (point - room.centre()) / reach;
    if (way == Vector2()) way.y = 1;  // straight behind
    const Vector2 far = glm::abs(way);
    const float farther = std::max(far.x, far.y);
    const Vector2 straight = room.centre() + way / farther * reach;
    if (std::abs(far.x - far.y) > corner * farther) across = far.x > far.y ? 1 : 0;
    Vector2 at = straight;
    at[1 - across] = way[1 - across] > 0 ? room.max[1 - across] : room.min[1 - across];
    auto placeAt = [&](Vector2 centre) { return Box{centre - half, centre + half}; };
    auto wordsOf = [&](const Box& place) { return besideOf(place, sizeBeside, kit->interface.size()); };

    const Vector2 before = shift;
    float least = INFINITY;
    for (float side : {-1.f, 1.f}) {
        Vector2 to = at;
        auto wayOn = [&] {
            const Box own = placeAt(to), words = wordsOf(own);
            return std::max({wayPast(kit->panels, own.grown(air), across, side), wayPast(kit->marks, own, across, side),
                             wayPast(kit->panels, words, across, side), wayPast(kit->marks, words, across, side)});
        };
        while (const float on = wayOn()) to[across] += side * (on + hair);
        const bool isOther = std::min(distance(to, wanted.centre()), distance(to - straight, before)) > jump;
        const float cost = distance(to, at) + (isOther ? unrest : 0);
        if (cost >= least || to[across] < room.min[across] || to[across] > room.max[across]) continue;
        least = cost;
        shift = to - straight;
    }
    if (least == INFINITY) return false;
    wanted = placeAt(straight + shift);
    kit->marks.push_back(wanted);
    kit->marks.push_back(wordsOf(wanted));
    return true;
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
