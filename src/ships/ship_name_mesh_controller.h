#pragma once

#include "engine/scene/component.h"

/// The name of a ship, on its hull. The lettering beside this shows it, and a new one as soon as the player gives it.
class ShipNameMeshController : public Component {
public:
    /// Units from which the name is read best.
    float viewDistance = 10;

    void fields(Fields& f) override { f("viewDistance", viewDistance); }
    void onCreate() override;
};
