/*
 * Turns the modules of the player and the slots of his ship into rows and cards for the hangar
 * screens. `row` makes the common part from a module alone; `slots` then overrides what the slot
 * decides, and `card` adds figures and descriptions. Slots with a unique module are built in:
 * `fits` refuses them and `storage` offers nothing for them. Proposals are tried on a copy of the
 * ship, so looking at them changes nothing in the session.
 */
#include "hangar/items/ability_inventory.h"

#include "foundation/defaults_service.h"
#include "foundation/text_injector.h"
#include "ships/ship_extensions.h"

/// The colour of the theme for a type of module has the name of that type.
static std::string colourOf(bool isUnique, AbilityModuleType type) { return isUnique ? "Unique" : nameOf(type); }

static const char* labelOf(AbilityModuleType type) {
    switch (type) {
    case AbilityModuleType::Active: return "hangar_module_tab_active";
    case AbilityModuleType::Passive: return "hangar_module_tab_passive";
    case AbilityModuleType::Hybrid: break;
    }
    return "hangar_module_tab_hybrid";
}

// The base class is asked first, as the index below has no range check of its own. An Active slot
// takes Active modules, a Hybrid slot those of any type, and a Hybrid module goes into no other
// slot than a Hybrid one.
bool AbilityInventory::fits(const Ability& module, int slot) const {
    if (!OwnedInventory::fits(module, slot)) return false;
    const AbilityInventoryItem& place = session.ship().abilityLoadout[size_t(slot)];
    return !place.isUnique && !module.isUnique &&
           (place.type == AbilityModuleType::Hybrid || place.type == module.type);
}

HangarItem AbilityInventory::row(const Ability& module) const {
    HangarItem item{.key = module.itemId,
                    .kind = module.prefabName,
                    .icon = module.display.iconPath,
                    .colour = colourOf(module.isUnique, module.type),
                    .note = labelOf(module.type),
                    .isNew = module.display.isNew};
    // One hindrance is shown at a time: missing room for squadrons goes before a ship level that
    // is too low.
    if (module.needsSquadrons && session.ship().maxSquadronCapacity == 0) {
        item.hindrance = "hangar_module_needs_squadrons";
    } else if (!module.isAvailable(session.ship())) {
        item.hindrance = "hangar_module_locked_min_lvl";
        item.hindranceNumber = module.minShipLevel;
    }
    return item;
}

std::vector<HangarItem> AbilityInventory::slots(const Proposal& proposal) const {
    Ship ship = session.ship();
    // An unknown key, as when nothing is proposed, leaves the copy as the ship is.
    if (find(proposal.key)) put(ship, proposal);
    std::vector<HangarItem> rows;
    // The list must have one entry for each slot, in the order of the loadout, because the number
    // of rows is used as the index.
    for (const Ability& module : ShipExtensions::getAbilityLoadoutForDisplay(ship)) {
        HangarItem& item = rows.emplace_back(row(module));
        // The slot says what fits, whatever stands in it.
        const AbilityInventoryItem& place = ship.abilityLoadout[rows.size() - 1];
        if (module.prefabName.empty()) {
            item.kind = "title_empty_slot";
            item.icon = "plus";
            if (place.type == AbilityModuleType::Hybrid) item.note = "hangar_module_any";
        }
        // Rows count slots from 1, loadout and proposal from 0: the first row has slot 1 and index
        // 0.
        item.slot = int(rows.size());
        item.colour = colourOf(place.isUnique, place.type);
        // The slot is compared first, so `proposal.slot` serves as an index just when it equals
        // that of a real row; -1 matches none. A module proposed for the slot where it already
        // stands is not marked.
        item.isProposed =
            item.slot - 1 == proposal.slot && item.key != session.ship().abilityLoadout[size_t(proposal.slot)].itemId;
    }
    return rows;
}

// A slot outside the loadout counts as not built in.
bool AbilityInventory::isBuiltIn(int slot) const {
    auto& loadout = session.ship().abilityLoadout;
    return slot >= 0 && size_t(slot) < loadout.size() && loadout[size_t(slot)].isUnique;
}

std::vector<HangarItem> AbilityInventory::storage(int slot) const {
    return isBuiltIn(slot) ? std::vector<HangarItem>() : OwnedInventory::storage(slot);
}

ItemCard AbilityInventory::card(const std::string& key, int) const {
    const Ability* module = findAny(key);
    if (!module) return {};
    ItemCard card{.item = row(*module), .caption = labelOf(module->type), .figures = figuresOf(*module)};
    auto add = [&](const LocalizedText& text, AbilityModuleType type) {
        if (text.empty()) return;
        std::string told = TextInjector::getInjectedText(text.current());
        // A hybrid module can have both texts, so each is headed by the label of its type.
        if (module->type == AbilityModuleType::Hybrid)
            told = "<b>" + DefaultsService::getDefaultString(labelOf(type)) + "</b>  " + told;
        card.texts.push_back(told);
    };
    add(module->display.activeDescriptions, AbilityModuleType::Active);
    add(module->display.passiveDescriptions, AbilityModuleType::Passive);
    // A passive module shows its descriptions without figures.
    if (module->type == AbilityModuleType::Passive) card.figures.clear();
    return card;
}
