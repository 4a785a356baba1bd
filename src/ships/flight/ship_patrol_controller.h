#pragma once

#include "foundation/motion/patrol.h"

class ShipMovementController;

/// The way of a ship: the player's orders and the routes of missions. It draws nothing; whoever shows the way reads
/// `remainingWaypoints`.
class ShipPatrolController : public Patrol {
public:
    void onFrame(float seconds) override;

private:
    ShipMovementController* movementController() const;
    Event<>* arrivals() const override;
    void sendTo(Vector3 point) override;
    void halt() override;
};
