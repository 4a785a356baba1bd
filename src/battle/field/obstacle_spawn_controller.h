#pragma once

#include "battle/field/drift_spawner.h"
#include "foundation/scenes/services.h"

class ObstacleController;
struct MissionObstacles;

/// Sends rocks and ice across the battlefield, in waves. What it has sent drifts on when the battle is decided, and
/// breaks in silence when it is over.
class ObstacleSpawnController : public DriftSpawner, public SceneService<ObstacleSpawnController> {
public:
    ObstacleSpawnController() : DriftSpawner("obstacle", 15) {}
    void setup(const MissionObstacles& settings);
    /// What the number of obstacles in a wave is multiplied by.
    float spawnCountMultiplier = 1;
    /// What the speed of each obstacle is multiplied by.
    float obstacleSpeedMultiplier = 1;
    /// The most obstacles in a wave, before `spawnCountMultiplier`.
    float maxPerWave = 1;

    std::vector<ObstacleController*> obstacleInstances() const;
    void destroyAllObstacles(bool disableSound = false);

    void fields(Fields& f) override;
    /// As the mission has it, before the hazards of its maps change that.
    void onCreate() override;
    void onStart() override;
    void onFrame(float seconds) override;

protected:
    void onSpawnDue() override;

private:
    void spawnRandomObstacle();

    /// How many of the present wave are still to come.
    int obstaclesToSpawn = 0;
};
