#pragma once

#include <optional>

#include "engine/scene/component.h"

class ShipController;
struct Ship;

/// One boat on its way from a wreck to the edge of the field, or into somebody's hold.
class EscapePodController : public Component {
public:
    /// It becomes a boat of that kind, and leaves a wreck whose blast is over in so many seconds. Nothing hurts it
    /// until then.
    void leave(Ship record, float blast);
    /// It makes for this place and waits there, instead of leaving the field.
    std::optional<Vector3> haven;
    /// In a moment anybody may take it aboard. It flies on as long as its engines let it.
    void convertToPickup();
    bool canBePickedUp() const;
    /// From now on it can be picked up.
    Event<> onCollectable;

private:
    ShipController& pod() const;
    Routine settle(float blast);
    Routine flee(float delay);
    Routine putHooksOut();

    bool isConverted = false;
};
