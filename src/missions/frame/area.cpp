/*
 * Turns an object's collider into a circle and tests whether a living unit's hull reaches it.
 */
#include "missions/frame/area.h"

#include "engine/physics/collider.h"
#include "ships/ship_controller.h"

Area::Area(const SceneObject& place) {
    const auto* shape = place.getInChildren<Collider>(Which::All);
    if (!shape) throw std::runtime_error(place.title() + " has no collider that could be entered");
    const Bounds box = shape->bounds();
    middle = box.centre();
    // Only the width along x counts: a box 40 wide and 10 deep gives 20.
    radius = box.size().x / 2;
}

bool Area::isReachedBy(const ShipController& unit) const {
    return !unit.isDeadOrDestroyed() && !unit.isPointOutsideShip(middle, radius);
}
