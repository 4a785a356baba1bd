#pragma once

#include "engine/scene/component.h"

class ShipController;

/// Something that is built into a unit, on its object or below it: armour, engines, rooms.
class ShipPart : public Component {
protected:
    ShipController& ship() const;

private:
    /// Looked up once: it is asked for many times in each step.
    mutable Handle<ShipController> carrier;
};
