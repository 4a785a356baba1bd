#include <iterator>

#include "foundation/defaults_service.h"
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
};

struct ModuleItems {
    using Item = Ability;
    using Owned = OwnedAbility;
    static const std::vector<Owned>& gifts() { return DefaultsService::defaultAbilitiesOwned(); }
    static std::optional<Item> full(const Owned& owned) {
        return Ability::fromOwnedAbility(PrefsService::playableAbilities(), owned);
    }
    static Owned stored(const Item& item) { return item.toOwnedAbility(); }
    static bool isGift(const Owned& gift, const Owned& saved) { return saved.prefabName == gift.prefabName; }
    static void keep(Owned& gift, const Owned& saved) {
        gift.shipPrefabName = saved.shipPrefabName;
        gift.itemId = saved.itemId;
    }
};

/// What is saved: the items, and which of the gifts to a new player have been sold, so that they do not come back.
template <class Items> struct OwnedItemsFile {
    std::vector<typename Items::Owned> list;
    std::vector<std::string> soldGifts;

    OwnedItemsFile() = default;
    explicit OwnedItemsFile(const std::vector<typename Items::Item>& items) {
        std::ranges::transform(items, std::back_inserter(list), Items::stored);
        for (auto& gift : Items::gifts())
            if (!findSame(list, gift, &Items::Owned::itemId) && Items::full(gift)) soldGifts.push_back(gift.itemId);
    }
    void fields(Fields& f) {
        f(Items::Owned::listName, list);
        f("soldGifts", soldGifts);
    }
};

/// Every item has an identity, and none is there twice.
template <class Item> static std::vector<Item> getDistinct(std::vector<Item> items) {
    std::vector<Item> distinct;
    for (Item& item : items) {
        if (item.itemId.empty()) item.itemId = newItemId();
        if (!findSame(distinct, item, &Item::itemId)) distinct.push_back(std::move(item));
    }
    return distinct;
}

template <class Items> static std::vector<typename Items::Item> loadItems(const OwnedItemsFile<Items>* saved) {
    std::vector<typename Items::Owned> bought, owned;
    if (saved) bought = saved->list;
    for (auto gift : Items::gifts()) {
        auto kept = std::ranges::find_if(bought, [&](auto& item) { return Items::isGift(gift, item); });
        if (kept != bought.end()) {
            Items::keep(gift, *kept);
            bought.erase(kept);
        } else if (saved && std::ranges::count(saved->soldGifts, gift.itemId)) {
            continue;
        }
        owned.push_back(gift);
    }
    std::ranges::move(bought, std::back_inserter(owned));

    std::vector<typename Items::Item> items;
    for (auto& item : owned)
        if (auto full = Items::full(item)) items.push_back(*std::move(full));
    return getDistinct(std::move(items));
}

/// The player's items of one sort, and those of a one-shot run.
template <class Items> class OwnedItems {
public:
    using Item = typename Items::Item;
    OwnedItems(const char* name, const char* number)
        : sets{{File::progress(name, number, false), loadItems<Items>},
               {File::progress(name, number, true), loadItems<Items>}} {}

    auto& set(bool isOneShot = PrefsService::isOneShotContext()) { return sets[isOneShot]; }
    void overwrite(bool isOneShot, const std::vector<Item>& items) { sets[isOneShot].set(getDistinct(items)); }

    const Item* find(const std::string& itemId) {
        Item wanted;
        wanted.itemId = itemId;
        return itemId.empty() ? nullptr : findSame(set().get(), wanted, &Item::itemId);
    }
    bool add(const Item& item, bool replaceExisting) {
        bool isNew = !find(item.itemId);
        if (isNew)
            set().change([&](auto& items) {
                items.push_back(item);
                items = getDistinct(std::move(items));
            });
        else if (replaceExisting) updateIn(set(), {item}, &Item::itemId);
        return isNew;
    }
    void addFrom(const std::vector<Reward>& rewards, bool isOneShot) {
        set(isOneShot).change([&](auto& items) {
            for (const Reward& reward : rewards) {
                const Item* won = std::any_cast<Item>(&reward.data);
                if (!won) continue;
                items.push_back(newlyOwned(*won));
                items.back().display.isNew = true;
            }
        });
    }
    void remove(std::string itemId) {  // a copy: it may be that of the item which goes
        set().change([&](auto& items) { std::erase_if(items, [&](auto& owned) { return owned.itemId == itemId; }); });
    }

private:
    SavedStore<std::vector<Item>, OwnedItemsFile<Items>> sets[2];
};

static OwnedItems<TurretItems> turrets("TurretsData2", "4");
static OwnedItems<ModuleItems> modules("AbilitiesData2", "7");

const std::vector<Turret>& PrefsService::playableTurretsOwned() { return turrets.set().get(); }
const std::vector<Turret>& PrefsService::loadTurretsOwned(bool isOneShot) { return turrets.set(isOneShot).get(); }
const Turret* PrefsService::getOwnedTurret(const std::string& itemId) { return turrets.find(itemId); }
void PrefsService::updateInOwnedTurrets(const std::vector<Turret>& changed) {
    updateIn(turrets.set(), changed, &Turret::itemId);
}
bool PrefsService::addToOwnedTurrets(const Turret& turret, bool replaceExisting) {
    return turrets.add(turret, replaceExisting);
}
void PrefsService::removeFromOwnedTurrets(const Turret& turret) { turrets.remove(turret.itemId); }

const std::vector<Ability>& PrefsService::playableAbilitiesOwned() { return modules.set().get(); }
const std::vector<Ability>& PrefsService::loadAbilitiesOwned(bool isOneShot) { return modules.set(isOneShot).get(); }
void PrefsService::overwriteAbilitiesOwned(bool isOneShot, const std::vector<Ability>& list) {
    modules.overwrite(isOneShot, list);
}
const Ability* PrefsService::getOwnedAbility(const std::string& itemId) { return modules.find(itemId); }
void PrefsService::updateInOwnedAbilities(const std::vector<Ability>& changed) {
    updateIn(modules.set(), changed, &Ability::itemId);
}
bool PrefsService::addToOwnedAbilities(const Ability& ability, bool replaceExisting) {
    return modules.add(ability, replaceExisting);
}
void PrefsService::removeFromOwnedAbilities(const Ability& ability) { modules.remove(ability.itemId); }

void PrefsService::saveItemRewards(const std::vector<Reward>& rewards, bool isOneShot) {
    turrets.addFrom(rewards, isOneShot);
    modules.addFrom(rewards, isOneShot);
}
