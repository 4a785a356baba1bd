#pragma once

#include "battle_ui/results/results_ui_controller.h"

struct FleetRank;

/// One rank in the row of all, with what it brings.
struct FleetRankViewHolder {
    int rank = 0;
    /// The icon of the money or kits that it pays; empty when it pays none.
    std::string currencyIcon;
    /// What it unlocks, with an icon; empty when that is nothing.
    std::string unlocked, unlockedIcon;
    std::string description;
    /// How much it pays.
    int amount = 0;
    bool isInactive = false, isHighlighted = false, isClaimed = false;
    void fields(Fields& f);
};

struct FleetRanksModel {
    int currentRank = 0;
    /// How far the current rank is on the way from the first to the last.
    float progress = 0;
    std::vector<FleetRankViewHolder> ranks;
    bool canClaim = false;
    /// What was just claimed.
    std::vector<RewardItemViewHolder> claimed;
    void fields(Fields& f);
};

/// The player's fleet ranks with their rewards. All that he has earned is claimed together. It lies over the screen
/// that has opened it, and is gone when it is closed.
class FleetRankViewController : public UIController<FleetRanksModel> {
public:
    FleetRankViewController();
    void onStart() override;

private:
    void refresh();
    void claimAllRewards();
    void explain(const FleetRankViewHolder& rank);
};
