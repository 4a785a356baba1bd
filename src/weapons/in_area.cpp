/*
 * Asks the physics engine once for the colliders that touch a sphere, and sorts what they belong
 * to into missiles, living units, wrecks and obstacles. The lists are filled in the constructor
 * and are a picture of that moment. The two questions about sides work on copies of the living
 * units, so that wrecks are in neither answer.
 */
#include "weapons/in_area.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/weapon_sides.h"

// One thing may have several colliders, and the query then yields it several times. The search
// through the list keeps a blast from striking it twice.
template <class T> static void addOnce(std::vector<T*>& things, T* thing) {
    if (!std::ranges::count(things, thing)) things.push_back(thing);
}

InArea::InArea(Vector3 middle, float radius) {
    for (Collider* collider : Engine::current().physics.overlap(
             middle, radius, {.layers = WeaponSides::unitsAndObstacles(), .triggers = true})) {
        if (auto* missile = collider->get<ProjectileController>()) {
            if (!missile->isDeadOrDestroyed()) addOnce(missiles, missile);
        } else if (auto* unit = ShipController::of(*collider)) {
            // A dead unit is kept apart instead of being dropped, as a missile or an obstacle that
            // has ended is.
            addOnce(unit->isDeadOrDestroyed() ? wrecks : units, unit);
        } else if (auto* obstacle = collider->object().getInParents<ObstacleController>()) {
            if (!obstacle->isAlreadyDestroyed()) addOnce(obstacles, obstacle);
        }
    }
}

std::vector<ShipController*> InArea::hostileTo(const ShipController& unit) const {
    std::vector<ShipController*> found = units;
    std::erase_if(found, [&](ShipController* other) { return !isHostile(other->faction(), unit.faction()); });
    return found;
}

// The unit itself is among them when it stands within the radius, since its faction equals its
// own.
std::vector<ShipController*> InArea::onSideOf(const ShipController& unit) const {
    std::vector<ShipController*> found = units;
    std::erase_if(found, [&](ShipController* other) { return other->faction() != unit.faction(); });
    return found;
}
