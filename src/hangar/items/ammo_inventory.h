#pragma once

#include "hangar/items/inventory.h"

struct Projectile;
struct Ship;

/// The player's missiles. He owns kinds of them, not pieces: what he has once, every ship can load, as much as fits.
class AmmoInventory : public Inventory {
public:
    using Inventory::Inventory;

    std::vector<HangarItem> slots(const Proposal& proposal = {}) const override;
    std::vector<HangarItem> storage(int slot) const override;
    /// What a proposal would drive out of its slot counts, too, until it is accepted.
    Load load(const Proposal& proposal = {}) const override;
    Refusal overloaded() const override { return "hangar_msg_max_ammo_capacity"; }
    Refusal equip(const Proposal& proposal) override;
    /// A ship that is left without any missile gets one of the plain sort.
    void unequip(int slot) override;
    /// Loads more rounds of a kind that is aboard, or fewer; one stays.
    Refusal changeCount(const std::string& key, int by);

    ItemCard card(const std::string& key, int comparedWith = -1) const override;
    ItemCard nextLevel(const std::string& key) const override;
    std::optional<Price> upgradePrice(const std::string& key) const override;
    Refusal upgrade(const std::string& key) override;

    std::vector<HangarItem> forSale() const override;
    std::vector<HangarItem> sellable() const override;
    Refusal whyNotBuy(const std::string& key) const override;
    Refusal buy(const std::string& key) override;
    /// The kind leaves all ships.
    bool sell(const std::string& key) override;

private:
    /// What each slot holds, and how much of it.
    struct Rounds {
        const Projectile* kind = nullptr;
        int count = 0;
    };
    std::vector<Rounds> loadout(const Proposal& proposal = {}) const;
    Rounds inSlot(int slot) const;
};
