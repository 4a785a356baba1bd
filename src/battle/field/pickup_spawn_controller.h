#pragma once

#include "battle/field/drift_spawner.h"
#include "foundation/scenes/services.h"

class PickupController;
struct MissionPickups;

/// Now and then lets something drift by that is worth fetching.
class PickupSpawnController : public DriftSpawner, public SceneService<PickupSpawnController> {
public:
    PickupSpawnController() : DriftSpawner("pickup", 10) {}
    void setup(const MissionPickups& settings) { take(settings); }

    std::vector<PickupController*> pickupInstances() const;
    void destroyAllPickups(bool disableSound = false);
    /// While they are off nobody can take them. Nothing in the game uses it at present.
    void toggleAllPickups(bool isEnabled);

    /// As the mission has it.
    void onStart() override;

protected:
    void onSpawnDue() override;
};
