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
    /// On top of what mission and template say: how many come in a wave, and how fast.
    float spawnCountMultiplier = 1, obstacleSpeedMultiplier = 1;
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

    /// Of the wave that is coming.
    int obstaclesToSpawn = 0;
};
