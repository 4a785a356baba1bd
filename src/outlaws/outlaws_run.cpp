/*
 * Starts a run, leads it from sector to sector and answers where its ship may go. begin and
 * enterNextSector both end in fill, which gives a map its costs, missions, starting place and sky.
 * isWhole checks a sector against the ships, maps and skies at hand, and the remaining functions
 * look nodes up by name.
 */
#include "outlaws/outlaws_run.h"

#include <algorithm>

#include "engine/data/json.h"
#include "engine/files/resources.h"
#include "foundation/saves/prefs_service.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::MapNode, Outlaws::Sector, Outlaws::Session;

static constexpr const char* tutorialRun = "Levels/Runs/tutorial.json";
static const std::string skies = "Skyboxes";

/// What is not laid down for a sector is drawn as everywhere.
static void fill(Session& run) {
    // Works on a copy, because the generator reads the run, its sector included, while it writes
    // the map.
    OutlawsContentGenerator::Map map = run.currentSector->map;
    OutlawsContentGenerator::generateMapCosts(map);
    OutlawsContentGenerator::generateMapMissions(map, run);
    run.currentSector->map = std::move(map);
    run.currentSector->currentLocation = run.currentSector->map.front().nodeName;
    // Has to follow the missions: until then it names the boss of the sector before, which the
    // draw tries to avoid.
    run.previousBoss = run.currentSector->bossMission()->display.code;
    // Only the bare name is kept, as isWhole looks for it among bare names: "Skyboxes/" and its
    // slash are cut off.
    run.currentSector->skyboxName = OutlawsContentGenerator::generateSkyboxPath().substr(skies.size() + 1);
}

Session OutlawsRun::begin(OutlawsGameMode mode) {
    Session run{.gameMode = mode};
    // Replaces the whole run, mode included, so the ship and its hull are set afterwards.
    if (mode == OutlawsGameMode::Tutorial) run = fromJson<Session>(resources::require(tutorialRun), tutorialRun);
    const Ship& ship = PrefsService::currentPlayerShip();
    run.currentShip = ship.prefabName;
    run.currentShipHp = ship.getMaxHp();
    if (run.isEmpty()) enterNextSector(run);
    else fill(run);
    return run;
}

void OutlawsRun::enterNextSector(Session& run) {
    run.currentSector = OutlawsContentGenerator::generateSector(run.gameMode);
    run.currentSector->map = OutlawsContentGenerator::generateMap(run.gameMode);
    // Comes before fill, since the modifiers decide the type of each mission.
    OutlawsContentGenerator::generateMapModifiers(run.currentSector->map, run.gameMode);
    fill(run);
}

static bool canBeFought(const Mission& mission) {
    auto isKnown = [](const Ship& ship) { return Ship::named(ship.prefabName) != nullptr; };
    auto isThere = [](const std::string& map) { return !resources::find(map + ".json").empty(); };
    return mission.isOutlaws() && std::ranges::all_of(mission.mapPaths, isThere) &&
           std::ranges::all_of(mission.enemies, isKnown) && std::ranges::all_of(mission.friendlies, isKnown);
}

bool OutlawsRun::isWhole(const Sector& sector) {
    auto isThere = [&](const auto& neighbour) { return findNode(sector, neighbour.first); };
    auto isWholeNode = [&](const MapNode& node) {
        // Only the first node may be without a mission.
        return (node.mission ? canBeFought(*node.mission) : &node == &sector.map.front()) &&
               std::ranges::all_of(node.forwardNeighbors, isThere);
    };
    // The empty map is ruled out first, and each later test runs only if those before it held.
    return !sector.map.empty() && findNode(sector, sector.currentLocation) &&
           std::ranges::count(resources::names(skies, ".json"), sector.skyboxName) > 0 &&
           std::ranges::all_of(sector.map, isWholeNode);
}

// The pointer leads into the sector's own map, so it holds only as long as that map is unchanged.
const MapNode* OutlawsRun::findNode(const Sector& sector, const std::string& name) {
    auto found = std::ranges::find(sector.map, name, &MapNode::nodeName);
    return found == sector.map.end() ? nullptr : &*found;
}

const MapNode& OutlawsRun::here(const Sector& sector) {
    const MapNode* found = findNode(sector, sector.currentLocation);
    // An unknown location counts as the start; the map must not be empty.
    return found ? *found : sector.map.front();
}

bool OutlawsRun::canMoveTo(const Sector& sector, const std::string& name) {
    return here(sector).forwardNeighbors.contains(name);
}
