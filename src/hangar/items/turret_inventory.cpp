/*
 * Turns turret records into the rows and cards of the hangar, and works out power load and
 * upgrades. `slots` lays a proposed gun over the loadout without changing it, and `load` adds up
 * those rows, so a trial and the real loadout are measured alike. An upgrade goes from price to
 * capacity check to payment, and only then to the store.
 */
#include "hangar/items/turret_inventory.h"

#include <algorithm>

std::vector<std::string> TurretInventory::ownedKinds() {
    std::vector<std::string> kinds;
    // Each kind is listed once, in the order in which its first gun is found.
    for (const Turret& turret : PrefsService::playableTurretsOwned())
        if (!std::ranges::count(kinds, turret.prefabName)) kinds.push_back(turret.prefabName);
    return kinds;
}

std::vector<Turret> TurretInventory::sorted(std::vector<Turret> turrets) const {
    // Filtering here reaches both `storage` and `sellable`, as both pass their pieces through this
    // method.
    if (!wantedKind.empty()) std::erase_if(turrets, [&](auto& turret) { return turret.prefabName != wantedKind; });
    return TurretSort::sort(sortType, std::move(turrets), isSortDescending);
}

HangarItem TurretInventory::row(const Turret& turret) const {
    return {.key = turret.itemId,
            .kind = turret.prefabName,
            .icon = turret.display.iconPath,
            .colour = nameOf(turret.display.rarity),
            .note = "title_item_level",
            .level = turret.display.level,
            .load = turret.display.powerCost,
            .isNew = turret.display.isNew};
}

std::vector<HangarItem> TurretInventory::slots(const Proposal& proposal) const {
    std::vector<HangarItem> rows;
    for (int slot = 0; slot < slotCount(); ++slot) {
        const Turret* proposed = slot == proposal.slot ? find(proposal.key) : nullptr;
        // A key that the player does not own changes nothing: the slot shows what is in it.
        const Turret* turret = proposed ? proposed : inSlot(slot);
        HangarItem& item = rows.emplace_back(turret ? row(*turret) : HangarItem{.kind = "title_empty_slot"});
        // Rows count slots from 1, the code from 0.
        item.slot = slot + 1;
        // Comparing pointers is enough, as both come from `find` on the same list. Proposing the
        // gun that is already there marks nothing.
        item.isProposed = proposed && proposed != inSlot(slot);
    }
    return rows;
}

Inventory::Load TurretInventory::load(const Proposal& proposal) const {
    Load load{.most = session.ship().getMaxTurretCapacity()};
    // A proposed gun takes the place of the old one in the sum: with guns of 3 and 4, offering one
    // of 6 for the first gives 10, not 13.
    for (const HangarItem& turret : slots(proposal)) load.taken += turret.load;
    return load;
}

ItemCard TurretInventory::cardOf(const Turret& turret, const Turret* before) const {
    return {.item = row(turret),
            .caption = ItemRarityExtensions::getDisplayTextId(turret.display.rarity),
            .isExplained = true,
            .texts = {turret.prefabName + "_description"},
            .room = roomOf(turret, before),
            .figures = figuresOf(turret, before)};
}

ItemCard TurretInventory::card(const std::string& key, int comparedWith) const {
    const Turret *turret = findAny(key), *before = inSlot(comparedWith);
    // A gun is not compared with itself. The default slot of -1 finds no gun either, so then there
    // is nothing to compare with.
    return turret ? cardOf(*turret, before == turret ? nullptr : before) : ItemCard();
}

ItemCard TurretInventory::nextLevel(const std::string& key) const {
    const Turret* turret = find(key);
    // At the top level the card shows the gun as it is, compared with itself.
    return turret ? cardOf(turret->isMaxLevel() ? *turret : turret->nextLevel(), turret) : ItemCard();
}

std::optional<Price> TurretInventory::upgradePrice(const std::string& key) const {
    const Turret* turret = find(key);
    // No price means either an unknown key or a gun at its top level.
    return turret && !turret->isMaxLevel() ? std::optional(Price{turret->nextUpgradeCost()}) : std::nullopt;
}

Refusal TurretInventory::upgrade(const std::string& key) {
    std::optional<Price> price = upgradePrice(key);
    if (!price) return "item_upgrade_max_level";
    // There is a price, so `find` has a gun for this key.
    const Turret& turret = *find(key);
    Turret next = turret.nextLevel();
    Load now = load();
    bool isAboard = turret.shipPrefabName == session.ship().prefabName;
    // Only a gun on the ship being edited can overload it. With 20 of 22 taken, going from a cost
    // of 5 to 8 would need 23 and is refused, before anything is paid.
    if (isAboard && now.taken - turret.display.powerCost + next.display.powerCost > now.most) return overloaded();
    bool isPaid = spend(*price, [&] {
        TurretStore::update({next});
        session.changed.raise();
    });
    return isPaid ? "" : "item_upgrade_cost_error";
}
