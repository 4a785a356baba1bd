/*
 * Implements storage, equipping, buying and selling for items that exist as separate pieces, on
 * top of the static functions of a `Store`. Where a piece is stands in two records: its own
 * `shipPrefabName`, empty while it is in storage, and the ship's loadout, where a slot holds its
 * `itemId`. Equipping and unequipping write both, the pieces through `Store::update` and the
 * loadout through `session.change`. Pieces are found by `itemId` and kinds by `prefabName`, and
 * whether a piece may be used depends on its kind. Derived classes give rows, prices and the
 * number of slots, and can narrow what fits, is sold or is wanted.
 */
#pragma once

#include "foundation/find_by.h"
#include "foundation/records/ship.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/items/inventory.h"
#include "hangar/ship_editing_session.h"

/// What turrets and modules have in common: the player owns each piece by itself, and each is in one place only.
/// `Store` says where the pieces and their kinds are kept.
template <class Store> class OwnedInventory : public Inventory {
public:
    using Inventory::Inventory;
    using Item = typename Store::Item;

    std::vector<HangarItem> storage(int slot) const override {
        std::vector<HangarItem> rows;
        const Item* equipped = inSlot(slot);
        // The piece in the slot comes first, whatever the sorting or filter. The loop does not
        // list it again, because `isFree` leaves out what is aboard a ship.
        if (equipped) rows.emplace_back(row(*equipped)).isEquipped = true;
        for (const Item& item : sorted(Store::owned()))
            if (isFree(item) && fits(item, slot)) rows.push_back(row(item));
        return rows;
    }

    int locked(int slot) const override {
        // These are the pieces that `storage` leaves out for their locked kind. `sorted` is not
        // asked here, so a filter in it does not lower the count.
        return int(std::ranges::count_if(Store::owned(), [&](const Item& item) {
            return item.shipPrefabName.empty() && !isUnlocked(item) && fits(item, slot);
        }));
    }

    Refusal overloaded() const override { return Store::overloaded; }

    Refusal equip(const Proposal& proposal) override {
        const Item* item = find(proposal.key);
        // All checks come before the first write, so a refusal leaves pieces and ship as they
        // were.
        if (!item || !isFree(*item) || !fits(*item, proposal.slot)) return "title_not_available";
        // The load is that of the ship with the swap already made, so the piece that leaves the
        // slot does not count against the new one.
        if (!load(proposal).fits()) return overloaded();
        // Both pieces of a swap are changed as copies and go to the store in one update.
        std::vector<Item> moved{*item};
        moved[0].shipPrefabName = session.ship().prefabName;
        if (const Item* replaced = inSlot(proposal.slot)) moved.emplace_back(*replaced).shipPrefabName.clear();
        Store::update(moved);
        session.change([&](Ship& ship) { put(ship, proposal); });
        return {};
    }

    void unequip(int slot) override {
        const Item* item = inSlot(slot);
        // A piece for which `fits` is false stays in its slot.
        if (!item || !fits(*item, slot)) return;
        Item stored = *item;
        stored.shipPrefabName.clear();
        Store::update({stored});
        session.change([&](Ship& ship) { put(ship, {.slot = slot}); });
    }

    void markAsSeen(const std::string& key) override {
        const Item* item = find(key);
        // A piece seen before causes neither a write nor a signal.
        if (!item || !item->display.isNew) return;
        Item seen = *item;
        seen.display.isNew = false;
        Store::update({seen});
        session.changed.raise();
    }

    std::vector<HangarItem> forSale() const override {
        std::vector<HangarItem> rows;
        // Two passes put the unlocked kinds before the locked ones, and each pass keeps the order
        // of the store.
        for (bool unlocked : {true, false})
            for (const Item& kind : Store::kinds())
                if (kind.isUnlocked == unlocked && isSold(kind) && isWanted(kind)) {
                    HangarItem& goods = rows.emplace_back(row(kind));
                    // Goods go by the name of their kind, since `whyNotBuy` and `buy` look them up
                    // by it and not by an `itemId`.
                    goods.key = kind.prefabName;
                    goods.price = buyPrice(kind);
                    if (!unlocked) showLock(goods);
                }
        return rows;
    }

    std::vector<HangarItem> sellable() const override {
        std::vector<HangarItem> rows;
        // Not `isFree`: a piece of a locked kind can be sold too, and only gets a lock on its row.
        for (const Item& item : sorted(Store::owned()))
            if (item.shipPrefabName.empty() && isWanted(item)) {
                HangarItem& piece = rows.emplace_back(row(item));
                piece.price = item.sellPrice();
                if (!isUnlocked(item)) showLock(piece);
            }
        return rows;
    }

    Refusal whyNotBuy(const std::string& key) const override {
        const Item* kind = findBy(Store::kinds(), key, &Item::prefabName);
        // An unknown key gets the same answer as a locked kind.
        if (!kind || !kind->isUnlocked || !isSold(*kind)) return "title_locked";
        return Price{buyPrice(*kind)}.isAffordable() ? "" : "not_enough_credits_buy";
    }

    Refusal buy(const std::string& key) override {
        if (Refusal refusal = whyNotBuy(key); !refusal.empty()) return refusal;
        // `whyNotBuy` has found this kind and checked the same price, so the pointer is not null
        // here.
        const Item& kind = *findBy(Store::kinds(), key, &Item::prefabName);
        spend({buyPrice(kind)}, [&] {
            Store::add(newlyOwned(Store::asSold(kind)));
            session.changed.raise();
        });
        return {};
    }

    bool sell(const std::string& key) override {
        const Item* item = find(key);
        // The negative price makes `spend` pay out instead of taking credits. A piece aboard any
        // ship is refused before that.
        return item && item->shipPrefabName.empty() && spend({-item->sellPrice()}, [&] {
                   Store::remove(*item);
                   session.changed.raise();
               });
    }

    /// Whether the kind of a piece is unlocked. The player also finds pieces of kinds that are not.
    static bool isUnlocked(const Item& item) {
        // The flag is read from the kind, not from the piece's own copy of it. A piece whose kind
        // is not in the store counts as locked.
        const Item* kind = findBy(Store::kinds(), item.prefabName, &Item::prefabName);
        return kind && kind->isUnlocked;
    }

protected:
    virtual HangarItem row(const Item& item) const = 0;
    virtual int buyPrice(const Item& kind) const = 0;
    /// Whether the shop has it at all.
    virtual bool isSold(const Item&) const { return true; }
    /// Whether the player wants to see it in the shop now.
    virtual bool isWanted(const Item&) const { return true; }
    // Slots count from 0. An override that drops this range check also drops it for `equip`.
    virtual bool fits(const Item&, int slot) const { return slot >= 0 && slot < slotCount(); }
    virtual std::vector<Item> sorted(std::vector<Item> items) const { return items; }
    virtual int slotCount() const = 0;

    /// One of the player's pieces, by its `itemId`.
    static const Item* find(const std::string& key) {
        // An empty slot holds an empty `itemId`, so an empty key means no piece and is not
        // searched for.
        return key.empty() ? nullptr : findBy(Store::owned(), key, &Item::itemId);
    }
    /// One of the player's pieces, or a kind that the shop has.
    static const Item* findAny(const std::string& key) {
        const Item* item = find(key);
        return item ? item : findBy(Store::kinds(), key, &Item::prefabName);
    }
    const Item* inSlot(int slot) const {
        auto& loadout = Store::loadout(session.ship());
        // A negative slot or one past the end of the loadout counts as empty. The sign is tested
        // first, because -1 would become a huge `size_t`.
        return slot >= 0 && size_t(slot) < loadout.size() ? find(loadout[size_t(slot)].itemId) : nullptr;
    }
    static bool isFree(const Item& item) { return item.shipPrefabName.empty() && isUnlocked(item); }
    /// Puts a piece into the record of a ship, which may be there only to try it out. Without a key it empties the
    /// slot.
    static void put(Ship& ship, const Proposal& proposal) {
        auto& loadout = Store::loadout(ship);
        // A loadout can be shorter than the ship's slots and grows on demand: slot 3 in a loadout
        // of two entries makes it four long. The slot must not be negative.
        if (loadout.size() <= size_t(proposal.slot)) loadout.resize(size_t(proposal.slot) + 1);
        const Item* item = find(proposal.key);
        auto& slot = loadout[size_t(proposal.slot)];
        slot.itemId = proposal.key;
        slot.prefabName = item ? item->prefabName : "";
    }
};
