#include "battle/field/obstacle_spawn_controller.h"
#include "combat/battle_mission.h"
#include "foundation/records/mission.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// A storm of rocks. It takes the place of all else that drifts through the battle, and its gravel flies past the
/// player's ship.
class FastAsteroidsHazardController : public Component {
public:
    MissionObstacles obstacle;

    void fields(Fields& f) override { f("obstacle", obstacle); }

    void onStart() override {
        auto* spawner = ObstacleSpawnController::instance();
        if (!spawner) return;
        const bool isHard = BattleMission::difficulty() == MissionDifficulty::Hard;
        if (isHard) {
            constexpr float startDelay = 0.5f, spawnDelay = 0.8f;
            obstacle.startDelay *= startDelay;
            obstacle.minSpawnDelay *= spawnDelay;
            obstacle.maxSpawnDelay *= spawnDelay;
            spawner->spawnCountMultiplier *= 2;
            spawner->obstacleSpeedMultiplier *= 2;
        }
        spawner->setup(obstacle);
        spawner->setEnabled(true);
    }

    void onFrame(float) override {
        if (const ShipController* flagship = ShipInstanceManager::flagship())
            transform().setPosition(flagship->transform().position());
    }

    void onDisable() override {
        if (auto* spawner = ObstacleSpawnController::instance()) spawner->setEnabled(false);
    }
};
static const RegisterComponent<FastAsteroidsHazardController> registered;
