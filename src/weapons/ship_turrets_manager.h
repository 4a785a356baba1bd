#pragma once

#include "engine/scene/component.h"

class TurretController;

/// The guns of a unit: one on each mount, as its record has them.
class ShipTurretsManager : public Component {
public:
    /// Anew, after the loadout has changed.
    void spawnTurrets();
    std::vector<TurretController*> turrets() const;

    void onStart() override { spawnTurrets(); }
};
