#pragma once

#include <vector>

#include "foundation/saves/purchase.h"
#include "hangar/items/hangar_item.h"
#include "hangar/items/item_figures.h"

class ShipEditingSession;

/// Something that the player may put into a slot, and looks at there before he decides.
struct Proposal {
    /// The key of the item; without one there is no proposal.
    std::string key;
    int slot = -1;
    /// Rounds, when it is a missile.
    int count = 1;
};

/// All that there is to read about one item.
struct ItemCard {
    HangarItem item;
    /// Its rarity, or what sort of thing it is: the key of a text.
    std::string caption;
    /// There is a text that explains the caption: its key is that of the caption with "_description".
    bool isExplained = false;
    /// What it does, a paragraph for each part of it.
    std::vector<std::string> texts;
    /// What it takes of the ship's capacity.
    ItemFigure room;
    std::vector<ItemFigure> figures;

    void fields(Fields& f);
};

/// The key of the text that says why something was not done; empty when it was.
using Refusal = std::string;

/// All that the player has and could have of one kind of thing: turrets, ammunition or modules. What is aboard, what
/// lies in storage, what the shop sells. Screens show and change all three kinds through this.
class Inventory {
public:
    explicit Inventory(ShipEditingSession& session) : session(session) {}
    virtual ~Inventory() = default;

    // Aboard the ship.

    /// Each slot in order, as if the proposal were accepted.
    virtual std::vector<HangarItem> slots(const Proposal& proposal = {}) const = 0;
    /// What may stand in that slot: the item that does, then what lies in storage.
    virtual std::vector<HangarItem> storage(int slot) const = 0;
    /// How many pieces lie in storage that would fit there, of kinds that are not unlocked yet.
    virtual int locked(int /*slot*/) const { return 0; }
    struct Load {
        int taken = 0, most = 0;
        bool fits() const { return taken <= most; }
    };
    /// What all that is aboard takes of the ship's capacity; modules take nothing.
    virtual Load load(const Proposal& = {}) const { return {}; }
    /// Why something more does not fit.
    virtual Refusal overloaded() const = 0;
    virtual Refusal equip(const Proposal& proposal) = 0;
    virtual void unequip(int slot) = 0;
    /// What is in that slot belongs to the ship, and stays there.
    virtual bool isBuiltIn(int /*slot*/) const { return false; }

    // One item, by its key.

    /// The card of an item, compared with what stands in a slot; with -1 it stands alone.
    virtual ItemCard card(const std::string& key, int comparedWith = -1) const = 0;
    /// The card of the item as it is on the next level, compared with now.
    virtual ItemCard nextLevel(const std::string& key) const { return card(key); }
    /// What the next level costs; none at the highest, and for what has no levels.
    virtual std::optional<Price> upgradePrice(const std::string&) const { return {}; }
    virtual Refusal upgrade(const std::string&) { return {}; }
    /// The item is no longer new.
    virtual void markAsSeen(const std::string&) {}

    // In the shop.

    virtual std::vector<HangarItem> forSale() const = 0;
    virtual std::vector<HangarItem> sellable() const = 0;
    /// What `buy` would answer.
    virtual Refusal whyNotBuy(const std::string& key) const = 0;
    virtual Refusal buy(const std::string& key) = 0;
    /// False when the player does not have it any more.
    virtual bool sell(const std::string& key) = 0;

protected:
    ShipEditingSession& session;
};
