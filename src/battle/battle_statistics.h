#pragma once

#include <string>

/// What a battle means for an Outlaws run.
struct OutlawsOutcome {
    bool isVictory = false;
    double rewardMoney = 0;
    int kills = 0;
    float playerHp = 0, fuelSpend = 0;
    /// Where the ship stands afterwards; empty is where it stood.
    std::string moveNode;
    /// Added to the sector's threat.
    int threatAdjust = 0;
    /// Multiplies the bounty on the sector's boss; 0 leaves it.
    float bossRewardAdjust = 0;
};

/// What is kept of a battle when it has ended.
namespace BattleStatistics {

/// Of the flagship, also when that is gone.
float maxPlayerHp();
float currentPlayerHp();

/// Adds what the BattleTrackingService has counted to the saved profile.
void trackOnMissionEnd();
/// Moves the saved run on, and adds to the statistics of all runs.
void trackOutlawsMissionEnded(const OutlawsOutcome& outcome);
/// Of the run's ship, in the middle of a battle.
void trackOutlawsHull(float hitPoints);
void trackOutlawsRepairCost(float cost);

}  // namespace BattleStatistics
