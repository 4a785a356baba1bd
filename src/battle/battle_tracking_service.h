#pragma once

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/records/player_stats.h"
#include "foundation/scenes/services.h"

class PickupController;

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

/// Counts what happens in a battle, for its results and for the player's statistics. Units, weapons and missions write
/// into the session; nothing is saved before the battle has ended.
class BattleTrackingService : public Component, public SceneService<BattleTrackingService> {
public:
    BattleSession session;
    /// The time of a battle is that in which the player has the helm.
    Holds clockOff;
    /// Of the flagship, also when that is gone.
    float maxPlayerHp() const;
    float currentPlayerHp() const;
    /// For each thing that a wreck leaves behind.
    Event<PickupController&> onItemDropped;

    /// Adds the session to the saved profile.
    void trackOnMissionEnd() const;
    /// Moves the saved run on, and adds to the statistics of all runs.
    static void trackOutlawsMissionEnded(const OutlawsOutcome& outcome);
    static void trackOutlawsRepairCost(float cost);

    void onFrame(float seconds) override;
};
