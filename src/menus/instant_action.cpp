/*
 * Makes a single battle with the generator of the Outlaws runs, outside any run. generateMission()
 * draws what the caller leaves open, passes it on with a session made just for this call, and then
 * adjusts the mission that comes back. start() hands such a mission to BattleLaunch.
 */
#include "menus/instant_action.h"

#include "battle/battle_launch.h"
#include "engine/data/enum_values.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::MissionType;

/// Any kind of fight that there are maps for, each as likely.
static MissionType drawType() {
    std::vector<MissionType> types;
    // A type enters the list once, however many maps it has, which keeps the draw even.
    for (MissionType type : valuesOf<MissionType>())
        if (type != MissionType::Freeport && type != MissionType::BossFight &&
            !OutlawsMissionsManager::missionMaps(type).empty())
            types.push_back(type);
    return Random::pick(types);
}

/// More often than not the weather is fair.
static Outlaws::MapNode drawNode() {
    constexpr float hazardChance = 0.4f;
    Outlaws::MapNode node;
    // In 4 of 10 draws the node carries the hazard; in the others it has no modifier.
    if (Random::chance(hazardChance)) node.modifiers.push_back(Outlaws::Modifier::Hazard);
    return node;
}

Mission InstantAction::generateMission(std::optional<MissionType> type) {
    Outlaws::Session run{.currentSector = Outlaws::Sector{.name = "INSTANT_ACTION"}};
    // A type that the caller names is taken as it is; only drawType() looks whether there are
    // maps.
    Mission mission = OutlawsContentGenerator::generateMission(type ? *type : drawType(), drawNode(), run);
    if (mission.getHazardType() != Outlaws::HazardType::FastAsteroids)  // which brings its own
        mission.obstacle = OutlawsContentGenerator::generateObstacles();
    mission.display.names.setCurrent(DefaultsService::getDefaultString("main_menu_title_instant_action"));
    mission.display.code = "{$playerShipName}";  // it has no place on a map
    mission.canEscape = false;
    mission.escapeTimerSeconds = -1;
    return mission;
}

void InstantAction::start(bool stopsInHangar) {
    BattleLaunch{.mission = generateMission(), .isInstantAction = true, .stopsInHangar = stopsInHangar}.start();
}
