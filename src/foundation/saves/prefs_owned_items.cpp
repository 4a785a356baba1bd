/*
 * Keeps the turrets and modules that the player owns, in one lasting set and one for the one-shot
 * run. Both kinds share the same templates, and a traits struct supplies what differs. Loading
 * merges the saved entries with the gifts from the defaults, builds full items and drops what
 * cannot be built or comes twice. Every edit goes through `change`, which turns the edited items
 * into their saved form and loads them from it again, so memory and save obey the same rules.
 */
#include <iterator>
#include <set>

#include "foundation/defaults_service.h"
#include "foundation/find_by.h"
#include "foundation/records/ability.h"
#include "foundation/records/reward.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_list.h"

using File = PrefsData::DataFile;

// Turrets and modules are kept in one way. The traits say how they are called and where they differ.

struct TurretItems {
    using Item = Turret;
    using Owned = OwnedTurret;
    static const std::vector<Owned>& gifts() { return DefaultsService::defaultTurretsOwned(); }
    static std::optional<Item> full(const Owned& owned) { return Turret::fromOwnedTurret(owned); }
    static Owned stored(const Item& item) { return item.toOwnedTurret(); }
    static bool isGift(const Owned& gift, const Owned& saved) { return saved.itemId == gift.itemId; }
    static void keep(Owned& gift, const Owned& saved) {
        gift.shipPrefabName = saved.shipPrefabName;
        gift.level = saved.level;
    }
    static double refund(const Item& item, const Owned& saved) { return costOfLevels(item, saved.level); }
};

struct ModuleItems {
    using Item = Ability;
    using Owned = OwnedAbility;
    static const std::vector<Owned>& gifts() { return DefaultsService::defaultAbilitiesOwned(); }
    // Modules are built from the player's own list of kinds, so loading them reads that list, too.
    static std::optional<Item> full(const Owned& owned) {
        return Ability::fromOwnedAbility(PrefsService::playableAbilities(), owned);
    }
    static Owned stored(const Item& item) { return item.toOwnedAbility(); }
    // Matched by name, not identity, so the saved `itemId` may differ from the gift's; `keep`
    // takes it over, and the id that the player's item had stays good.
    static bool isGift(const Owned& gift, const Owned& saved) { return saved.prefabName == gift.prefabName; }
    static void keep(Owned& gift, const Owned& saved) {
        gift.shipPrefabName = saved.shipPrefabName;
        gift.itemId = saved.itemId;
    }
    static double refund(const Item&, const Owned&) { return 0; }
};

/// What is saved: the items, and which of the gifts to a new player have been sold, so that they do not come back.
template <class Items> struct OwnedItemsFile {
    std::vector<typename Items::Owned> list;
    std::vector<std::string> soldGifts;

    OwnedItemsFile() = default;
    explicit OwnedItemsFile(const std::vector<typename Items::Item>& items) {
        std::ranges::transform(items, std::back_inserter(list), Items::stored);
        // Sales are not recorded when they happen: a gift that the items lack counts as sold. One
        // that cannot be built is left out, because it is missing for another reason and can
        // return once it can be built.
        for (auto& gift : Items::gifts())
            if (!findSame(list, gift) && Items::full(gift)) soldGifts.push_back(gift.itemId);
    }
    void fields(Fields& f) {
        f(Items::Owned::listName, list);
        f("soldGifts", soldGifts);
    }
};

/// Every item has an identity, and none is there twice. Levels that its kind does not have any more are paid back.
template <class Items>
static std::vector<typename Items::Item> loadItems(const OwnedItemsFile<Items>* saved, bool isOneShot) {
    std::vector<typename Items::Owned> bought, owned;
    if (saved) bought = saved->list;
    for (auto gift : Items::gifts()) {
        auto kept = std::ranges::find_if(bought, [&](auto& item) { return Items::isGift(gift, item); });
        if (kept != bought.end()) {
            Items::keep(gift, *kept);
            // Taken out so that it is not added again below. If the save has two modules of a
            // gift's name, with ids a and b, the gift takes a, and b stays as a bought one.
            bought.erase(kept);
        } else if (saved && std::ranges::count(saved->soldGifts, gift.itemId)) {
            // Sold, so it stays away. A gift in neither list, such as one added to the defaults
            // since, is handed out, as are all gifts when there is no save.
            continue;
        }
        owned.push_back(gift);
    }
    std::ranges::move(bought, std::back_inserter(owned));

    std::vector<typename Items::Item> items;
    std::set<std::string> identities;
    double refund = 0;
    for (auto& item : owned) {
        // Has to come before the check below, or all items without an id would count as one.
        if (item.itemId.empty()) item.itemId = newItemId();
        auto full = Items::full(item);
        // The first item with an id wins, and gifts come first. An item that cannot be built does
        // not use up its id, since `insert` is then not reached.
        if (!full || !identities.insert(item.itemId).second) continue;
        refund += Items::refund(*full, item);
        items.push_back(*std::move(full));
    }
    // The purse is named outright, as the set being loaded need not be the one in play.
    if (refund > 0) PrefsService::updateCurrency(ResourceType::Money, refund, isOneShot);
    return items;
}

