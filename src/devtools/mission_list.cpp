/*
 * Finds missions by short names and turns them into launches. The names come from three sources:
 * files of the campaign, generated kinds, and files of bosses. Nothing is cached, so each call
 * reads the folders anew. names() and launchOf() use the same filtered lists, so a name that one
 * gives is a name that the other finds.
 */
#include "devtools/mission_list.h"

#include <algorithm>

#include "engine/data/enum_values.h"
#include "engine/files/resources.h"
#include "foundation/saves/prefs_service.h"
#include "menus/instant_action.h"
#include "missions/generated/outlaws_mission_controller.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/outlaws_content_generator.h"
#include "outlaws/outlaws_run.h"

// Without a slash, rfind gives npos, and adding 1 wraps it to 0, so the whole text comes back.
// "Levels/Missions/e0m1" gives "e0m1".
static std::string nameOfFile(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// Cuts ".json" off each path, since fromJson takes it without the ending. A file that yields no
// mission is passed over, and so is one that canBePlayed turns down.
static std::vector<Mission> written(const std::string& folder, bool (*canBePlayed)(const Mission&)) {
    std::vector<Mission> missions;
    for (const std::string& file : resources::list(folder, ".json"))
        if (auto mission = Mission::fromJson(file.substr(0, file.rfind('.'))); mission && canBePlayed(*mission))
            missions.push_back(*mission);
    return missions;
}

static std::vector<Mission> campaign() {
    return written("Levels/Missions", [](const Mission& mission) {
        return !mission.mapPaths.empty() || !mission.enemies.empty() || !mission.friendlies.empty();
    });
}

static std::vector<Mission> bosses() {
    return written("Levels/Outlaws/Boss", [](const Mission& boss) { return !boss.mapPaths.empty(); });
}

// A kind without maps is left out, so it is neither listed nor found by launchOf.
static std::vector<Outlaws::MissionType> generated() {
    std::vector<Outlaws::MissionType> types = valuesOf<Outlaws::MissionType>();
    std::erase_if(types, [](auto type) { return OutlawsMissionsManager::missionMaps(type).empty(); });
    return types;
}

std::vector<std::string> MissionList::names() {
    std::vector<std::string> names;
    for (const Mission& mission : campaign()) names.push_back(nameOfFile(mission.assetPath));
    std::ranges::copy(namesOfRuns(), std::back_inserter(names));
    return names;
}

std::vector<std::string> MissionList::namesOfRuns() {
    std::vector<std::string> names;
    for (Outlaws::MissionType type : generated()) names.push_back(nameOf(type));
    for (const Mission& boss : bosses()) names.push_back(nameOfFile(boss.assetPath));
    return names;
}

// Searches the campaign first, then generated kinds, then bosses, so the earlier source wins if
// two share a name. Moving a mission out is fine, as the list is a temporary that ends with the
// loop.
BattleLaunch MissionList::launchOf(const std::string& name) {
    for (Mission& mission : campaign()) {
        if (nameOfFile(mission.assetPath) != name) continue;
        mission.difficulty = MissionDifficulty::Normal;  // as the menu suggests
        return {.mission = std::move(mission)};
    }
    for (Outlaws::MissionType type : generated())
        if (nameOf(type) == name) return {.mission = InstantAction::generateMission(type), .isInstantAction = true};
    for (Mission& boss : bosses()) {
        if (nameOfFile(boss.assetPath) != name) continue;
        boss.difficulty = MissionDifficulty::Normal;
        if (boss.skyboxPath.empty()) boss.skyboxPath = OutlawsContentGenerator::generateSkyboxPath();
        return {.mission = std::move(boss), .isInstantAction = true};
    }
    throw std::runtime_error("there is no mission " + name + "; tools/bot --list names all");
}

// What a run holds is left to chance, so up to 100 runs are begun until one has a node with this
// kind of mission. Only that run is saved here, and the launch carries the node's cost and name as
// its stakes.
BattleLaunch MissionList::launchInRun(const std::string& name, OutlawsGameMode mode, int threat) {
    constexpr int mostSectors = 100;
    for (int i = 0; i < mostSectors; ++i) {
        Outlaws::Session run = OutlawsRun::begin(mode);
        Outlaws::Sector& sector = *run.currentSector;
        sector.threatLevel = sector.initialThreatLevel = threat;
        for (Outlaws::MapNode& node : sector.map) {
            if (!node.mission || nameOf(*node.mission->outlawsMission) != name) continue;
            // The node's mission was drawn before the threat was changed, so it is drawn again.
            // This has to come before the save, or the stored run would hold the old one.
            node.mission = OutlawsContentGenerator::generateMission(*node.mission->outlawsMission, node, run);
            PrefsService::updatePlayableOutlawsSession(run);
            return {.mission = *node.mission,
                    .from = Constants::Scene::OutlawsMapScene,
                    .stakes = BattleLaunch::Stakes{.fuelSpend = float(node.cost), .nextNode = node.nodeName}};
        }
    }
    throw std::runtime_error("there is no " + name + " in runs of " + nameOf(mode));
}

void MissionList::tellStory() {
    // Each episode is a copy, so the changes last only because saveEpisodeProgress is called for
    // it.
    for (Episode episode : PrefsService::playableEpisodes()) {
        episode.isAvailable = true;
        for (MissionProgressItem& mission : episode.missionItems) mission.isUnlocked = mission.isCompleted = true;
        PrefsService::saveEpisodeProgress(episode);
    }
}

// Takes the name of any Outlaws::Modifier. The set is static and nothing here removes from it, so
// the choice outlasts a single battle.
void MissionList::invite(const std::string& visitor) {
    for (Outlaws::Modifier one : valuesOf<Outlaws::Modifier>())
        if (nameOf(one) == visitor) return void(OutlawsMissionController::alwaysSpawned.insert(one));
    throw std::runtime_error("nobody is called " + visitor);
}
