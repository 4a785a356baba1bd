#pragma once

#include "engine/interface/ui_controller.h"
#include "hangar/progress/ship_upgrades.h"
#include "hangar/screens/hangar_picker_ui_controller.h"

/// One statistic of the ship, what it is now and what it would be.
struct StatUpgradeItemViewHolder {
    /// Its name among the texts.
    std::string id;
    ShipStat stat = ShipStat::MaxHp;
    std::string value;
    /// The value with the upgrades that the player has chosen; empty without any.
    std::string planned;
    /// How many upgrades of it the player has chosen.
    int chosen = 0;
    /// What the ship came with, as a part of the most that any ship can have.
    float base = 0;
    /// What the ship would have with the chosen upgrades, as a part of the most that any ship can have.
    float part = 0;
    /// The ship's limit, as a part of the most that any ship can have. Only overclocks lead beyond it.
    float limit = 0;
    bool canIncrease = false, canDecrease = false, canOverclock = false, isOverclocked = false;
    void fields(Fields& f);
};

struct HangarUpgradeModel {
    std::string ship;
    ShipType type = ShipType::Unknown;
    std::string typeIcon;
    std::string level, maxLevel, nextMaxLevel;
    std::vector<StatUpgradeItemViewHolder> stats;
    ShipDetailTab page = ShipDetailTab::Armor;
    ShipDetailArmorViewHolder armor;
    std::vector<ShipFigure> figures;

    bool anyChosen = false, canRetrofit = false;
    /// What is missing of the price; empty when the player can pay.
    std::string missing;
    bool needsKits = false;
    int64_t credits = 0, kits = 0, kitsOwned = 0;
    /// What the player has too little of is red.
    std::string creditsColour, kitsColour;
    /// What was just done, for a moment: a title and a text.
    std::string success, successText;
    void fields(Fields& f);
};

/// Where the player makes his ship better for credits and upgrade kits. He chooses upgrades, sees at once what they
/// bring, and pays for all of them together.
class HangarUpgradeUIController : public UIController<HangarUpgradeModel> {
public:
    HangarUpgradeUIController();

    void onEnable() override;
    void onDisable() override;

private:
    void refresh();
    StatUpgradeItemViewHolder bind(ShipStat stat, const Ship& now, const Ship& planned) const;
    void increase(const StatUpgradeItemViewHolder& row);
    void decrease(const StatUpgradeItemViewHolder& row);
    void undo();

    void apply();
    void overclock(const StatUpgradeItemViewHolder& row);
    void retrofit();
    /// Asks the player first, if he has the price at all. `pay` tells why it could not be done.
    void confirm(const Price& price, const char* title, const char* text, const std::vector<std::string>& values,
                 const std::function<std::string()>& pay, const std::function<void()>& done);
    void celebrate(const char* title, const std::string& text, const char* sound);

    std::unique_ptr<ShipUpgrades> upgrades;
    Routine celebrating;
};
