/*
 * Turns the list that a derived class gives in wanted() into arrows. onFrame() builds the model
 * anew each time, and place() settles for each pointer whether it stands on the ring, at the edge
 * of the screen or nowhere. Presses come in through onIndicatorPressed(), which passes the second
 * of a pair on to choose().
 */
#include "battle_ui/marks/pointer_controller.h"

#include "combat/battle_stage.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/interface/widgets/widget.h"
#include "foundation/measures.h"

void Pointer::fields(Fields& f) {
    f("target", target);
    f("place", place);
    f("kind", kind);
    f("isTarget", isTarget);
    f("isOnlyOnRing", isOnlyOnRing);
    f("size", size);
    f("isAtEdge", isAtEdge);
    f("distance", distance);
    f("name", name);
    f("isOnRing", isOnRing);
    f("offset", offset);
    f("angle", angle);
}

Vector3 Pointer::point() const { return target ? target->transform.position() : place; }

void PointerModel::fields(Fields& f) {
    f("centre", centre);
    f("pointers", pointers);
    f("tip", tip);
    f("flickers", flickers);
}

PointerController::PointerController(std::string tip) : UIController("BattlePointers") {
    model.tip = std::move(tip);
    on("pointer", &PointerController::onIndicatorPressed);
}

void PointerController::fields(Fields& f) {
    UIController::fields(f);
    f("radius", radius);
}

void PointerController::onFrame(float) {
    // Emptied before the early return, so that no arrow lingers once the unit is dead or the
    // battle is over.
    model.pointers.clear();
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    if (!unit || unit->isDead() || BattleStage::isOver()) return;
    // place() and ringRadius() measure from this centre, so it has to be set before the loop.
    model.centre = unit->object();
    model.pointers = wanted();
    const View view = engine().cameras.view();
    for (Pointer& pointer : model.pointers) place(pointer, view);
}

void PointerController::place(Pointer& pointer, const View& view) const {
    const Vector3 centre = model.centre->transform.position(), way = pointer.point() - centre;
    const auto [pixel, depth] = view.placeOf(pointer.point());
    // What lies behind the camera can still fall on a pixel inside the picture; the depth rules it
    // out.
    const bool isOnScreen = depth > 0 && ui::Box{{}, view.size}.contains(pixel);
    // Height does not count for the ring, but it does for the distance in the text.
    const bool isBeyondRing = length(Vector2(way.x, way.z)) > radius;
    pointer.isAtEdge = !isOnScreen && !pointer.isOnlyOnRing && !screenIndicatorsOff.held();
    pointer.distance = pointer.isAtEdge && pointer.isMeasured ? Measures::distanceText(length(way)) : "";
    pointer.isOnRing = ((isOnScreen && isBeyondRing) || alwaysShowWorldIndicators) && !worldIndicatorsOff.held();
    // A way of no length cannot be normalized. Such a pointer keeps the offset and angle it came
    // with.
    if (!pointer.isOnRing || way == Vector3()) return;
    pointer.offset = normalize(way) * ringRadius(view, normalize(way));
    const Vector2 onScreen = view.placeOf(centre + pointer.offset).pixel - view.placeOf(centre).pixel;
    // Pixels count downwards, hence the minus: (0, -10) gives 0 degrees, (10, 0) gives 90.
    pointer.angle = glm::degrees(std::atan2(onScreen.x, -onScreen.y));
}

/// From nearby the whole ring is larger than the picture: there its arrows come closer, as far as they must.
float PointerController::ringRadius(const View& view, Vector3 way) const {
    constexpr float margin = 60, least = 0.3f;
    constexpr int halvings = 10;
    const ui::Box inside{Vector2(margin), view.size - 2 * margin};
    const Vector3 centre = model.centre->transform.position();
    auto isInside = [&](float ring) { return inside.contains(view.placeOf(centre + way * ring).pixel); };
    if (isInside(radius)) return radius;
    // Halves the span between a ring that fits and one that does not. With a radius of 35 it
    // starts from 10.5 to 35 and ends within about 0.03. The lower end is not tested: if nothing
    // fits, the result is 10.5.
    float near = least * radius, far = radius;
    for (int i = 0; i < halvings; ++i) {
        const float middle = (near + far) / 2;
        (isInside(middle) ? near : far) = middle;
    }
    return near;
}

void PointerController::onIndicatorPressed(const Pointer& pointer) {
    // Places are told apart by where they are.
    const auto place = Number(std::hash<float>()(pointer.place.x) ^ std::hash<float>()(pointer.place.z) << 1);
    // The key comes from the target or the place, because the pointers themselves are made anew in
    // each frame.
    if (presses.isSecond(pointer.target ? pointer.target.number() : place, clock())) choose(pointer);
}

const Pointer* PointerController::underMouse() const {
    if (!screen.root) return nullptr;
    // The number in the widget's path is the index in the model. The result points into that
    // vector, so it must not be kept beyond the next onFrame().
    for (size_t i = 0; i < model.pointers.size(); ++i) {
        const ui::Widget* arrow = screen.root->findPath("Pointers#" + std::to_string(i) + "/AtEdge");
        if (arrow && arrow->isHovered && model.pointers[i].isAtEdge) return &model.pointers[i];
    }
    return nullptr;
}
