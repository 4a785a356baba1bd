#include "outlaws/results/run_rewards.h"

#include <algorithm>

#include "foundation/records/ability.h"
#include "foundation/records/owned_items.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/progress/ship_upgrades.h"

/// Level by level, so that it is never more than was paid: early levels stay as cheap as they were.
static Price worthOfShip(Ship ship) {
    Price sum;
    const StatLevels levels = ship.statUpgradeLevels;
    for (auto& [stat, reached] : levels)
        for (int level = 1; level <= reached; ++level) {
            ship.statUpgradeLevels[stat] = level;
            const Price step = calculateUpgradeCosts(ship, {{stat, 1}});
            sum.credits += step.credits;
            sum.upgradeKits += step.upgradeKits;
        }
    return sum;
}

Price RunRewards::worthOfUpgrades(const Outlaws::Session& run) {
    Price sum;
    const std::vector<Ship>& ships = PrefsService::loadPlayerShips(true);
    auto ship = std::ranges::find(ships, run.currentShip, &Ship::prefabName);
    if (ship != ships.end()) sum = worthOfShip(*ship);
    for (const Projectile& missile : PrefsService::loadPlayerProjectiles(true))
        sum.credits += missile.getTotalUpgradeCost(1, missile.display.level);
    return sum;
}

/// As a new thing of the player's, in storage: the run may have had one by the same identity.
template <class Item> static void addItems(std::vector<Item>& owned, const std::vector<Reward>& rewards) {
    for (const Reward& reward : rewards) {
        const Item* kept = std::any_cast<Item>(&reward.data);
        if (!kept) continue;
        Item item = *kept;
        item.itemId = newItemId();
        item.shipPrefabName.clear();
        item.display.isNew = true;
        owned.push_back(std::move(item));
    }
}

void RunRewards::bringHome(const std::vector<Reward>& rewards) {
    const Outlaws::Session run = PrefsService::playableOutlawsSession();
    std::vector<Turret> turrets = PrefsService::loadTurretsOwned(false);
    std::vector<Ability> modules = PrefsService::loadAbilitiesOwned(false);
    addItems(turrets, rewards);
    addItems(modules, rewards);
    PrefsService::overwriteTurretsOwned(false, turrets);
    PrefsService::overwriteAbilitiesOwned(false, modules);
    PrefsService::saveCurrencyRewards(rewards, false);
    PrefsService::updateProfileBestData(run);
    if (run.gameMode == OutlawsGameMode::OneShot) PrefsService::clearOneShotData();
    PrefsService::updatePlayableOutlawsSession({});
}
