#pragma once

#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "hangar/hangar_controller.h"
#include "hangar/screens/turret_order.h"

class HangarTabUIController;

/// What the card of an item shows: how it compares with what is fitted, or what its next level would bring.
NAMED_ENUM(CardPage, Compare, Upgrade);

/// A slot on the ship itself: its number, and the sign of the gun in it.
struct SlotMark {
    Handle<SceneObject> mount;
    int slot = 0;
    std::string icon;
    void fields(Fields& f) {
        f("mount", mount);
        f("slot", slot);
        f("icon", icon);
    }
};

struct HangarLoadoutModel {
    HangarTab tab = HangarTab::Turrets;
    std::vector<HangarItem> slots, storage;
    /// Pieces that would be in storage, too, if their kinds were unlocked.
    int locked = 0;
    /// The slots of turrets that are marked on the ship: all while the player looks at the whole ship, and the chosen
    /// one while he sees how far it fires.
    std::vector<SlotMark> marks;
    /// The number of the slot that the player changes; empty while he looks at the whole ship.
    std::string slot;
    /// The key of the item that the player looks at.
    std::string item;
    std::optional<ItemCard> card;
    CardPage page = CardPage::Compare;
    /// What is in the chosen slot came with the ship, and stays.
    bool isBuiltIn = false;

    /// Slots that are not empty, and all: "4 / 5".
    std::string filledSlots;
    /// The icon of the ship's capacity.
    std::string roomIcon;
    /// How much of the ship's capacity is taken, and how much there is.
    int taken = 0, most = 0;
    float takenPart = 0;
    /// What the player tries out would be too much for the ship.
    bool isOverfull = false;
    /// How often the player has tried to take too much aboard.
    int alarms = 0;

    bool canEquip = false, canUnequip = false, canUpgrade = false, hasLevels = false;
    int64_t price = 0;
    /// The text below the card: what the item is compared with, or why it cannot be done.
    std::string note;
    /// The values in the note.
    std::vector<std::string> noteValues;
    bool isHindered = false;
    /// The levels of an item that was just upgraded, for a moment.
    std::string success;

    TurretOrder order;

    /// How near the player looks at the whole ship with its guns, from 0 to 1.
    float zoom = 0.5f;
    bool showsKillboxes = false;
    void fields(Fields& f);
};

/// Where the player fits guns, missiles or modules. He picks a slot of the ship, then sees what may stand there, tries
/// things out, and decides. Nothing that he tries out is saved.
class HangarLoadoutUIController : public UIController<HangarLoadoutModel> {
public:
    HangarLoadoutUIController();

    void onEnable() override;
    void onDisable() override;
    void onFrame(float seconds) override;

private:
    HangarController& hangar() const { return *HangarController::instance(); }
    Inventory& inventory() const { return hangar().inventory(model.tab); }
    HangarTabUIController& bar() const;
    /// The slot that the player changes, from 0; -1 for none.
    int slot() const;
    /// The key of what stands in the slot that the player changes.
    std::string fitted() const;
    Proposal proposal() const;

    void refresh();
    void refreshCard();
    void markSlots();
    void selectSlot();
    void step(int by);
    void selectItem();
    void selectPage();
    void close();

    std::string nameOfItem() const;
    void equip();
    void unequip();
    void upgrade();
    void changeCount(const HangarItem& item, int by);
    Refusal changeProposedCount(int by);
    /// Shakes a slot, counted from 1: what is in it is too much for the ship.
    void shake(int slot);
    void explain();
    void openShop();

    /// The guns on the stage follow the choice.
    void showGuns();
    /// The guns on the stage follow the choice, and the camera, too.
    void showOnShip();
    void toggleKillboxes();

    /// The slot that the screen shows; the player may have touched another one.
    int shownSlot = -1;
    /// Rounds of a missile that is only looked at.
    int proposedCount = 1;
    GameTimer nextUpgrade, nextUnequip;
    Routine celebrating, calming;
};
