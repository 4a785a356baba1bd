/*
 * Prices each level by itself, in three bands around the overclock, and adds them up.
 */
#include "foundation/records/stat_upgrade_cost.h"

#include "foundation/records/ship_stat.h"

using Single = StatChange::SingleUpgrade;
using Overclock = StatChange::Overclock;

static StatUpgradeCost costOf(int level) {
    if (level == StatUpgradeCost::overclockedFrom) return {.credits = Overclock::cost};
    if (level < StatUpgradeCost::overclockedFrom) return {Single::moneyCost, Single::upgradeKitCost};
    return {Single::moneyCost * Overclock::moneyCostMultiplier,
            Single::upgradeKitCost * Overclock::upgradeKitCostMultiplier};
}

StatUpgradeCost StatUpgradeCost::ofLevels(int from, int to) {
    StatUpgradeCost sum;
    // The level `from` is already paid for. From 5 to 8 this adds 15000, 75000 and 45000 credits
    // with 1, 0 and 2 kits.
    for (int level = from + 1; level <= to; ++level) {
        const StatUpgradeCost cost = costOf(level);
        sum.credits += cost.credits;
        sum.upgradeKits += cost.upgradeKits;
    }
    return sum;
}
