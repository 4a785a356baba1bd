#include "missions/frame/area.h"

#include <algorithm>

#include "engine/physics/collider.h"
#include "ships/ship_controller.h"

Area::Area(const SceneObject& place) : shape(place.getInChildren<Collider>(Which::All)) {
    if (!shape) throw std::runtime_error(place.title() + " has no collider that could be entered");
}

bool Area::isReachedBy(const ShipController& unit) const {
    if (unit.isDeadOrDestroyed()) return false;
    if (radius > 0) return !unit.isPointOutsideShip(middle, radius);
    return shape && std::ranges::any_of(unit.object().allInChildren<Collider>(), [&](const Collider* hull) {
               return !hull->isTrigger && shape->touches(*hull);
           });
}
