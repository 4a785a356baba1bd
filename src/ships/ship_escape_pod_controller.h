#pragma once

#include "engine/scene/component.h"

class ShipController;

/// The boats of a ship. They leave a wreck before it goes up, each under a white lamp, drift clear of the blast and then make
/// for the edge of the field. An enemy's can be stopped by shooting out its engines; a boat that drifts can be picked up.
class ShipEscapePodController : public Component {
public:
    void launch(int count);
    Event<const std::vector<ShipController*>&> onEscapePodsLaunched;

    /// The kind of the boats; each side has its own.
    std::string escapePod = "escape_pod";

    void fields(Fields& f) override { f("escapePod", escapePod); }
};

/// One boat on its way.
class EscapePodController : public Component {
public:
    /// From a wreck that goes up in so many seconds.
    void leave(float blast);
    /// Drifts, and anybody may take it aboard.
    bool canBePickedUp() const { return adrift; }
    Event<> onAdrift;

private:
    Routine flee(float blast);
    void drift();

    bool adrift = false;
};
