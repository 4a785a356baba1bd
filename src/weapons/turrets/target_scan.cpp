/*
 * Looks around a unit with one physics query and sorts what it meets into units, missiles,
 * obstacles and scenery. Callers widen the reach with cover and then call renew, which does
 * nothing until the next look is due. In between, the lists keep old positions, and their handles
 * may have gone empty, so readers check them before use.
 */
#include "weapons/turrets/target_scan.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/constants.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/weapon_sides.h"

/// Seconds between two looks.
static constexpr float shortestInterval = 0.21f, longestInterval = 0.25f;

void TargetScan::renew(const Component& unit, Faction side) {
    if (!nextLook.isDue(unit.clock())) return;
    nextLook = {unit.clock(), Random::real(shortestInterval, longestInterval)};
    Vector3 middle = unit.transform().position();
    isSeen = unit.engine().cameras.view().sees(middle, reach);
    units.clear();
    missiles.clear();
    obstacles.clear();
    scenery.clear();
    found.clear();
    static const int obstacleLayer = layerNumber(Constants::Layer::Obstacle);
    const LayerMask layers = seesObstacles ? WeaponSides::unitsAndObstacles() : WeaponSides::units();
    // The query is a box, whose corners lie about 1.7 times the reach away, so readers measure the
    // distance themselves.
    unit.engine().physics.around({middle - reach, middle + reach}, {.layers = layers, .triggers = true}, found);
    for (Collider* collider : found) {
        if (auto* missile = collider->get<ProjectileController>()) {
            if (missile->faction() != side) missiles.push_back({missile, missile->transform().position()});
        } else if (auto* ship = ShipController::of(*collider)) {
            // A ship with several colliders is met several times but listed once.
            if (!std::ranges::count(units, Handle<ShipController>(ship), &Unit::ship))
                units.push_back({ship, Hitbox::of(*ship)});
        } else if (auto* rock = seesObstacles ? ObstacleController::of(*collider) : nullptr) {
            obstacles.push_back({rock, rock->transform().position(), rock->radius()});
        } else if (collider->object().layer == obstacleLayer && !collider->isTrigger) {
            // What is solid on the obstacle layer but has no controller becomes a box along the
            // world's axes, from half its size to each side.
            const Bounds box = collider->bounds();
            scenery.push_back({box.centre(), Quaternion(), box.size() / 2.f});
        }
    }
}
