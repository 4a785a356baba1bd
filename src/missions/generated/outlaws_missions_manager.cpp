#include "missions/generated/outlaws_missions_manager.h"

#include "battle/mission_config_service.h"
#include "combat/battle_environment_service.h"
#include "engine/base/log.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/generated_mission_controller.h"
#include "ships/ship_instance_manager.h"

std::vector<std::string> OutlawsMissionsManager::missionMaps(Outlaws::MissionType type) {
    const std::string folder = "Maps/" + nameOf(type);
    return resources::hasFolder(folder) ? resources::names(folder, ".json") : std::vector<std::string>();
}

SceneObject* OutlawsMissionsManager::spawnMission(Outlaws::MissionType type, const OutlawsMissionControllerData& run) {
    std::vector<std::string> maps = missionMaps(type);
    if (maps.empty()) {
        logWarning("OutlawsMissionsManager WARNING - there is no mission map for " + nameOf(type));
        return nullptr;
    }
    const Placement anyWay{.rotation = aroundAxis(upward, Random::real(0, 360)), .active = false};
    SceneObject& map = Engine::current().scene().instantiate(Random::pick(maps), anyWay);
    const MissionConfigService& battle = *MissionConfigService::instance();
    if (auto* waves = map.get<EnemyWaves>()) {
        // Heavy ships that the player has chosen come as he chose them.
        if (battle.missionConfig.spawnEnemiesOnStart) waves->heavyWave.reset();
        // The waves suit the enemies as they were drawn or chosen: on Hard they are as many.
        waves->suit(battle.shipManager().enemyShipConfigs);
        // The enemies who wait for the player are the first wave.
        waves->currentEnemyWave = battle.missionConfig.spawnEnemiesOnStart;
    }
    // The difficulty of the run comes last: what high risk adds comes in full, however heavy the ships are.
    map.require<GeneratedMissionController>().applyDifficultyScaling(run);
    for (SceneObject* scenery : MissionConfigService::findMapEnvObjects(map))
        BattleEnvironmentService::instance()->addToSharedContainer(*scenery);
    return &map;
}
