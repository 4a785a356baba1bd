#include "menus/instant_action.h"

#include "battle/battle_launch.h"
#include "engine/interface/texts.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "foundation/saves/prefs_service.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::MissionType;

/// As at a node without modifiers, as far as there are maps for it.
static MissionType drawType() {
    constexpr int mostTries = 20;
    for (int i = 0; i < mostTries; ++i)
        if (MissionType type = OutlawsContentGenerator::getMissionType({});
            !OutlawsMissionsManager::missionMaps(type).empty())
            return type;
    return MissionType::Elimination;
}

Mission InstantAction::generateMission(std::optional<MissionType> type) {
    Outlaws::Session run{.currentSector = Outlaws::Sector{.name = "INSTANT_ACTION"}};
    Mission mission = OutlawsContentGenerator::generateMission(type ? *type : drawType(), {}, run);
    mission.display.names.setCurrent(DefaultsService::getDefaultString("main_menu_title_instant_action"));
    mission.display.code =
        ui::plainText(PrefsService::currentPlayerShip().display.nameOrUnknown());  // it has no place on a map
    mission.display.imagePath = "Levels/Missions/e1m4/mission";
    mission.canEscape = false;
    mission.escapeTimerSeconds = -1;
    return mission;
}

void InstantAction::start() { BattleLaunch{.mission = generateMission(), .isInstantAction = true}.start(); }
