/*
 * Sets up the shared obstacle spawner for a storm at the start, follows the player's ship each
 * frame, and switches the spawner off when disabled. The mission's own settings win, and this
 * object's fill in where those are absent or name no prefabs. Without a spawner or a mission the
 * start does nothing.
 */
#include "battle/field/obstacle_spawn_controller.h"
#include "combat/battle_mission.h"
#include "foundation/records/mission.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// A storm of rocks: those of the mission, or its own where that has none. Its gravel flies past the player's ship.
class FastAsteroidsHazardController : public Component {
public:
    MissionObstacles obstacle;

    void fields(Fields& f) override { f("obstacle", obstacle); }

    void onStart() override {
        auto* spawner = ObstacleSpawnController::instance();
        auto* mission = BattleMission::instance();
        if (!spawner || !mission) return;
        // This is a reference, so the fallback is written into the mission itself.
        std::optional<MissionObstacles>& settings = mission->missionConfig.obstacle;
        if (!settings || settings->prefabNames.empty()) settings = obstacle;
        // The changes for hard go into a copy, and the mission keeps its own delays: a minimum of
        // 10 stays 10 there and becomes 8 here.
        MissionObstacles storm = *settings;
        if (BattleMission::difficulty() == MissionDifficulty::Hard) {
            constexpr float startDelay = 0.5f, spawnDelay = 0.8f;
            storm.startDelay *= startDelay;
            storm.minSpawnDelay *= spawnDelay;
            storm.maxSpawnDelay *= spawnDelay;
            spawner->spawnCountMultiplier *= 2;
            spawner->obstacleSpeedMultiplier *= 2;
        }
        spawner->setup(storm);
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
