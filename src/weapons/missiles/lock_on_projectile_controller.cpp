/*
 * Steers a missile by changing what it follows, and leaves the flying to the base class. At the
 * start it may choose a target around its point; later, every few frames, the player's choice can
 * replace it. Each late frame then brings the ring and the beam to wherever the target is now. A
 * target that vanishes takes the beam with it.
 */
#include "weapons/missiles/lock_on_projectile_controller.h"

#include <algorithm>

#include "combat/player_command.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/in_area.h"

static const RegisterComponent<LockOnProjectileController> registered;

static constexpr int framesBetweenLooks = 10;

void LockOnProjectileController::fields(Fields& f) {
    ProjectileController::fields(f);
    f("useTgtUiData", useTgtUiData);
    f("autoLockObstacles", autoLockObstacles);
    f("autoLockShips", autoLockShips);
    f("autoLockRadius", autoLockRadius);
    f("activeCursorTemplate", activeCursorTemplate);
    f("targetPointerEffect", targetPointerEffect);
}

void LockOnProjectileController::onStart() {
    ProjectileController::onStart();
    // A launch that shows no cursor has had its name cleared in setup(), and gets no ring around
    // its target either.
    if (cursor.empty()) activeCursorTemplate.clear();
    setAutoLockTarget(targetPoint());
}

void LockOnProjectileController::setAutoLockTarget(Vector3 around) {
    std::pair<float, SceneObject*> nearest{anySpeed, nullptr};
    // InArea counts hulls from their nearest point, so the distance to the centre is measured
    // again here: a large rock may touch the area and still be too far away.
    if (autoLockObstacles)
        for (ObstacleController* obstacle : InArea(around, autoLockRadius).obstacles)
            if (const float away = distance(obstacle->transform().position(), around);
                away <= autoLockRadius && away < nearest.first)
                nearest = {away, &obstacle->object()};
    if (autoLockShips) {
        const Vector3 here = transform().position();
        std::vector<ShipController*> ships = InArea(around, autoLockRadius).units;
        // Ships are measured from the missile, though the area they are taken from lies around its
        // point. One must pass both tests.
        auto away = [&](const ShipController* ship) { return distance(ship->transform().position(), here); };
        std::erase_if(ships, [&](const ShipController* ship) {
            return !isHostile(ship->faction(), faction()) || away(ship) > autoLockRadius;
        });
        auto ship = std::ranges::min_element(ships, {}, away);
        // The ship nearest to the missile is now measured from the point, as the obstacles were.
        // With an obstacle 4 units from the point and this ship 6 from it, the obstacle stays.
        if (ship != ships.end() && distance((*ship)->transform().position(), around) < nearest.first)
            nearest.second = &(*ship)->object();
    }
    if (nearest.second) follow(*nearest.second);
}

void LockOnProjectileController::follow(SceneObject& target) {
    targetTransform = target;
    // The fixed point has to go, because targetPoint() prefers it to a target that moves.
    setTargetPoint({});
}

void LockOnProjectileController::onLateFrame(float) {
    // The exchange leaves 0 behind, which stands for no beam, so that the old number is not used
    // again.
    if (isDeadOrDestroyed()) return engine().effects.stop(std::exchange(pointer, 0));
    // While the player has no target, the missile keeps the one it has.
    if (useTgtUiData && isPlayerOwned() && clock().everyGameFrames(framesBetweenLooks, ordinal()))
        if (SceneObject* wanted = PlayerCommand::current().target()) follow(*wanted);
    showLock();
}

// The steps run from far to near, and the first that fits counts: at 210 units the share is 0.75,
// and below 125 it is 0.1. The beam thus shrinks faster than the distance does.
float LockOnProjectileController::pointerShare(float distance) {
    constexpr std::array<std::pair<float, float>, 3> steps{{{275, 1}, {200, 0.75f}, {125, 0.35f}}};
    for (auto [from, share] : steps)
        if (distance >= from) return share;
    return 0.1f;
}

void LockOnProjectileController::showLock() {
    constexpr float pointerLength = 0.9f;
    SceneObject* target = targetTransform.get();
    if (!target) return engine().effects.stop(std::exchange(pointer, 0));
    const Vector3 there = target->transform.position(), way = there - transform().position();
    if (!activeCursorTemplate.empty()) {
        // True just once for each change of target. The ring is then built anew, and addCursor()
        // takes the former one away.
        if (std::exchange(lastTarget, targetTransform) != targetTransform) {
            addCursor(activeCursorTemplate, there);
            auto* unit = target->get<BreakableController>();
            // addCursor() has given the ring the size of the blast; around a unit it takes the
            // unit's size instead.
            if (unit) cursorInstance->require<RingRenderer>().radius = unit->radius();
        }
        cursorInstance->transform.setPosition(there);
    }
    if (targetPointerEffect.empty()) return;
    const fx::Setting setting{.position = transform().position(),
                              .target = transform().position() + way * (pointerLength * pointerShare(length(way))),
                              .tint = SideColours::light(faction())};
    if (pointer) engine().effects.change(pointer, setting);
    else pointer = engine().effects.play(targetPointerEffect, setting);
}

// The base class's onDestroy() is not called from here, so the marks are removed explicitly.
void LockOnProjectileController::onDestroy() {
    engine().effects.stop(pointer);
    removeMarks();
}
