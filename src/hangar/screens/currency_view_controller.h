#pragma once

#include "engine/interface/ui_controller.h"
#include "hangar/progress/fuel_clock.h"

struct CurrencyModel {
    /// What is shown of all that the player owns. Fuel comes back only while `enableFuel` is set.
    bool enableMoney = true, enableFuel = false, enableUpgradeKit = true, enableFleetRank = false;
    /// The purse of a one-shot run: nothing goes in from outside.
    bool isOneShot = false;
    int64_t money = 0, upgradeKits = 0;
    int fuel = 0, mostFuel = 0;
    /// The game is asking what time it is.
    bool isFuelChecked = false;
    int rank = 0;
    bool isRankHighlighted = false;

    bool showsFuelInfo = false;
    /// What fuel is, unless that information stands in its place.
    std::string fuelTip;
    /// How long it takes until the next unit of fuel is there; empty when the tank is full.
    std::string nextFuel;
    /// How long it takes until the tank is full; empty when it is.
    std::string fullFuel;
    void fields(Fields& f);
};

/// What the player owns, at the top of the hangar and of the screens of an Outlaws run: credits, upgrade kits, fuel,
/// and the way to his fleet ranks. While it exists, fuel comes back, seen or not.
class CurrencyViewController : public UIController<CurrencyModel> {
public:
    CurrencyViewController();

    void setUIVisible(bool visible) { screen.hidden.set(*this, !visible); }
    void refresh();
    /// "01:02:03"
    static std::string formatSecondsToHHMMSS(double seconds);

    void onEnable() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    void explainCurrency();
    void showFuelInfo();
    void presentFleetRanks();

    std::unique_ptr<FuelClock> fuel;
    Routine hidingFuelInfo;
};
