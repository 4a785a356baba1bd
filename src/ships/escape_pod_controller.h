#pragma once

#include "engine/scene/component.h"

class ShipController;
struct Ship;

/// One boat on its way from a wreck to the edge of the field, or into somebody's hold.
class EscapePodController : public Component {
public:
    /// As that kind of boat, from a wreck whose blast is over in so many seconds. Nothing hurts it until then.
    void leave(Ship record, float blast);
    /// It drifts, and anybody may take it aboard.
    bool canBePickedUp() const;
    void convertToPickup();
    Event<> onAdrift;

private:
    ShipController& pod() const;
    Routine settle(float blast);
    Routine flee(float delay);
    Routine drift();
    void leaveRegistry();

    Routine flight;
    bool adrift = false;
};
