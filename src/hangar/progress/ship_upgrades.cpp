/*
 * Keeps the upgrades that the player is choosing apart from the saved ship until he pays.
 * `planned` adds them to a copy, and limits and costs are judged on that copy. `apply`,
 * `overclock` and `retrofit` change the ship inside the callback of `spend`, so without enough
 * money nothing happens. The last two skip the choices and act on the saved ship at once.
 */
#include "hangar/progress/ship_upgrades.h"

#include "foundation/records/outlaws_session.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/ship_editing_session.h"
#include "ships/ship_extensions.h"

using Single = StatChange::SingleUpgrade;
using Overclock = StatChange::Overclock;

static constexpr const char* tooDear = "hangar_upgrades_insufficient_resources";

static int levelOf(const Ship& ship, ShipStat stat) {
    return ship.statUpgradeLevels.contains(stat) ? ship.statUpgradeLevels.at(stat) : 0;
}

Price calculateUpgradeCosts(const Ship& ship, const StatLevels& changes) {
    Price price;
    for (auto& [stat, levels] : changes) {
        bool isOverclocked = levelOf(ship, stat) >= Overclock::level;
        // A stat without an entry in the ship adds no cost. `costs` passes the planned ship, which
        // has an entry for each choice.
        if (!ship.statUpgradeLevels.contains(stat)) continue;
        price.credits += levels * Single::moneyCost * (isOverclocked ? Overclock::moneyCostMultiplier : 1);
        price.upgradeKits +=
            levels * Single::upgradeKitCost * (isOverclocked ? Overclock::upgradeKitCostMultiplier : 1);
    }
    return price;
}

Price spentOnUpgrades(const Ship& ship) {
    Price sum;
    // Each stat is reckoned from level 0 up to where it stands.
    for (auto& [stat, reached] : ship.statUpgradeLevels) sum += ShipExtensions::costOfUpgrades(0, reached);
    return sum;
}

static void addTo(Ship& ship, const StatLevels& choices) {
    for (auto& [stat, levels] : choices) {
        // A stat that had no entry starts at 0 here.
        ship.statUpgradeLevels[stat] += levels;
        ship.display.level += levels;
    }
}

/// Whether a stat has reached the limit of its upgrades: only an overclock leads on from there.
static bool isAtLimit(const Ship& ship, ShipStat stat) {
    // Compares the multipliers that the levels give, not the levels themselves.
    return ship.getStatLevelMultiplier(stat) == ShipExtensions::getStatMaxMultiplier(stat);
}

Ship ShipUpgrades::planned() const {
    Ship ship = session.ship();
    addTo(ship, choices);
    return ship;
}

bool ShipUpgrades::anyChosen() const {
    // A choice taken back stays in the map with 0, so a map that is not empty proves nothing.
    return std::ranges::any_of(choices, [](auto& choice) { return choice.second > 0; });
}

bool ShipUpgrades::canIncrease(ShipStat stat) const {
    Ship ship = planned();
    if (ship.display.isMaxLevel() || isAtLimit(ship, stat)) return false;
    // Raises the level in the planned copy only, to try it out. If the clamp gives less than this,
    // the level is out of reach.
    const int next = ++ship.statUpgradeLevels[stat];
    return ShipExtensions::clampMaxStatUpgradeLvl(ship, stat) == next;
}

std::string ShipUpgrades::increase(ShipStat stat) {
    if (planned().display.isMaxLevel()) return "warning_retrofit_needed";
    // A stat at its own limit is passed over without a text. Only the ship's top level is answered
    // with one.
    if (canIncrease(stat)) ++choices[stat];
    return {};
}

void ShipUpgrades::decrease(ShipStat stat) {
    // Only levels not yet paid can be taken back, so a choice never falls below 0.
    if (chosen(stat) > 0) --choices[stat];
}

void ShipUpgrades::improve(const std::function<void(Ship&)>& edit) {
    // Must be read before the change, as the gain is measured against it.
    const float before = session.ship().getMaxHp();
    session.change(edit);
    const Ship& ship = session.ship();
    Outlaws::Session run = PrefsService::playableOutlawsSession();
    // A one-shot run has ships of its own.
    const bool isRunsShip = ship.prefabName == run.currentShip &&
                            PrefsService::isOneShotContext() == (run.gameMode == OutlawsGameMode::OneShot);
    // Hit points of 0 or less stay as they are: an upgrade does not bring back a lost ship.
    if (ship.getMaxHp() <= before || run.isEmpty() || !isRunsShip || run.currentShipHp <= 0) return;
    // The damage taken stays the same: at 40 of 100, a new maximum of 120 gives 60.
    run.currentShipHp += ship.getMaxHp() - before;
    PrefsService::updatePlayableOutlawsSession(run);
}

std::string ShipUpgrades::apply() {
    bool isPaid = spend(costs(), [&] {
        // Emptied only once paid, so a refusal keeps the choices. They are gone before the ship
        // gets its levels, or `planned` would add them twice.
        StatLevels paid = std::exchange(choices, {});
        improve([&](Ship& ship) { addTo(ship, paid); });
    });
    return isPaid ? "" : tooDear;
}

// Looks at the saved ship, so upgrades that are chosen but not paid cannot open an overclock.
bool ShipUpgrades::canOverclock(ShipStat stat) const { return chosen(stat) <= 0 && isAtLimit(session.ship(), stat); }

std::string ShipUpgrades::overclock(ShipStat stat) {
    if (!canOverclock(stat)) return "title_not_available";
    // Not through `addTo`, which would raise the ship's own level too.
    bool isPaid = spend({Overclock::cost}, [&] { improve([&](Ship& ship) { ++ship.statUpgradeLevels[stat]; }); });
    return isPaid ? "" : tooDear;
}

bool ShipUpgrades::canRetrofit() const { return session.ship().display.isMaxLevel() && !anyChosen(); }

std::string ShipUpgrades::retrofit() {
    if (!canRetrofit()) return "title_not_available";
    bool isPaid = spend({StatChange::Retrofit::cost}, [&] {
        // Only the top level rises. The ship's level stays and now has room for more upgrades.
        session.change([](Ship& ship) { ship.display.maxLevel += StatChange::Retrofit::levelIncrease; });
    });
    return isPaid ? "" : tooDear;
}
