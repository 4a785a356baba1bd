#pragma once

#include "battle/field/drift_spawner.h"
#include "foundation/scenes/services.h"

struct MissionPickups;

/// Now and then lets something drift by that is worth fetching.
class PickupSpawnController : public DriftSpawner, public SceneService<PickupSpawnController> {
public:
    PickupSpawnController() : DriftSpawner("pickup", 10) {}
    void setup(const MissionPickups& settings);

    /// As the mission has it.
    void onStart() override;

protected:
    void onSpawnDue() override;
    void clear() override;
};
