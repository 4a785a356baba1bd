/*
 * Ties the general inventory of owned pieces to turrets. `TurretStore` passes its calls on to
 * `PrefsService` and the ship's `turretLoadout`, and `TurretInventory` adds sorting, a filter by
 * kind and upgrades. The sort settings and the filter are plain fields that are read when a list
 * is built, so a change shows in the next list asked for.
 */
#pragma once

#include "foundation/records/turret.h"
#include "hangar/items/owned_inventory.h"
#include "hangar/items/turret_sort.h"

struct TurretStore {
    using Item = Turret;
    static constexpr const char* overloaded = "hangar_msg_max_turret_capacity";
    static const std::vector<Turret>& owned() { return PrefsService::playableTurretsOwned(); }
    static const std::vector<Turret>& kinds() { return PrefsService::playableTurrets(); }
    // A template, so that `inSlot` can read a const ship and `put` can change another with the
    // same function.
    static auto& loadout(auto& ship) { return ship.turretLoadout; }
    static void update(const std::vector<Turret>& turrets) { PrefsService::updateInOwnedTurrets(turrets); }
    static void add(const Turret& turret) { PrefsService::addToOwnedTurrets(turret); }
    static void remove(const Turret& turret) { PrefsService::removeFromOwnedTurrets(turret); }
    // The shop hands over a kind at level 1, which is also the level that `buyPrice` charges for.
    static Turret asSold(const Turret& kind) { return *kind.level1(); }
};

/// The player's guns. All of a ship together take no more than its turret capacity.
class TurretInventory : public OwnedInventory<TurretStore> {
public:
    using OwnedInventory::OwnedInventory;

    /// How storage is listed.
    SortType sortType = SortType::Item;
    // Turns round whichever order `sortType` gives, names included.
    bool isSortDescending = false;
    /// Only guns of this kind; empty for all.
    std::string wantedKind;
    /// The kinds of which the player owns any gun, also aboard.
    static std::vector<std::string> ownedKinds();

    // Without a key in the proposal, each slot shows the gun that is in it.
    std::vector<HangarItem> slots(const Proposal& proposal = {}) const override;
    Load load(const Proposal& proposal = {}) const override;
    ItemCard card(const std::string& key, int comparedWith = -1) const override;
    ItemCard nextLevel(const std::string& key) const override;
    // Empty when the gun is unknown or can go no higher.
    std::optional<Price> upgradePrice(const std::string& key) const override;
    Refusal upgrade(const std::string& key) override;

protected:
    HangarItem row(const Turret& turret) const override;
    int buyPrice(const Turret& kind) const override { return kind.lvl1BuyPrice(); }
    // Asked of the session's ship at each call, so the count is never kept from an earlier ship.
    int slotCount() const override { return session.ship().turretSlots; }
    std::vector<Turret> sorted(std::vector<Turret> turrets) const override;

private:
    ItemCard cardOf(const Turret& turret, const Turret* before) const;
};
