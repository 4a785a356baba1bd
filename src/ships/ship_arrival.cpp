/*
 * Moves ships into and out of a battle with routines that run on over many frames after drop or
 * exit has returned. drop puts the ship at its start at once and leaves the flight to flyIn; exit
 * picks a point and leaves the rest to flyOut. Holds keep the ship unharmed for as long as their
 * routine runs, and the callbacks tell the caller when the ship has arrived or left the registry.
 */
#include "ships/ship_arrival.h"

#include "battle/battle_environment_service.h"
#include "battle/battle_screen.h"
#include "battle/mission_config_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_thruster_controller.h"

/// Room that a ship needs around it.
static constexpr float safeRadius = 10;
/// Seconds from the edge until it is gone.
static constexpr float liftsAfter = 5;

Vector3 ShipArrival::safePoint(Scene& scene, Vector3 point) {
    // A ball of radius 10 falls from 30 units above the point down to it, and only the first hit
    // counts.
    auto hits = scene.engine.physics.sweep(point + upward * safeRadius * 3.f, safeRadius, -upward, safeRadius * 3,
                                           {.layers = {"EnemyShip", "FriendlyShip", "Obstacle"}, .triggers = true});
    if (hits.empty()) return point;
    Vector3 away = point - hits[0].collider->transform().position();
    away.y = 0;
    // From the centre of the obstacle it goes outward by its radius and the safe room: a rock of
    // radius 12 puts the point 22 away. A point right above or at the centre has no direction, so
    // it goes to the right.
    return hits[0].collider->transform().position() +
           (away == Vector3() ? rightward : normalized(away)) * (hits[0].collider->bounds().radius() + safeRadius);
}

static Routine flyIn(ShipController& unit, Vector3 from, Vector3 to, std::function<void(ShipController&)> onArrived) {
    // The holds end with the routine, after onArrived has run. Until then the boundary must not
    // pull the ship in from the edge, and nothing else may steer it.
    Hold unharmed(unit.damageOff), free(unit.boundaryOff), adrift(unit.steeringOff);
    if (auto* engines = unit.thrusterController()) engines->playAccelerationEffects();
    co_await seconds(Random::real(0, 3));
    co_await over(unit, Random::real(8.5f, 17.5f),
                  [&unit, from, to](float part) { unit.transform().setPosition(glm::mix(from, to, along(Curve::CubicOut, part))); });
    if (auto* engines = unit.thrusterController()) engines->playDecelerationEffects(1);
    if (onArrived) onArrived(unit);
}

void ShipArrival::drop(ShipController& unit, Vector3 point, std::function<void(ShipController&)> onArrived) {
    auto* field = BattleEnvironmentService::instance();
    float edge = field ? field->playerMoveField : 450;
    Vector3 outward = point == Vector3() ? forward : normalized({point.x, 0, point.z});
    Vector3 from = outward * edge + upward * float(Random::whole(350, 750));
    // The ship is up there before the routine begins, since flyIn waits up to three seconds before
    // it moves it.
    unit.transform().jumpTo(from, looking(-outward));
    flyIn(unit, from, point + Vector3{float(Random::whole(-10, 10)), float(Random::whole(-10, 10)), float(Random::whole(-10, 10))},
          std::move(onArrived));
}

static Routine flyOut(ShipController& unit, Vector3 point, bool destroyOnExit, std::function<void()> onExit) {
    auto* pilot = unit.movementController();
    // Without a movement controller nothing happens: the ship stays, and onExit is not called.
    if (!pilot) co_return;
    pilot->setEnabled(true);
    pilot->shouldConstrainByBounds = false;
    pilot->moveTo(point);
    // Waits only for a move that has begun; without one, this would wait for an end that may not
    // come.
    if (pilot->isMoving()) co_await pilot->onMoveEnd;
    Hold unharmed(unit.damageOff);
    pilot->performExitSequence();
    // Asked before the ship leaves the registry; the new target is sought afterwards, when the
    // ship is no longer among the units to choose from.
    bool wasTarget = BattleScreen::current().target() == &unit;
    if (auto* mission = MissionConfigService::instance()) mission->shipManager().remove(unit);
    if (wasTarget) BattleScreen::current().targetClosestEnemyTo(unit.transform().position());
    // Called while the ship still exists; its object goes five seconds later at the earliest.
    if (onExit) onExit();
    co_await seconds(liftsAfter);
    if (destroyOnExit) unit.object().destroy();
}

void ShipArrival::exit(ShipController& unit, std::optional<Vector3> point, bool destroyOnExit, std::function<void()> onExit) {
    auto* field = BattleEnvironmentService::instance();
    flyOut(unit, point.value_or(field ? field->getRandomPointOnPlayerMoveField() : unit.transform().forward() * 450.f), destroyOnExit,
           std::move(onExit));
}
