#include <algorithm>

#include "foundation/debug_utils.h"
#include "foundation/defaults_service.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"

using Balances = OrderedMap<ResourceType, double>;

static Balances& balancesIn(PlayerProfile& profile) {
    return PrefsService::isOneShotContext() ? profile.oneShotCurrencies : profile.currencies;
}

static void profileChanged(PlayerProfile before, PlayerProfile now) {
    double money = balancesIn(now)[ResourceType::Money], upgradeKits = balancesIn(now)[ResourceType::UpgradeKit];
    if (money != balancesIn(before)[ResourceType::Money]) PrefsService::onMoneyUpdated.raise(money);
    if (upgradeKits != balancesIn(before)[ResourceType::UpgradeKit]) PrefsService::onUpgradeKitUpdated.raise(upgradeKits);
    if (!equal(now.fuel, before.fuel)) PrefsService::onFuelUpdated.raise(now.fuel);
}

static SavedStore<PlayerProfile> profile(
    {"PlayerData/PlayerProfileData.json", "PlayerData/0.orvik", true},
    [](const PlayerProfile* saved) { return saved ? *saved : DefaultsService::defaultPlayerProfile(); }, profileChanged);

const PlayerProfile& PrefsService::playerProfile() { return profile.get(); }
void PrefsService::setPlayerProfile(const PlayerProfile& now) { profile.set(now); }

OrderedMap<ResourceType, double> PrefsService::playerCurrencies() {
    PlayerProfile copy = playerProfile();
    Balances& balances = balancesIn(copy);
    for (ResourceType type : {ResourceType::Generic, ResourceType::Money, ResourceType::MoneyBonus, ResourceType::UpgradeKit})
        balances[type];
    return balances;
}

void PrefsService::updateCurrency(ResourceType type, double delta) {
    profile.change([&](PlayerProfile& profile) { balancesIn(profile)[type] += delta; });
}

void PrefsService::saveCurrencyRewards(const std::vector<Reward>& rewards) {
    for (const Reward& reward : rewards) {
        if (reward.type == ResourceType::Generic) continue;
        updateCurrency(reward.type == ResourceType::UpgradeKit ? ResourceType::UpgradeKit : ResourceType::Money, reward.amount());
    }
}

const Fuel& PrefsService::playableFuel() { return playerProfile().fuel; }

void PrefsService::setPlayableFuel(const Fuel& fuel) {
    profile.change([&](PlayerProfile& profile) { profile.fuel = fuel; });
}

void PrefsService::updateFuel(double delta) {
    Fuel fuel = playableFuel();
    DebugUtils::print("updateFuel: " + std::to_string(fuel.balance) + " -> " + std::to_string(fuel.balance + delta));
    fuel.balance = std::min(fuel.balance + delta, Fuel::MAX);
    setPlayableFuel(fuel);
}
