/*
 * Prices the upgrades of a run and, at its end, puts the chosen rewards into the player's saves
 * before the run's own data is cleared.
 */
#include "outlaws/results/run_rewards.h"

#include <algorithm>

#include "foundation/records/ability.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/progress/ship_upgrades.h"

Price RunRewards::worthOfUpgrades(const Outlaws::Session& run) {
    Price sum;
    const std::vector<Ship>& ships = PrefsService::loadPlayerShips(true);
    auto ship = std::ranges::find(ships, run.currentShip, &Ship::prefabName);
    // A ship that is not among the saved ones adds nothing; the missiles are still counted.
    if (ship != ships.end()) sum = spentOnUpgrades(*ship);
    for (const Projectile& missile : PrefsService::loadPlayerProjectiles(true))
        sum.credits += missile.getTotalUpgradeCost(1, missile.display.level);
    return sum;
}

void RunRewards::bringHome(const std::vector<Reward>& rewards) {
    // This is a copy, so gameMode can still be read after the saves below have changed.
    const Outlaws::Session run = PrefsService::playableOutlawsSession();
    if (run.isEmpty()) return;
    PrefsService::updateProfileBestData(run);
    PrefsService::saveItemRewards(rewards, false);
    PrefsService::saveCurrencyRewards(rewards, false);
    if (run.gameMode == OutlawsGameMode::OneShot) PrefsService::clearOneShotData();
    PrefsService::updatePlayableOutlawsSession({});
}
