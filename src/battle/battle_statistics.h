#pragma once

#include <string>

/// What a battle means for an Outlaws run.
struct OutlawsOutcome {
    bool isVictory = false;
    double rewardMoney = 0;
    int kills = 0;
    /// Hit points that the ship has left.
    float playerHp = 0;
    /// Fuel that the way there has cost.
    float fuelSpend = 0;
    /// Where the ship stands afterwards; empty is where it stood.
    std::string moveNode;
    /// Added to the sector's threat.
    int threatAdjust = 0;
    /// Multiplies the bounty on the sector's boss; 0 leaves it.
    float bossRewardAdjust = 0;
};

/// What is kept of a battle when it has ended.
namespace BattleStatistics {

// The hit points of the flagship, also when she is gone.
float maxPlayerHp();
/// With all that her repair kits would still mend.
float currentPlayerHp();

/// Adds what the BattleTrackingService has counted to the saved profile.
void trackOnMissionEnd();
/// Moves the saved run on, and adds to the statistics of all runs.
void trackOutlawsMissionEnded(const OutlawsOutcome& outcome);
/// Mends the hull with which the run's ship has come, up to a whole one, and says by how much. She has it again when
/// the player leaves the battle undecided.
float trackOutlawsRepair(float hitPoints);
/// Adds what repairs have cost to the statistics of all runs.
void trackOutlawsRepairCost(float cost);

}  // namespace BattleStatistics
