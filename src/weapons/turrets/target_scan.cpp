#include "weapons/turrets/target_scan.h"

#include <algorithm>

#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/weapon_sides.h"

/// Seconds between two looks.
static constexpr float shortestInterval = 0.21f, longestInterval = 0.25f;

Hitbox Hitbox::of(const ShipController& unit) {
    Pose pose = unit.transform().pose();
    auto* model = unit.get<ModelRenderer>();
    Bounds hull = model ? model->shape().bounds : Bounds();
    return {pose.toWorld(hull.centre()), pose.rotation, hull.size() * pose.scale / 2.f};
}

float Hitbox::distanceTo(Vector3 point) const {
    return length(max(abs(conjugate(rotation) * (point - centre)) - halfSize, Vector3()));
}

float Hitbox::reachAlong(Vector3 direction) const { return dot(abs(conjugate(rotation) * direction), halfSize); }

/// It is, unless a plane lies between the two: one of the box's own, or one along the line and an edge of the box.
bool Hitbox::isCrossed(Vector3 from, Vector3 to) const {
    Vector3 middle = conjugate(rotation) * ((from + to) / 2.f - centre),
            half = conjugate(rotation) * ((to - from) / 2.f);
    for (Vector3 edge : {rightward, upward, forward})
        for (Vector3 across : {edge, cross(edge, half)})
            if (std::abs(dot(middle, across)) > dot(halfSize, abs(across)) + std::abs(dot(half, across))) return false;
    return true;
}

void TargetScan::renew(const Component& unit, Faction side) {
    if (!nextLook.isDue(unit.clock())) return;
    nextLook = {unit.clock(), Random::real(shortestInterval, longestInterval)};
    Vector3 middle = unit.transform().position();
    isSeen = unit.engine().cameras.view().sees(middle, reach);
    units.clear();
    missiles.clear();
    obstacles.clear();
    found.clear();
    const LayerMask layers = seesObstacles ? WeaponSides::unitsAndObstacles() : WeaponSides::units();
    unit.engine().physics.around({middle - reach, middle + reach}, {.layers = layers, .triggers = true}, found);
    for (Collider* collider : found) {
        if (auto* missile = collider->get<ProjectileController>()) {
            if (missile->faction() != side) missiles.push_back({missile, missile->transform().position()});
        } else if (auto* ship = ShipController::of(*collider)) {
            if (!std::ranges::count(units, Handle<ShipController>(ship), &Unit::ship))
                units.push_back({ship, Hitbox::of(*ship)});
        } else if (auto* rock = seesObstacles ? ObstacleController::of(*collider) : nullptr) {
            obstacles.push_back({rock, rock->transform().position(), rock->radius()});
        }
    }
}
