/*
 * Shows and changes the missiles of the ship being edited, and buys, sells and upgrades their
 * kinds. A ship keeps its missiles by kind, with a count and a slot index for each; `loadout`
 * turns that into a list by slot, on which the rows and `inSlot` are built. Changes to the edited
 * ship go through `session.change`. Purchases, sales and upgrades run inside `spend`, write to
 * `PrefsService` and then raise `session.changed` themselves.
 */
#include "hangar/items/ammo_inventory.h"

#include <algorithm>

#include "foundation/find_by.h"
#include "foundation/records/projectile.h"
#include "foundation/records/ship.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/ship_editing_session.h"
#include "ships/ship_extensions.h"

/// Every ship can fall back on it, so it is never sold.
static constexpr const char* plainMissile = "player_missile_standard";

// Null when no kind has this name, so callers check before they use it. The result points into the
// list of the service and is no copy.
static const Projectile* find(const std::string& key) {
    return findBy(PrefsService::playableProjectiles(), key, &Projectile::prefabName);
}

// `load` is the cost of a single round, whatever the count. Storage and shop leave the count at 0,
// as only rounds aboard are counted.
static HangarItem row(const Projectile& missile, int count = 0) {
    return {.key = missile.prefabName,
            .kind = missile.prefabName,
            .icon = missile.display.iconPath,
            .colour = "text",
            .note = "title_item_level",
            .level = missile.display.level,
            .load = missile.display.cost,
            .roomIcon = "magazine",
            .count = count};
}

std::vector<AmmoInventory::Rounds> AmmoInventory::loadout(const Proposal& proposal) const {
    const Ship& ship = session.ship();
    const Projectile* proposed = find(proposal.key);
    std::vector<Rounds> slots;
    // A proposed kind first leaves the slot it has, or it would show twice: with A and B aboard,
    // proposing A for slot 1 gives an empty slot and then A. Kinds are compared by address, so
    // both pointers must come from the same list. The test for null keeps empty slots out of the
    // comparison when nothing is proposed.
    for (auto [kind, count] : ShipExtensions::getOrderedAmmoInventory(ship))
        slots.push_back(kind && kind == proposed ? Rounds() : Rounds{kind, count});
    if (proposed && proposal.slot >= 0 && proposal.slot < int(slots.size())) {
        // A kind that is already aboard moves with all its rounds; the count of the proposal
        // matters only for a new one. `equip` follows the same rule, so the preview matches the
        // result.
        bool isCarried = ship.ammoLoadout.contains(proposal.key);
        slots[size_t(proposal.slot)] = {proposed,
                                        isCarried ? ship.ammoLoadout.at(proposal.key).ammoCount : proposal.count};
    }
    return slots;
}

// An index outside the slots gives empty rounds with a null kind. `card` relies on this when it
// passes -1 for no comparison.
AmmoInventory::Rounds AmmoInventory::inSlot(int slot) const {
    std::vector<Rounds> slots = loadout();
    return slot >= 0 && size_t(slot) < slots.size() ? slots[size_t(slot)] : Rounds();
}

std::vector<HangarItem> AmmoInventory::slots(const Proposal& proposal) const {
    std::vector<HangarItem> rows;
    for (const Rounds& rounds : loadout(proposal)) {
        HangarItem& item =
            rows.emplace_back(rounds.kind ? row(*rounds.kind, rounds.count) : HangarItem{.kind = "title_empty_slot"});
        // The row is already in the list, so the size is its slot number counted from 1. Proposals
        // count from 0, hence the 1 taken off in the next line.
        item.slot = int(rows.size());
        item.isProposed = item.slot - 1 == proposal.slot && !proposal.key.empty();
    }
    return rows;
}

std::vector<HangarItem> AmmoInventory::storage(int slot) const {
    std::vector<HangarItem> rows;
    const Projectile* equipped = inSlot(slot).kind;
    if (equipped) rows.emplace_back(row(*equipped)).isEquipped = true;
    // Kinds aboard are left out here: the one in this slot is already on top, and one in another
    // slot is not offered.
    for (const Projectile& missile : PrefsService::playableProjectiles())
        if (missile.isPurchased && !session.ship().ammoLoadout.contains(missile.prefabName))
            rows.push_back(row(missile));
    return rows;
}