/// The player's items of one sort, and those of a one-shot run.
template <class Items> class OwnedItems {
public:
    using Item = typename Items::Item;
    // The order matters: `sets` is indexed with `isOneShot`, 0 for the lasting set and 1 for the
    // run.
    OwnedItems(const char* name, const char* number)
        : sets{{File::progress(name, number, false), loader(false)},
               {File::progress(name, number, true), loader(true)}} {}

    const std::vector<Item>& get(bool isOneShot = PrefsService::isOneShotContext()) { return sets[isOneShot].get(); }

    /// Afterwards all items are as the next start finds them, whatever `edit` has made of them.
    template <class Edit> void change(const Edit& edit, bool isOneShot = PrefsService::isOneShotContext()) {
        sets[isOneShot].change([&](std::vector<Item>& items) {
            edit(items);
            // The edited items only serve to make `saved`. A new item without an id gets one in
            // loadItems, a second one with the same id is dropped, and a gift that was removed
            // goes into `soldGifts`.
            const OwnedItemsFile<Items> saved(items);
            items = loadItems(&saved, isOneShot);
        });
    }

    const Item* find(const std::string& itemId) {
        return itemId.empty() ? nullptr : findBy(get(), itemId, &Item::itemId);
    }
    void update(const std::vector<Item>& changed) {
        change([&](auto& items) {
            for (Item& item : items)
                if (auto* same = findBy(changed, item.itemId, &Item::itemId)) item = *same;
        });
    }
    bool add(const Item& item, bool replaceExisting) {
        // An item with an empty id is never found, so it counts as new and gets its id in
        // `change`.
        const bool isNew = !find(item.itemId);
        if (isNew) change([&](auto& items) { items.push_back(item); });
        else if (replaceExisting) update({item});
        return isNew;
    }
    void addFrom(const std::vector<Reward>& rewards, bool isOneShot) {
        change(
            [&](auto& items) {
                for (const Reward& reward : rewards) {
                    // Gives null when the reward holds another type, so turrets and modules can
                    // each be drawn from the same mixed list.
                    const Item* won = std::any_cast<Item>(&reward.data);
                    if (!won) continue;
                    items.push_back(newlyOwned(*won));
                    items.back().display.isNew = true;
                }
            },
            isOneShot);
    }
    void remove(std::string itemId) {  // a copy: it may be that of the item which goes
        change([&](auto& items) { std::erase_if(items, [&](auto& owned) { return owned.itemId == itemId; }); });
    }

private:
    static auto loader(bool isOneShot) {
        return [isOneShot](const OwnedItemsFile<Items>* saved) { return loadItems(saved, isOneShot); };
    }

    SavedStore<std::vector<Item>, OwnedItemsFile<Items>> sets[2];
};

static OwnedItems<TurretItems> turrets("TurretsData2", "4");
static OwnedItems<ModuleItems> modules("AbilitiesData2", "7");

const std::vector<Turret>& PrefsService::playableTurretsOwned() { return turrets.get(); }
const std::vector<Turret>& PrefsService::loadTurretsOwned(bool isOneShot) { return turrets.get(isOneShot); }
const Turret* PrefsService::getOwnedTurret(const std::string& itemId) { return turrets.find(itemId); }
void PrefsService::updateInOwnedTurrets(const std::vector<Turret>& changed) { turrets.update(changed); }
bool PrefsService::addToOwnedTurrets(const Turret& turret, bool replaceExisting) {
    return turrets.add(turret, replaceExisting);
}
void PrefsService::removeFromOwnedTurrets(const Turret& turret) { turrets.remove(turret.itemId); }

const std::vector<Ability>& PrefsService::playableAbilitiesOwned() { return modules.get(); }
const std::vector<Ability>& PrefsService::loadAbilitiesOwned(bool isOneShot) { return modules.get(isOneShot); }
void PrefsService::overwriteAbilitiesOwned(bool isOneShot, const std::vector<Ability>& list) {
    // Gifts that `list` lacks count as sold in this set from then on.
    modules.change([&](auto& items) { items = list; }, isOneShot);
}
const Ability* PrefsService::getOwnedAbility(const std::string& itemId) { return modules.find(itemId); }
void PrefsService::updateInOwnedAbilities(const std::vector<Ability>& changed) { modules.update(changed); }
bool PrefsService::addToOwnedAbilities(const Ability& ability, bool replaceExisting) {
    return modules.add(ability, replaceExisting);
}
void PrefsService::removeFromOwnedAbilities(const Ability& ability) { modules.remove(ability.itemId); }

void PrefsService::saveItemRewards(const std::vector<Reward>& rewards, bool isOneShot) {
    turrets.addFrom(rewards, isOneShot);
    modules.addFrom(rewards, isOneShot);
}
