#pragma once

#include <vector>

class ShipController;
struct Mission;
struct Ship;
enum class MissionDifficulty;
namespace Outlaws {
struct Session;
}

/// Makes a battle easier or harder: before it, in the records of a mission and its ships; in it, through the statistics
/// of each unit that the player does not command. Enemies also grow with the player's own ship and weapons. A
/// difficulty that is not known counts as Hard.
namespace MissionDifficultyService {

/// Changes the mission's enemies, and how often rocks and supplies drift in. A second time changes nothing.
void applyToMission(Mission& mission);
std::vector<Ship> applyToEnemies(std::vector<Ship> enemies, MissionDifficulty difficulty);
/// Hull, armour and temper of one ship; 1 is not quite neutral, because it halves how often it moves.
void applyMultiplier(Ship& ship, float multiplier);
/// Makes an enemy stronger with each sector that the run has crossed.
void applyThreat(Ship& ship, const Outlaws::Session& session);
void scaleMaxHpByPlayerStat(Ship& ship, int playerLevel);

/// Changes the unit's statistics by its side, from now on: when it changes sides, it gets the figures of the new one
/// instead.
void applyToUnit(ShipController& unit);
/// The same for a unit that the mission has placed itself: its hull and guns stay as they were made, but its missiles
/// and its engines are those of its side.
void applyToCrew(ShipController& unit);

}  // namespace MissionDifficultyService

namespace MissionDifficultyScoreMultiplier {
float getMultiplier(MissionDifficulty difficulty);
}
