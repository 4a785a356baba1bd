#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/reward.h"
#include "foundation/scenes/services.h"
#include "hangar/items/ability_inventory.h"
#include "hangar/items/turret_inventory.h"
#include "hangar/ship_editing_session.h"

/// Which of its things the list of loot shows.
NAMED_ENUM(LootTab, Turret, Module);

struct RewardSelectModel {
    LootTab tab = LootTab::Turret;
    /// What is sold unless the player keeps it, and what he keeps.
    std::vector<HangarItem> loot, keep;
    /// "Loot (3/12)"
    std::string lootTitle;
    /// The key of the one that he looks at, in either list.
    std::string seenLoot, seenKeep;
    std::optional<ItemCard> card;
    /// Beside what an item takes of a ship.
    std::string roomIcon = "energy";
    int worth = 0;
    /// What he brings home besides.
    int64_t money = 0, upgradeKits = 0;
    std::string moneyColour, upgradeKitsColour;
    /// What he has there already.
    int64_t ownMoney = 0, ownUpgradeKits = 0;
    void fields(Fields& f);
};

/// At the end of a one-shot run the player chooses what he keeps of its turrets and modules. Everything else becomes
/// credits and upgrade kits. Until he has claimed it, the run is still there, with all that belongs to it.
class RewardSelectUIController : public UIController<RewardSelectModel>, public SceneService<RewardSelectUIController> {
public:
    RewardSelectUIController();

    /// With what the run itself pays.
    void loadLootAndConvertUpgrades(const Outlaws::Session& run, const std::vector<Reward>& pay);
    void present() { setEnabled(true); }
    void dismiss() { setEnabled(false); }

    /// Once.
    Event<const std::vector<Reward>&> onConfirmPressed;

    void onEnable() override;
    void onDisable() override;

private:
    struct Item {
        HangarItem row;
        Reward reward;
        LootTab kind;
        int worth;
        bool isKept = false;
    };

    void toggleOthers(bool shown);
    Item* find(const std::string& key);
    void refresh();
    void look(const std::string& key);
    /// From one list to the other.
    void move(const HangarItem& row);
    void confirm();
    std::vector<Reward> convertSelectedToRewards() const;

    ShipEditingSession session;
    TurretInventory turrets{session};
    AbilityInventory modules{session};
    std::vector<Item> items;
};
