#pragma once

#include "engine/scene/component.h"

class ShipController;

/// The boats of a ship. As likely as its record says, they leave a wreck before it goes up, each under a white lamp,
/// drift clear of the blast and then make for the edge of the field. An enemy's can be stopped by shooting out its
/// engines; a boat that drifts can be picked up.
class ShipEscapePodController : public Component {
public:
    void launch(int count);
    Event<const std::vector<ShipController*>&> onEscapePodsLaunched;

    /// The kind of the boats; each side has its own.
    std::string escapePod = "escape_pod";
    /// The boats are neutral. Otherwise they count for their side, and a battle is not won while an enemy's is there.
    bool addAsNeutral = true;

    void onCreate() override;
    void fields(Fields& f) override {
        f("escapePod", escapePod);
        f("addAsNeutral", addAsNeutral);
    }
};
