/*
 * Sends obstacles in waves from beside the picture. The base class tells when a wave is due; the
 * wave is then only a count, which the frame handler works off at one attempt a frame. Settings
 * come from the mission at creation, and a hazard may replace them later through setup. When the
 * battle has ended, the obstacles that remain are broken without sound.
 */
#include "battle/field/obstacle_spawn_controller.h"

#include "combat/battle_mission.h"
#include "combat/battle_stage.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<ObstacleSpawnController> registered;

/// Outside of the picture, in pixels.
static constexpr float besidePicture = 100;
/// An obstacle that comes farther than this from the player's ship has lived half of its time.
static constexpr float farAway = 250;

void ObstacleSpawnController::fields(Fields& f) {
    DriftSpawner::fields(f);
    f("maxPerWave", maxPerWave);
}

void ObstacleSpawnController::setup(const MissionObstacles& settings) {
    maxPerWave = settings.maxPerWave;
    take(settings);
}

void ObstacleSpawnController::onCreate() {
    if (auto* mission = BattleMission::instance(); mission && mission->missionConfig.obstacle)
        setup(*mission->missionConfig.obstacle);
}

void ObstacleSpawnController::onStart() {
    if (auto* stage = BattleStage::instance())
        stage->onBattleStateEntered.subscribe(*this, [this](BattleState state) {
            if (state == BattleState::DidEnd) destroyAllObstacles(true);
        });
}

/// No obstacle comes while the player watches, nor just afterwards: he could not get out of the way.
void ObstacleSpawnController::onFrame(float seconds) {
    if (Cutscene::isActive()) return wait();
    DriftSpawner::onFrame(seconds);
    if (obstaclesToSpawn <= 0) return;
    // Counted off before the attempt: a failed draw or a missing place uses up its turn and is not
    // tried again.
    --obstaclesToSpawn;
    spawnRandomObstacle();
}

void ObstacleSpawnController::onSpawnDue() {
    // With a maxPerWave of 3 and a multiplier of 2, a number between 1 and 6 is drawn and rounded.
    // It is added, so what is left of an earlier wave still comes.
    obstaclesToSpawn += int(rounded(Random::real(1, maxPerWave * spawnCountMultiplier)));
}

void ObstacleSpawnController::spawnRandomObstacle() {
    const SceneObject* kind = drawKind();
    if (!kind || !Random::chance(kind->require<ObstacleController>().obstacle.spawnFrequency)) return;
    const auto place = placeBesidePicture(besidePicture);
    if (!place) return;
    auto& obstacle = spawn(*kind, *place).require<ObstacleController>();
    // Top speed and acceleration grow with the first speed, so that the old limit does not hold a
    // faster obstacle back.
    for (float* speed : {&obstacle.obstacle.initialSpeed, &obstacle.obstacle.maxSpeed, &obstacle.obstacle.acceleration})
        *speed *= obstacleSpeedMultiplier;
    const ShipController* player = ShipInstanceManager::flagship();
    if (player && distance(player->transform().position(), *place) > farAway)
        obstacle.lifeTime = obstacle.obstacle.maxLifeTime / 2;
}

std::vector<ObstacleController*> ObstacleSpawnController::obstacleInstances() const {
    return object().allInChildren<ObstacleController>(Which::All);
}

void ObstacleSpawnController::destroyAllObstacles(bool disableSound) {
    // Without this the rest of the wave would still come in the next frames.
    obstaclesToSpawn = 0;
    for (ObstacleController* obstacle : obstacleInstances()) {
        if (disableSound) obstacle->silence();
        obstacle->onDestroyObstacle();
    }
}
