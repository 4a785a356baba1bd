/*
 * Keeps the fleet ranks, saves what the player has claimed of them, and turns ranks into rewards
 * and unlocks. The ranks are built from the defaults, and the save only adds the claimed rewards
 * to them. A caller picks ranks, for instance with getAllRanksLowerThan, and hands them to the
 * functions that gather rewards or unlockables. What getUnlockables gathers can go to saveUnlocks,
 * which marks the matching abilities, projectiles, turrets and ships.
 */
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/projectile.h"
#include "foundation/records/ship.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_list.h"

static SavedList<FleetRank> fleetRanks(
    PrefsData::DataFile::progress("FleetRanksData", "10"),
    [](const DataDto<FleetRank>* saved) {
        return withProgress(DefaultsService::defaultFleetRanks(), saved, [](FleetRank& rank, const FleetRank& saved) {
            rank.claimedRewards = saved.claimedRewards;
        });
    },
    [](auto&, auto&) { PrefsService::onFleetRanksUpdated.raise(); });

const std::vector<FleetRank>& PrefsService::playableFleetRanks() { return fleetRanks.get(); }

void PrefsService::updateFleetRanks(const std::vector<FleetRank>& changed) {
    if (changed.empty()) return;
    fleetRanks.change([&](auto& ranks) {
        // One pass over both lists: `next` moves on only after a match. With saved ranks 1, 2, 3
        // and changes 3, 1 it waits for 3, takes it, and never reaches 1. A rank that is not in
        // the saved list holds up all changes behind it.
        auto next = changed.begin();
        for (FleetRank& rank : ranks)
            if (next != changed.end() && next->rank == rank.rank) rank = *next++;
    });
}

std::vector<FleetRank> PrefsService::getAllRanksLowerThan(int currentRank) {
    std::vector<FleetRank> ranks = playableFleetRanks();
    // The current rank stays in: for 3, ranks 1, 2 and 3 are left.
    std::erase_if(ranks, [&](auto& rank) { return rank.rank > currentRank; });
    return ranks;
}

bool PrefsService::hasUnclaimedRewards(const std::vector<FleetRank>& ranks) {
    return std::ranges::any_of(ranks, &FleetRank::hasUnclaimedRewards);
}

std::vector<Reward> PrefsService::getUnclaimedRewards(const std::vector<FleetRank>& ranks) {
    std::vector<Reward> rewards;
    for (const FleetRank& rank : ranks) std::ranges::move(rank.unclaimedRewards(), std::back_inserter(rewards));
    return rewards;
}

std::vector<Unlockable> PrefsService::getUnlockables(const std::vector<FleetRank>& ranks) {
    std::vector<Unlockable> unlockables;
    for (const FleetRank& rank : ranks) std::ranges::copy(rank.unlockables, std::back_inserter(unlockables));
    return unlockables;
}

/// The entries of a list that a rank unlocks, already unlocked.
template <class T>
static std::vector<T> unlocked(const std::vector<T>& list, const std::vector<Unlockable>& unlockables,
                               UnlockableType type) {
    std::vector<T> result;
    // Each entry is a copy, so the list keeps its own flags; copies without a match are dropped.
    for (T entry : list) {
        entry.isUnlocked = true;
        if (std::ranges::any_of(unlockables,
                                [&](auto& item) { return item.type == type && item.prefabName == entry.prefabName; }))
            result.push_back(std::move(entry));
    }
    return result;
}

void PrefsService::saveUnlocks(const std::vector<Unlockable>& unlockables) {
    updateInPlayableAbilities(unlocked(playableAbilities(), unlockables, UnlockableType::Ability));
    updateInPlayableProjectiles(unlocked(playableProjectiles(), unlockables, UnlockableType::Ammo));
    updateInPlayableTurrets(unlocked(playableTurrets(), unlockables, UnlockableType::Turret));
    updateInPlayableShips(unlocked(playableShips(), unlockables, UnlockableType::Ship));
}
