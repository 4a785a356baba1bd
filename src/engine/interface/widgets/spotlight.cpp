/*
 * Darkens the interface round one widget, found by name, and sets an arrow beside it. A step looks
 * the target up and, when it is another than before, asks all its ancestors to bring it into
 * sight. Drawing looks it up again instead of relying on the step, so it draws nothing once the
 * target is gone. The arrow is placed before the children are drawn, because it is one of them.
 */
#include "engine/interface/widgets/spotlight.h"

#include <algorithm>
#include <cmath>

#include <glm/trigonometric.hpp>

#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/widgets/pictures.h"

namespace ui {

static const RegisterWidget<Spotlight> registered("spotlight");

void Spotlight::fields(Fields& f) {
    Widget::fields(f);
    f("spotlight", spotlight);
    f("colour", colour);
    f("margin", margin);
}

void Spotlight::changed() {
    Widget::changed();
    // Set after the properties, so that no template can override it: `hit` passes over what is not
    // solid, and touches reach the widgets under the dark.
    solid = false;
    dark = kit->theme.colour(colour);
}

void Spotlight::step(float) {
    Widget* target = kit->interface.find(spotlight);
    // Only a new target is revealed. Asking in each frame would pull a list back whenever the
    // player scrolls it. A target that was gone for a step counts as new.
    if (target && !(lit == target))
        for (Widget* above = target->parent; above; above = above->parent) above->reveal(target->box);
    lit = target;
}

/// The place of a widget, and of the labels of its keys, which may hang beside it.
static Box withItsKeys(const Widget& widget, Box all) {
    for (auto& child : widget.children)
        if (child->visible()) all = withItsKeys(*child, child->keyHint ? all.joined(child->box) : all);
    return all;
}

void Spotlight::drawAll(Painter& painter, State inherited) {
    const Widget* target = visible() ? kit->interface.find(spotlight) : nullptr;
    if (!target) return;
    const Box bright = withItsKeys(*target, target->box).grown(margin);
    Box all = painter.pixels({{}, kit->interface.size()}), lit = painter.pixels(bright);
    // The strips above and below span the full width, those at the sides only the height between
    // them. So no corner is filled twice, which a translucent colour would show.
    painter.fill({all.min, {all.max.x, lit.min.y}}, dark);
    painter.fill({{all.min.x, lit.max.y}, all.max}, dark);
    painter.fill({{all.min.x, lit.min.y}, {lit.min.x, lit.max.y}}, dark);
    painter.fill({{lit.max.x, lit.min.y}, {all.max.x, lit.max.y}}, dark);
    placeArrow(bright);
    Widget::drawAll(painter, inherited);
}

/// Over the widget, under it or beside it: where it lies on nothing else that it could mean, or at least on the screen.
void Spotlight::placeArrow(const Box& lit) {
    auto* arrow = dynamic_cast<Icon*>(find("Arrow"));
    if (!arrow) return;
    // From centre to centre: a light 100 wide and an arrow 20 wide are 60 apart, so that their
    // edges touch.
    const Vector2 half = arrow->measure(0) / 2.f, reach = lit.size() / 2.f + half;
    const Box screen{{}, kit->interface.size()};
    auto at = [&](Vector2 side) {
        const Vector2 centre = lit.centre() + side * reach;
        return Box{centre - half, centre + half};
    };
    auto isOnScreen = [&](Vector2 side) { return at(side).shared(screen) == at(side); };
    auto isFree = [&](Vector2 side) { return isOnScreen(side) && at(side).isClearOf(kit->panels); };
    const Vector2 over(0, -1), sides[]{over, {0, 1}, {-1, 0}, {1, 0}};
    auto found = std::ranges::find_if(sides, isFree);
    // The second round accepts a place over a panel; if no side fits on the screen, it stays
    // above.
    if (found == std::end(sides)) found = std::ranges::find_if(sides, isOnScreen);
    const Vector2 side = found == std::end(sides) ? over : *found;
    // Under the widget this gives 0 degrees, to its left 90, to its right -90, and over it half a
    // turn.
    arrow->angle = glm::degrees(std::atan2(-side.x, side.y));
    arrow->arrange(at(side));
}

}  // namespace ui
