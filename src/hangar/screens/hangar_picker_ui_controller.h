#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/ship.h"
#include "hangar/loadout_reset.h"
#include "hangar/screens/ship_details.h"

/// One ship in the row of those that there are.
struct ShipItemViewHolder {
    /// Its kind; the texts know its class and name by it.
    std::string id;
    ShipType type = ShipType::Unknown;
    std::string typeName, icon, level, veterancy;
    bool isLocked = false;
    /// The fleet rank that unlocks it.
    int rank = 0;
    void fields(Fields& f);
};

NAMED_ENUM(ShipDetailTab, Overview, Armor, Subsystems);

struct HangarPickerModel {
    std::vector<ShipItemViewHolder> ships;
    /// The kind of the ship that stands there.
    std::string ship;
    /// The name of the ship that stands there, as the player has typed it.
    std::string name;

    ShipType type = ShipType::Unknown;
    std::string typeIcon, typeName;
    float attack = 0, defense = 0, mobility = 0, support = 0;
    bool isUnlocked = false, canLaunch = false;
    /// When the ship can be had: the key of a text.
    std::string lock;
    /// The fleet rank in the text of the lock.
    std::string lockRank;

    bool isDetailsMode = false, isResetExpanded = false;
    ShipDetailTab page = ShipDetailTab::Overview;
    ShipDetailArmorViewHolder armor;
    std::vector<ShipFigure> figures;
    void fields(Fields& f);
};

/// The first screen of the hangar: all ships of the player, what each is good for, and the ways from here to its
/// loadout, its upgrades and the next battle. A ship that is not unlocked can only be looked at.
class HangarPickerUIController : public UIController<HangarPickerModel> {
public:
    HangarPickerUIController();

    void onEnable() override;
    void onDisable() override;
    void onFrame(float seconds) override;

private:
    void refresh();
    void bindDetails();
    void toggleDetails();
    void toggleReset();
    void askToReset(LoadoutPart part);
    void selectShip(const std::string& ship);
    void step(int by);
    void rename();
    void explain(const ShipFigure& figure);

    bool isNaming = false;
};