Inventory::Load AmmoInventory::load(const Proposal& proposal) const {
    const Ship& ship = session.ship();
    Load load{ShipExtensions::currentAmmoCapacity(ship), ship.getMaxAmmoCapacity()};
    const Projectile* proposed = find(proposal.key);
    // A kind that is aboard only moves and adds nothing. A new one adds its cost for each round: 5
    // rounds at a cost of 4 add 20.
    if (proposed && !ship.ammoLoadout.contains(proposal.key)) load.taken += proposed->display.cost * proposal.count;
    return load;
}

Refusal AmmoInventory::equip(const Proposal& proposal) {
    const Projectile* missile = find(proposal.key);
    bool isCarried = session.ship().ammoLoadout.contains(proposal.key);
    // A kind that is aboard may change its slot even when it is not purchased; a new one must be
    // purchased.
    if (!missile || !(missile->isPurchased || isCarried) || proposal.slot < 0 ||
        proposal.slot >= session.ship().ammoSlots)
        return "title_not_available";
    if (!load(proposal).fits()) return overloaded();
    session.change([&](Ship& ship) {
        // Copied before the loadout is emptied below, since the entry of a carried kind would be
        // gone by then.
        AmmoInventoryItem item = isCarried ? ship.ammoLoadout.at(proposal.key) : AmmoInventoryItem{proposal.count};
        item.index = proposal.slot;
        // Builds the loadout anew without the kind that held the target slot and without the old
        // entry of the moved kind. That way no two kinds end up with the same index. The one
        // driven out is dropped, not moved to another slot.
        auto before = std::exchange(ship.ammoLoadout, {});
        for (auto& [kind, other] : before)
            if (other.index != proposal.slot && kind != proposal.key) ship.ammoLoadout[kind] = other;
        ship.ammoLoadout[proposal.key] = item;
    });
    return {};
}

void AmmoInventory::unequip(int slot) {
    const Projectile* missile = inSlot(slot).kind;
    if (!missile) return;
    session.change([&](Ship& ship) {
        ship.ammoLoadout.erase(missile->prefabName);
        // Has to follow the removal, so that the check sees the loadout as the player left it.
        ShipExtensions::validateShipAmmoLoadout(ship, PrefsService::playableProjectiles());
    });
}

Refusal AmmoInventory::changeCount(const std::string& key, int by) {
    const Projectile* missile = find(key);
    auto& loadout = session.ship().ammoLoadout;
    // The last round cannot be taken off this way: with 3 aboard, -2 leaves 1, but -3 changes
    // nothing. The answer is empty then, as it is for a kind that is not aboard.
    if (!missile || !loadout.contains(key) || loadout.at(key).ammoCount + by < 1) return {};
    Load after = load();
    after.taken += missile->display.cost * by;
    // Only loading more is checked, so rounds can be taken off even while the ship is over its
    // limit.
    if (by > 0 && !after.fits()) return overloaded();
    session.change([&](Ship& ship) { ship.ammoLoadout[key].ammoCount += by; });
    return {};
}

static ItemCard cardOf(const Projectile& missile, const Projectile* before) {
    return {.item = row(missile),
            .caption = "hangar_tab_ammo",
            .texts = {missile.prefabName + "_description"},
            .room = roomOf(missile, before),
            .figures = figuresOf(missile, before)};
}

ItemCard AmmoInventory::card(const std::string& key, int comparedWith) const {
    // An item is not compared with itself: if it stands in that slot, its card has no differences.
    const Projectile *missile = find(key), *before = inSlot(comparedWith).kind;
    return missile ? cardOf(*missile, before == missile ? nullptr : before) : ItemCard();
}

ItemCard AmmoInventory::nextLevel(const std::string& key) const {
    const Projectile* missile = find(key);
    // At the highest level the missile is compared with itself, so each figure keeps its value and
    // shows no difference.
    return missile ? cardOf(missile->isMaxLevel() ? *missile : missile->nextLevel(), missile) : ItemCard();
}

// Empty for an unknown key as well as for the highest level; `upgrade` answers both with the same
// refusal.
std::optional<Price> AmmoInventory::upgradePrice(const std::string& key) const {
    const Projectile* missile = find(key);
    return missile && !missile->isMaxLevel() ? std::optional(Price{missile->nextUpgradeCost()}) : std::nullopt;
}

