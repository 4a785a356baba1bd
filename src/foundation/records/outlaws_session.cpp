/*
 * Ties the saved state of an Outlaws run to its keys and answers questions about a sector's map. A
 * Session holds the current Sector, which holds its MapNodes, and each node may hold a Mission.
 * The lookups rely on the boss node being last in the map.
 */
#include "foundation/records/outlaws_session.h"

#include <algorithm>

#include "engine/interface/texts.h"
#include "foundation/defaults_service.h"

namespace Outlaws {

void MapNode::fields(Fields& f) {
    f("nodeName", nodeName);
    f("nodePos", nodePos);
    f("cost", cost);
    f("modifiers", modifiers);
    f("mission", mission);
    f("backwardNeighbors", backwardNeighbors);
    f("forwardNeighbors", forwardNeighbors);
}

void EnvParticleParams::fields(Fields& f) {
    f("maxParticles", maxParticles);
    f("orbitalYConstant", orbitalYConstant);
    f("velocityOverLifeTimeConstant", velocityOverLifeTimeConstant);
}

void Sector::fields(Fields& f) {
    f("name", name);
    f("initialThreatLevel", initialThreatLevel);
    f("threatLevel", threatLevel);
    f("skyboxName", skyboxName);
    f("environmentFxName", environmentFxName);
    f("envParams", envParams);
    f("currentLocation", currentLocation);
    f("map", map);
}

void Session::fields(Fields& f) {
    f("gameMode", gameMode);
    f("totalSectors", totalSectors);
    f("shipKills", shipKills);
    f("missions", missions);
    f("completeMissions", completeMissions);
    f("totalMoney", totalMoney);
    f("previousBoss", previousBoss);
    f("currentShip", currentShip);
    f("currentShipHp", currentShipHp);
    f("currentSector", currentSector);
    f.derived("isEmpty", &Session::isEmpty);
}

std::string Sector::displayName() const {
    // In "4037-KX sector_kettle_ness" the space is at 7, so number is 8: "4037-KX " keeps its
    // space and the rest is the key. Without a space, npos + 1 wraps to 0 and the whole name is
    // the key.
    const size_t number = name.find(' ') + 1;
    const std::string key = name.substr(number);
    return ui::plainText(name.substr(0, number)) +
           (DefaultsService::isDefaultString(key) ? DefaultsService::getDefaultString(key) : ui::plainText(key));
}

const Mission* Sector::bossMission() const {
    // The pointer leads into the map itself, so it must not outlive a change to the map.
    return map.empty() || !map.back().mission ? nullptr : &*map.back().mission;
}
bool Sector::didReachEnd() const { return currentLocation == (map.empty() ? "" : map.back().nodeName); }

// Compares display codes, not objects, so a copy of the mission finds its node, too.
const MapNode* Sector::findNode(const Mission& mission) const {
    auto node = std::ranges::find_if(
        map, [&](auto& n) { return (n.mission ? n.mission->display.code : "") == mission.display.code; });
    return node == map.end() ? nullptr : &*node;
}

}  // namespace Outlaws
