#pragma once

#include "engine/scene/component.h"

class PickupController;
class ShipController;

/// A ship's claw. It shoots out on its rope at any pickup or boat that comes near, one at a time, and hauls it in; what
/// touches the hull is taken aboard. Whatever cuts a haul short lets the thing go.
class ItemGrabberController : public Component {
public:
    /// Units that it reaches, before buffs.
    float grabbingRadius = 30;
    bool isGrabbing() const { return haul.running(); }

    void fields(Fields& f) override { f("grabbingRadius", grabbingRadius); }
    void onFrame(float seconds) override;
    void onDisable() override { haul.stop(); }

private:
    /// The unit that carries it.
    ShipController* ship() const;
    bool canGrab(const PickupController& item) const;
    PickupController* findItem() const;
    Routine grab(Handle<PickupController> item);

    Routine haul;
};
