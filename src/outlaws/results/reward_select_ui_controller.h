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
    /// What is sold unless the player keeps it.
    std::vector<HangarItem> loot;
    /// What the player keeps.
    std::vector<HangarItem> keep;
    /// "Loot (3/12)"
    std::string lootTitle;
    /// The key of the item that the player looks at, in either list.
    std::string seenLoot, seenKeep;
    std::optional<ItemCard> card;
    /// The icon beside what an item takes of a ship.
    std::string roomIcon = "energy";
    int worth = 0;
    /// What the player brings home besides: money and upgrade kits.
    int64_t money = 0, upgradeKits = 0;
    std::string moneyColour, upgradeKitsColour;
    /// What the player has at home already.
    int64_t ownMoney = 0, ownUpgradeKits = 0;
    void fields(Fields& f);
};

/// At the end of a one-shot run the player chooses what he keeps of its turrets and modules. Everything else becomes
/// credits and upgrade kits. Until he has claimed it, the run is still there, with all that belongs to it.
class RewardSelectUIController : public UIController<RewardSelectModel>, public SceneService<RewardSelectUIController> {
public:
    RewardSelectUIController();

    /// Fills the lists with what the run has brought. `pay` is what the run itself pays.
    void loadLootAndConvertUpgrades(const Outlaws::Session& run, const std::vector<Reward>& pay);
    void present() { setEnabled(true); }
    void dismiss() { setEnabled(false); }

    /// The player has chosen: this is all that he brings home. Raised once.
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
    /// Moves a thing from one list to the other.
    void move(const HangarItem& row);
    void confirm();
    std::vector<Reward> convertSelectedToRewards() const;

    ShipEditingSession session;
    TurretInventory turrets{session};
    AbilityInventory modules{session};
    std::vector<Item> items;
};
