/*
 * Fills the model of the currency bar and answers its buttons. Balances and rank are read afresh
 * in `refresh`, whenever `PrefsService` reports a change, while `onFrame` drives the fuel clock
 * and its countdown. The clock exists only while the bar is enabled and shows fuel. Both the
 * subscriptions and the clock end in `onDisable`.
 */
#include "hangar/screens/currency_view_controller.h"

#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/progress/fleet_ranks.h"

static const RegisterComponent<CurrencyViewController> registered;

void CurrencyModel::fields(Fields& f) {
    f("enableMoney", enableMoney);
    f("enableFuel", enableFuel);
    f("enableUpgradeKit", enableUpgradeKit);
    f("enableFleetRank", enableFleetRank);
    f("isOneShot", isOneShot);
    f("money", money);
    f("upgradeKits", upgradeKits);
    f("fuel", fuel);
    f("mostFuel", mostFuel);
    f("isFuelChecked", isFuelChecked);
    f("rank", rank);
    f("isRankHighlighted", isRankHighlighted);
    f("showsFuelInfo", showsFuelInfo);
    f("fuelTip", fuelTip);
    f("nextFuel", nextFuel);
    f("fullFuel", fullFuel);
}

CurrencyViewController::CurrencyViewController() : UIController("CurrencyBar") {
    on("explainCurrency", &CurrencyViewController::explainCurrency);
    on("showFuelInfo", &CurrencyViewController::showFuelInfo);
    on("presentFleetRanks", &CurrencyViewController::presentFleetRanks);
    screen.on("explainOneShot", [this] {
        engine().interface->ask(*this, {.title = "title_difficulty_oneshot_mode",
                                        .text = "difficulty_oneshot_description",
                                        .answers = {"btn_close"}});
    });
}

void CurrencyViewController::onEnable() {
    UIController::onEnable();
    // An event that is subscribed to here must also be in the list in `onDisable`, or it would go
    // on calling a disabled bar.
    PrefsService::onMoneyUpdated.subscribe(*this, [this](double) { refresh(); });
    PrefsService::onUpgradeKitUpdated.subscribe(*this, [this](double) { refresh(); });
    PrefsService::onFuelUpdated.subscribe(*this, [this](const Fuel&) { refresh(); });
    PrefsService::onPlayableShipsStatsUpdated.subscribe(*this, &CurrencyViewController::refresh);
    PrefsService::onFleetRanksUpdated.subscribe(*this, &CurrencyViewController::refresh);
    // Changes made while the bar was disabled were not heard, so the model is filled once by hand.
    refresh();
}

void CurrencyViewController::onDisable() {
    UIController::onDisable();
    // The events carry different arguments, so they are gathered through their common base.
    for (EventBase* event : std::initializer_list<EventBase*>{
             &PrefsService::onMoneyUpdated, &PrefsService::onUpgradeKitUpdated, &PrefsService::onFuelUpdated,
             &PrefsService::onPlayableShipsStatsUpdated, &PrefsService::onFleetRanksUpdated})
        event->unsubscribe(*this);
    model.showsFuelInfo = false;
    // The next enabling then makes a new clock, whose `start` pays for the time between.
    fuel.reset();
}

void CurrencyViewController::refresh() {
    auto balances = PrefsService::playerCurrencies();
    model.isOneShot = PrefsService::isOneShotContext();
    model.money = int64_t(balances[ResourceType::Money]);
    model.upgradeKits = int64_t(balances[ResourceType::UpgradeKit]);
    // Cut down to whole units: a balance of 2.9 shows as 2, since the third is not complete.
    model.fuel = int(PrefsService::playableFuel().balance);
    model.mostFuel = int(Fuel::MAX);
    model.rank = FleetRanks::current();
    model.isRankHighlighted = FleetRanks::isAnythingToClaim();
}

std::string CurrencyViewController::formatSecondsToHHMMSS(double seconds) {
    int whole = int(seconds);
    char text[16];
    // 3725 seconds become 01:02:05.
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", whole / 3600 % 24, whole / 60 % 60, whole % 60);
    return text;
}

void CurrencyViewController::onFrame(float) {
    // `enableFuel` can change while the bar is enabled, so it is looked at in each frame and the
    // clock dropped when it is off.
    if (!model.enableFuel) return fuel.reset();
    if (!fuel) {
        fuel = std::make_unique<FuelClock>();
        // Runs once for each new clock, as it may ask the time service. `step` is what each frame
        // needs.
        fuel->start();
    }
    fuel->step();
    // True while the time service has yet to answer.
    model.isFuelChecked = fuel->isAsking();
    // The tip gives way to the fuel info as long as that is open.
    model.fuelTip = model.showsFuelInfo ? "" : "description_fuel";
    if (!model.showsFuelInfo) return;
    // A full tank has nothing to count down to, and `secondsToFull` reckons only with one that is
    // not full.
    const bool isFull = PrefsService::playableFuel().balance >= Fuel::MAX;
    model.nextFuel = isFull ? "" : formatSecondsToHHMMSS(fuel->secondsToNext());
    model.fullFuel = isFull ? "" : formatSecondsToHHMMSS(fuel->secondsToFull());
}

void CurrencyViewController::explainCurrency() {
    // Outside a one-shot run a press does nothing.
    if (model.isOneShot)
        engine().interface->ask(*this, {.title = "title_feature_unavailable",
                                        .text = "description_feature_unavailable_oneshot",
                                        .answers = {"btn_close"}});
}

void CurrencyViewController::showFuelInfo() {
    constexpr double visibleSeconds = 3;
    model.showsFuelInfo = true;
    // Stops the timer of an earlier press, which would close the info too soon: pressed at 0 and
    // again at 2 seconds, it closes at 5 and not at 3.
    hidingFuelInfo.stop();
    hidingFuelInfo = after(*this, visibleSeconds, [this] { model.showsFuelInfo = false; });
}

void CurrencyViewController::presentFleetRanks() { scene().instantiate("fleet_ranks"); }