Refusal AmmoInventory::upgrade(const std::string& key) {
    std::optional<Price> price = upgradePrice(key);
    if (!price) return "item_upgrade_max_level";
    // The price above exists only for a kind that was found, so this lookup cannot give null. The
    // next level is worked out before paying, which leaves only the storing to the purchase.
    Projectile next = find(key)->nextLevel();
    bool isPaid = spend(*price, [&] {
        PrefsService::updateInPlayableProjectiles({next});
        session.changed.raise();
    });
    return isPaid ? "" : "item_upgrade_cost_error";
}

std::vector<HangarItem> AmmoInventory::forSale() const {
    std::vector<HangarItem> rows;
    // Two passes put the kinds that can be bought now in front, then those that are locked or sold
    // out. Within each pass the order of the catalogue stays.
    for (bool wanted : {true, false})
        for (const Projectile& missile : PrefsService::playableProjectiles()) {
            if ((missile.isUnlocked && !missile.isPurchased) != wanted) continue;
            HangarItem& goods = rows.emplace_back(row(missile));
            if (!missile.isPurchased) goods.price = missile.buyPrice();
            // The lock goes first: a locked kind shows when it opens, even if it is marked as
            // purchased.
            if (!missile.isUnlocked) showLock(goods);
            else if (missile.isPurchased) {
                goods.isUnavailable = true;
                goods.hindrance = "title_sold_out";
            }
        }
    return rows;
}

std::vector<HangarItem> AmmoInventory::sellable() const {
    std::vector<HangarItem> rows;
    for (const Projectile& missile : PrefsService::playableProjectiles()) {
        if (!missile.isPurchased || missile.prefabName == plainMissile) continue;
        HangarItem& kind = rows.emplace_back(row(missile));
        kind.price = missile.sellPrice();
        // Looks at the whole fleet, not just the ship being edited, because a sale takes the kind
        // from every ship. Ships still locked do not count here.
        kind.isEquipped = std::ranges::any_of(PrefsService::playableShips(), [&](const Ship& ship) {
            return ship.isUnlocked && ship.ammoLoadout.contains(kind.key);
        });
    }
    return rows;
}

// Takes the missile by value: the copy is changed and handed to the service, and the caller's
// record is not edited directly.
static void setPurchased(Projectile missile, bool isPurchased) {
    missile.isPurchased = isPurchased;
    PrefsService::updateInPlayableProjectiles({missile});
}

Refusal AmmoInventory::whyNotBuy(const std::string& key) const {
    const Projectile* missile = find(key);
    // An unknown key counts as locked. This also guards the lookups in `buy`, which dereferences
    // the missile once this check has passed.
    if (!missile || !missile->isUnlocked) return "title_locked";
    if (missile->isPurchased) return "title_sold_out";
    return Price{missile->buyPrice()}.isAffordable() ? "" : "not_enough_credits_buy";
}

Refusal AmmoInventory::buy(const std::string& key) {
    if (Refusal refusal = whyNotBuy(key); !refusal.empty()) return refusal;
    const Projectile& missile = *find(key);
    spend({missile.buyPrice()}, [&] {
        setPurchased(missile, true);
        session.changed.raise();
    });
    return {};
}

bool AmmoInventory::sell(const std::string& key) {
    const Projectile* missile = find(key);
    if (!missile || !missile->isPurchased || key == plainMissile) return false;
    // A negative price pays the player.
    return spend({-missile->sellPrice()}, [&] {
        // Comes before the ships are checked, so that the list passed to that check already has
        // the kind as not purchased.
        setPurchased(*missile, false);
        std::vector<Ship> carriers = PrefsService::playableShips();
        // `erase` returns how many entries it removed. Ships that did not carry the kind give 0
        // and drop out of the list, so only ships that lost something are checked and saved.
        std::erase_if(carriers, [&](Ship& ship) { return !ship.ammoLoadout.erase(key); });
        for (Ship& ship : carriers) ShipExtensions::validateShipAmmoLoadout(ship, PrefsService::playableProjectiles());
        PrefsService::updateInPlayableShips(carriers);
        session.changed.raise();
    });
}
