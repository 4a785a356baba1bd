#include "menus/instant_action.h"

#include "battle/battle_launch.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::MissionType;

/// As at any other node, as far as there are maps for it.
static MissionType drawType() {
    constexpr int mostTries = 20;
    for (int i = 0; i < mostTries; ++i)
        if (MissionType type = OutlawsContentGenerator::getMissionType({});
            !OutlawsMissionsManager::missionMaps(type).empty())
            return type;
    return MissionType::Elimination;
}

/// More often than not the weather is fair.
static Outlaws::MapNode drawNode() {
    constexpr float hazardChance = 0.4f;
    Outlaws::MapNode node;
    if (Random::chance(hazardChance)) node.modifiers.push_back(Outlaws::Modifier::Hazard);
    return node;
}

Mission InstantAction::generateMission(std::optional<MissionType> type) {
    Outlaws::Session run{.currentSector = Outlaws::Sector{.name = "INSTANT_ACTION"}};
    Mission mission = OutlawsContentGenerator::generateMission(type ? *type : drawType(), drawNode(), run);
    if (mission.getHazardType() != Outlaws::HazardType::FastAsteroids)  // which brings its own
        mission.obstacle = OutlawsContentGenerator::generateObstacles();
    mission.display.names.setCurrent(DefaultsService::getDefaultString("main_menu_title_instant_action"));
    mission.display.code = "{$playerShipName}";  // it has no place on a map
    mission.display.imagePath = "Levels/Missions/e1m4/mission";
    mission.canEscape = false;
    mission.escapeTimerSeconds = -1;
    return mission;
}

void InstantAction::start(bool stopsInHangar) {
    BattleLaunch{.mission = generateMission(), .isInstantAction = true, .stopsInHangar = stopsInHangar}.start();
}
