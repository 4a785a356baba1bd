#pragma once

#include "foundation/records/reward.h"

struct Ship;

NAMED_ENUM(UnlockableType, Ammo, Turret, Ability, Ship);

/// What a fleet rank makes available: a ship, or a kind of item in the shop.
struct Unlockable {
    std::string prefabName;
    UnlockableType type = UnlockableType::Ammo;

    std::string getDisplayName() const;
    std::string getIcon() const;
    std::string getDescription() const;
    /// Of the item itself.
    std::string getItemDescription() const;
    Reward asReward() const;
    void fields(Fields& f) {
        f("prefabName", prefabName);
        f("type", type);
    }
};

/// A step of the player's progress: the sum of all upgrades of all ships reaches it, and it brings rewards once.
struct FleetRank {
    static constexpr const char* listName = "fleetRanks";

    int rank = 0;
    std::vector<Unlockable> unlockables;
    std::vector<Reward> rewards;
    std::vector<Reward> claimedRewards;

    static int calculateCurrentRank(const std::vector<Ship>& ships);
    /// A reward that has grown since it was claimed is owed the difference.
    std::vector<Reward> unclaimedRewards() const;
    bool hasUnclaimedRewards() const { return !unclaimedRewards().empty(); }
    /// Remembers the amounts that were paid, so that none is drawn and paid again.
    void claimRewards();
    void fields(Fields& f) {
        f("rank", rank);
        f("unlockables", unlockables);
        f("rewards", rewards);
        f("claimedRewards", claimedRewards);
    }
};
