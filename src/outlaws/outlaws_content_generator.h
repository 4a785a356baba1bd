#pragma once

#include <span>

#include "foundation/records/outlaws_session.h"

/// Draws all that a sector holds: its name and threat, its map, what waits at each node, the battles that are fought
/// there, what their ships leave behind, and what a finished run pays. Instant action and skirmishes borrow from it.
/// The lists that it draws from lie in resources/Defaults/Outlaws.
///
/// A map is a list of nodes: the start first, the boss last.
namespace OutlawsContentGenerator {

using Map = std::vector<Outlaws::MapNode>;
using Modifiers = std::vector<Outlaws::Modifier>;

// Sectors: see sector_content.cpp.
/// A sector with a name and a threat, and no map yet.
Outlaws::Sector generateSector(OutlawsGameMode mode);
/// Where the nodes of a map lie, and which are linked. There are only nodes that a ship can pass on its way from start
/// to boss. See sector_map.cpp.
Map generateMap(OutlawsGameMode mode);
void generateMapCosts(Map& map);
/// What waits at the nodes: nothing at the start and at the boss, a freeport right after the start, and only so many of
/// each kind.
void generateMapModifiers(Map& map, OutlawsGameMode mode);
/// What is played at a node with these modifiers.
Outlaws::MissionType getMissionType(const Modifiers& modifiers);
bool has(const Modifiers& modifiers, Outlaws::Modifier modifier);
std::string generateBaseDefenseStructureName();
std::string generateFreeportName();

// Battles: see mission_content.cpp. The run needs its sector.
/// A mission for every node but the start.
void generateMapMissions(Map& map, const Outlaws::Session& run);
/// A mission of this type, at a node between start and boss.
Mission generateMission(Outlaws::MissionType type, const Outlaws::MapNode& node, const Outlaws::Session& run);
/// One of the missions in the folder: not the boss of the sector before, as long as there is another one. Without any,
/// an empty field.
Mission generateBossMission(const Outlaws::Session& run, const std::string& bossLevelsPath = "Levels/Outlaws/Boss");
/// What a mission of this type pays. None for freeports, and for bosses, whose files name their own.
std::optional<Reward> getMissionReward(Outlaws::MissionType type, OutlawsGameMode mode);
std::string generateSkyboxPath();
/// The picture of what is fought for.
std::string getPicture(Outlaws::MissionType type);
/// Adds the map of a hazard that suits the type, and tells which it is.
Outlaws::HazardType addHazard(Mission& mission, Outlaws::MissionType type);
std::vector<Outlaws::HazardType> getAvailableHazards(Outlaws::MissionType type);
std::optional<std::string> getRandomHazardMapPath(Outlaws::HazardType hazard);
/// Whether the player has completed a mission of the story, named by a part of its path: "/e1m3".
bool didCompleteMission(const std::string& path);
/// Only kinds that the player has met in the story.
std::vector<Ship> generateEnemyShips(int count);
std::vector<Ship> generateFriendlyShips(int count);
MissionPickups generatePickups();
MissionObstacles generateObstacles();
/// The further the run has come and the higher the threat, the more of them rise above the minimum.
void generateVeterancy(std::span<Ship> ships, const Outlaws::Session& run, Veterancy minimum);

// What is won: see loot_content.cpp.
/// Settles which of their ordinary items these ships carry. With reward pickups they may get money, modules and
/// turrets, too.
void generateLoot(std::span<Ship> ships, OutlawsGameMode mode, const Modifiers& modifiers, bool withRewardPickups);
// Each makes a drop that the ship has more likely by this chance, or gives it one with this chance.
void generateLootMoneyDrop(Ship& ship, float chance);
void generateLootModuleDrop(Ship& ship, float chance);
void generateLootTurretDrop(Ship& ship, float chance, OutlawsGameMode mode = OutlawsGameMode::Unknown);
/// The least and the most in a pickup of money.
std::pair<int, int> generateMoneyPickupAmount(OutlawsGameMode mode, const Modifiers& modifiers);
/// What is paid at the end of a run: its money, and its upgrade kits.
std::vector<Reward> generateSessionRewards(const Outlaws::Session& run);

}  // namespace OutlawsContentGenerator
