/*
 * Derives the player's rank from his saved ships at each call and hands out what the ranks bring.
 * Whether something waits and what is claimed both start from the ranks that
 * `getAllRanksLowerThan` gives for the current one.
 */
#include "hangar/progress/fleet_ranks.h"

#include <algorithm>

#include "foundation/find_by.h"
#include "foundation/helpers/list_extensions.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/ship.h"
#include "foundation/saves/prefs_service.h"

int FleetRanks::current() { return FleetRank::calculateCurrentRank(PrefsService::loadPlayerShips(false)); }

int FleetRanks::rankThatUnlocks(const std::string& prefabName) {
    for (const FleetRank& rank : PrefsService::playableFleetRanks())
        if (findBy(rank.unlockables, prefabName, &Unlockable::prefabName)) return rank.rank;
    return 0;
}

const char* FleetRanks::lockText(int rank) {
    // 0 is what `rankThatUnlocks` gives when no rank brings the item, so no rank can be named.
    if (rank == 0) return "title_locked";
    // At rank 5, something from rank 4 waits to be claimed and something from rank 6 is still to
    // be reached.
    const bool canBeClaimed = rank <= current() && !PrefsService::isOneShotContext();
    return canBeClaimed ? "title_fleet_rank_to_claim" : "title_fleet_rank_unlock_at";
}

bool FleetRanks::isAnythingToClaim() {
    return PrefsService::hasUnclaimedRewards(PrefsService::getAllRanksLowerThan(current()));
}

std::vector<Reward> FleetRanks::claimAll() {
    std::vector<FleetRank> ranks = PrefsService::getAllRanksLowerThan(current());
    // Ranks with nothing left are dropped first, so they are neither paid nor written again.
    std::erase_if(ranks, [](const FleetRank& rank) { return !rank.hasUnclaimedRewards(); });
    std::vector<Reward> currencies = ListExtensions::aggregate(PrefsService::getUnclaimedRewards(ranks));
    // Generic rewards are neither saved as currency nor shown. Unlockables are fetched on their
    // own below.
    std::erase_if(currencies, [](const Reward& reward) { return reward.type == ResourceType::Generic; });
    std::vector<Unlockable> unlockables = PrefsService::getUnlockables(ranks);
    PrefsService::saveCurrencyRewards(currencies);
    PrefsService::saveUnlocks(unlockables);
    // These are copies: the ranks count as claimed only once they are written back.
    for (FleetRank& rank : ranks) rank.claimRewards();
    PrefsService::updateFleetRanks(ranks);  // last: it tells the screens

    std::vector<Reward> shown = currencies;
    std::ranges::transform(unlockables, std::back_inserter(shown), &Unlockable::asReward);
    return shown;
}
