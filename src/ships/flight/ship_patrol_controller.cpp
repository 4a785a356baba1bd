#include "ships/flight/ship_patrol_controller.h"

#include "ships/flight/ship_movement_controller.h"

static const RegisterComponent<ShipPatrolController> registered;

ShipMovementController* ShipPatrolController::movementController() const { return get<ShipMovementController>(); }

Event<>* ShipPatrolController::arrivals() const {
    auto* pilot = movementController();
    return pilot ? &pilot->onMoveEnd : nullptr;
}

void ShipPatrolController::sendTo(Vector3 point) { movementController()->moveTo(point); }
void ShipPatrolController::halt() { movementController()->cancelMove(true); }

void ShipPatrolController::onFrame(float seconds) {
    Patrol::onFrame(seconds);
    // A ship does not set off for a point at which it stands, and so would never report that it has arrived.
    auto point = currentWaypoint();
    auto* pilot = point ? movementController() : nullptr;
    if (pilot && !pilot->isMoving() && pilot->distanceTo(*point) <= pilot->moveTargetErrorMargin) onWaypointMoveEnd();
}
