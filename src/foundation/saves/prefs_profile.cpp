/*
 * Keeps the player's profile: a lasting purse, a purse for the one-shot run, the money spent in
 * the current battle, and the fuel. Changes go through one store, which has profileChanged compare
 * the record before and after, so events are raised only for what differs. Money spent in battle
 * is first noted apart from the purse; settleInBattle and settleBattle later take it out of the
 * purse, or the latter lets it go.
 */
#include <algorithm>

#include "engine/base/log.h"
#include "engine/data/enum_values.h"
#include "foundation/defaults_service.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"

using Balances = OrderedMap<ResourceType, double>;

static auto& balancesIn(auto& profile, bool isOneShot = PrefsService::isOneShotContext()) {
    return isOneShot ? profile.oneShotCurrencies : profile.currencies;
}

/// What the player can still spend.
static Balances leftIn(const PlayerProfile& profile) {
    Balances balances = balancesIn(profile);
    // Only this copy is reduced. With 1000 in the purse and 300 spent in battle, 700 is left,
    // while the profile still holds 1000.
    balances[ResourceType::Money] -= profile.spentInBattle;
    return balances;
}

static void profileChanged(const PlayerProfile& before, const PlayerProfile& now) {
    // What is left is compared, in the purse in play: settling a paid 300 turns 1000 less 300 into
    // 700 less 0, so no money event is raised. A change to the other purse raises none either.
    Balances old = leftIn(before), balances = leftIn(now);
    double money = balances[ResourceType::Money], upgradeKits = balances[ResourceType::UpgradeKit];
    if (money != old[ResourceType::Money]) PrefsService::onMoneyUpdated.raise(money);
    if (upgradeKits != old[ResourceType::UpgradeKit]) PrefsService::onUpgradeKitUpdated.raise(upgradeKits);
    if (!equal(now.fuel, before.fuel)) PrefsService::onFuelUpdated.raise(now.fuel);
}

static PlayerProfile loadProfile(const PlayerProfile* saved) {
    PlayerProfile profile = saved ? *saved : DefaultsService::defaultPlayerProfile();
    profile.fuel.balance = std::clamp(profile.fuel.balance, 0., Fuel::MAX);
    for (auto* balances : {&profile.currencies, &profile.oneShotCurrencies})
        for (auto& [type, balance] : *balances) balance = std::max(balance, 0.);  // or a debt would last for ever
    return profile;
}

static SavedStore<PlayerProfile> profile({"PlayerData/PlayerProfileData.json", "PlayerData/0.orvik", true}, loadProfile,
                                         profileChanged);

const PlayerProfile& PrefsService::playerProfile() { return profile.get(); }
void PrefsService::setPlayerProfile(const PlayerProfile& now) { profile.set(now); }

OrderedMap<ResourceType, double> PrefsService::playerCurrencies() {
    Balances balances = leftIn(playerProfile());
    // Reading a type makes an entry for it, so currencies without a balance are in the result,
    // too.
    for (ResourceType type : valuesOf<ResourceType>()) balances[type];
    return balances;
}

void PrefsService::updateCurrency(ResourceType type, double delta, bool isOneShot) {
    profile.change([&](PlayerProfile& profile) { balancesIn(profile, isOneShot)[type] += delta; });
}

void PrefsService::spendInBattle(double money) {
    profile.change([&](PlayerProfile& profile) { profile.spentInBattle += money; });
}

void PrefsService::settleInBattle(double money) {
    profile.change([&](PlayerProfile& profile) {
        // Both go down together, so what is left stays the same: 1000 less 300 becomes 900 less
        // 200 after settling 100.
        profile.spentInBattle -= money;
        balancesIn(profile)[ResourceType::Money] -= money;
    });
}

void PrefsService::settleBattle(bool isPaid) {
    profile.change([&](PlayerProfile& profile) {
        // The note is cleared either way; unpaid, the full purse is there again.
        const double spent = std::exchange(profile.spentInBattle, 0);
        if (isPaid && spent != 0) balancesIn(profile)[ResourceType::Money] -= spent;
    });
}

void PrefsService::saveCurrencyRewards(const std::vector<Reward>& rewards, bool isOneShot) {
    for (const Reward& reward : rewards) {
        if (reward.type == ResourceType::Generic) continue;
        // Whatever is neither Generic nor UpgradeKit is paid as money.
        updateCurrency(reward.type == ResourceType::UpgradeKit ? ResourceType::UpgradeKit : ResourceType::Money,
                       reward.amount(), isOneShot);
    }
}

const Fuel& PrefsService::playableFuel() { return playerProfile().fuel; }

void PrefsService::setPlayableFuel(const Fuel& fuel) {
    profile.change([&](PlayerProfile& profile) { profile.fuel = fuel; });
}

void PrefsService::updateFuel(double delta) {
    Fuel fuel = playableFuel();
    logInfo("updateFuel: " + std::to_string(fuel.balance) + " -> " + std::to_string(fuel.balance + delta));
    fuel.balance = std::min(fuel.balance + delta, Fuel::MAX);
    setPlayableFuel(fuel);
}
