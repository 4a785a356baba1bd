/*
 * Checks a ship's record against the catalogue and the player's possessions, and reads out what
 * the ship carries. Limits and slots come from the default ship with the same prefabName, which
 * defaultOf() looks up. validateLoadouts() is the way through the checks: it mends abilities,
 * turrets, ammunition and upgrade levels in turn, pays back lost upgrades and saves the record if
 * something changed. The functions that unequip or look for strays return changed copies of the
 * owned items and leave the saving to their caller.
 */
#include "ships/ship_extensions.h"

#include <cmath>

#include "foundation/defaults_service.h"
#include "foundation/find_by.h"
#include "foundation/records/projectile.h"
#include "foundation/records/reward.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"

/// How many single upgrades of a stat the limits are made for.
static constexpr int statMaxLevel = 6;
/// How far the weakest ship may pass the strongest one after all these upgrades.
static constexpr float statMaxMargin = 1.25f;
/// The part of an upgrade that is lost in reckoning. It must not let one more upgrade through.
static constexpr float rounding = 0.001f;

// Null for a ship that the catalogue does not have; callers then leave the record alone or reckon
// with 0.
static const Ship* defaultOf(const Ship& ship) {
    return findBy(DefaultsService::defaultShips(), ship.prefabName, &Ship::prefabName);
}

float ShipExtensions::getStatMaxMultiplier(ShipStat stat) {
    return 1 + StatChange::SingleUpgrade::getChangePercent(stat) * statMaxLevel;
}

float ShipExtensions::getStatMax(ShipStat stat) {
    float strongest = 0;
    for (const Ship& ship : DefaultsService::defaultShips()) strongest = std::max(strongest, ship.getStat(stat, false));
    // If one upgrade adds 0.1 and the strongest ship has 100, the limit is 100 * 1.6 * 1.25 = 200,
    // the same for weak and strong ships.
    return strongest * getStatMaxMultiplier(stat) * statMaxMargin;
}

float ShipExtensions::getStatDefault(const Ship& ship, ShipStat stat) {
    const Ship* kind = defaultOf(ship);
    return kind ? kind->getStat(stat, false) : 0;
}

int ShipExtensions::clampMaxStatUpgradeLvl(const Ship& ship, ShipStat stat) {
    int level = ship.statUpgradeLevels.contains(stat) ? ship.statUpgradeLevels.at(stat) : 0;
    float base = getStatDefault(ship, stat), change = base * StatChange::SingleUpgrade::getChangePercent(stat);
    // With a limit of 200, a base of 50 and 5 for each upgrade, 150 / 5 allows 30 levels; taking
    // off the rounding keeps 30.0001 from becoming 31. A base of 60 gives 140 / 6 = 23.3 and so
    // 24: the upgrade that crosses the limit is still allowed. Where the change is 0, as for a
    // ship outside the catalogue, there is nothing to divide by and the level stays.
    return change > 0 ? std::min(level, int(std::ceil((getStatMax(stat) - base) / change - rounding))) : level;
}

static Price costOfUpgrade(int level) {
    using Single = StatChange::SingleUpgrade;
    using Overclock = StatChange::Overclock;
    // The step onto the overclock level costs credits alone; steps below it have the plain price,
    // and steps above it the multiplied one.
    if (level == Overclock::level) return {.credits = Overclock::cost};
    if (level < Overclock::level) return {Single::moneyCost, Single::upgradeKitCost};
    return {Single::moneyCost * Overclock::moneyCostMultiplier,
            Single::upgradeKitCost * Overclock::upgradeKitCostMultiplier};
}

Price ShipExtensions::costOfUpgrades(int from, int to) {
    Price sum;
    // The start is left out and the end counts: from 2 to 5 adds up levels 3, 4 and 5. If from is
    // not below to, nothing is added.
    for (int level = from + 1; level <= to; ++level) sum += costOfUpgrade(level);
    return sum;
}

bool ShipExtensions::validateShipStatUpgradeLvls(Ship& ship) {
    bool didChange = false;
    for (auto& [stat, level] : ship.statUpgradeLevels)
        if (int allowed = clampMaxStatUpgradeLvl(ship, stat); std::exchange(level, allowed) != allowed)
            didChange = true;
    return didChange;
}

/// Empties each slot whose item the player does not own or another ship carries.
template <class Slot, class Item>
static bool emptySlots(const Ship& ship, std::vector<Slot>& slots, const std::vector<Item>& owned) {
    bool didChange = false;
    for (Slot& slot : slots) {
        auto* item = findBy(owned, slot.itemId, &Item::itemId);
        bool isBuiltIn = false;
        // Slot types without an isUnique member skip this at compile time, so one template serves
        // abilities and turrets. Built-in items are exempt because they need not be among the
        // owned ones.
        if constexpr (requires { slot.isUnique; }) isBuiltIn = slot.isUnique;
        if (slot.itemId.empty() || isBuiltIn || (item && item->shipPrefabName == ship.prefabName)) continue;
        // Both go together, or the slot would still name an item that it no longer holds. An empty
        // slot is passed over above, so a second run reports no change.
        slot.itemId = slot.prefabName = "";
        didChange = true;
    }
    return didChange;
}

bool ShipExtensions::validateShipAbilityLoadout(Ship& ship, const std::vector<Ability>& owned) {
    const Ship* kind = defaultOf(ship);
    if (!kind) return false;
    bool didChange = ship.abilityLoadout.size() != kind->abilityLoadout.size();
    // The number of slots is settled first, so that the loop can index both loadouts alike.
    ship.abilityLoadout.resize(kind->abilityLoadout.size());
    for (size_t i = 0; i < kind->abilityLoadout.size(); ++i) {
        AbilityInventoryItem& slot = ship.abilityLoadout[i];
        const AbilityInventoryItem& wanted = kind->abilityLoadout[i];
        bool isBuiltIn = wanted.isUnique && !wanted.prefabName.empty(),
             fits = slot.isUnique == wanted.isUnique && slot.type == wanted.type;
        // A built-in module must match the catalogue in full. For other slots the type and
        // isUnique are enough, so the player's own choice of module survives.
        if (fits && (!isBuiltIn || equal(slot, wanted))) continue;
        slot = wanted;
        didChange = true;
    }
    // emptySlots() stands first because || would skip it if didChange were already true.
    return emptySlots(ship, ship.abilityLoadout, owned) || didChange;
}

bool ShipExtensions::validateShipTurretLoadout(Ship& ship, const std::vector<Turret>& owned) {
    return defaultOf(ship) && emptySlots(ship, ship.turretLoadout, owned);
}

bool ShipExtensions::validateShipAmmoLoadout(Ship& ship, const std::vector<Projectile>& playables) {
    if (!defaultOf(ship)) return false;
    // The loadout is moved out and refilled with the kinds that are still known, which avoids
    // erasing from a map while walking through it.
    auto loadout = std::exchange(ship.ammoLoadout, {});
    for (auto& [name, item] : loadout)
        if (findBy(playables, name, &Projectile::prefabName)) ship.ammoLoadout[name] = item;
    // Compared before the standard missile goes in: if the one kind aboard is dropped and the
    // standard one replaces it, the sizes would be 1 and 1 again and the change would be missed. A
    // loadout that was empty from the start counts as changed too, since it gets that missile.
    bool didChange = ship.ammoLoadout.size() != loadout.size() || loadout.empty();
    if (ship.ammoLoadout.empty()) ship.ammoLoadout["player_missile_standard"] = {.ammoCount = 1, .index = 0};
    return didChange;
}

/// The player gets back what upgrades have cost that his ship does not have any more.
static void payBackUpgrades(const OrderedMap<ShipStat, int>& before, Ship& ship) {
    constexpr int overclock = StatChange::Overclock::level;
    for (auto& [stat, paid] : before) {
        const int left = ship.statUpgradeLevels[stat];
        if (left == paid) continue;
        const Price cost = ShipExtensions::costOfUpgrades(left, paid);
        PrefsService::updateCurrency(ResourceType::Money, double(cost.credits));
        PrefsService::updateCurrency(ResourceType::UpgradeKit, double(cost.upgradeKits));
        const bool wasOverclocked = left < overclock && paid >= overclock;
        // The step onto the overclock level does not count for the ship's level. Were that level
        // 4, a fall from 5 to 2 would take off 3 - 1 = 2; a fall that does not cross it takes off
        // every step. The result stays at 1 or more.
        ship.display.level = std::max(1, ship.display.level - (paid - left - wasOverclocked));
    }
}

void ShipExtensions::validateLoadouts(Ship& ship) {
    // Copied now, because validateShipStatUpgradeLvls() overwrites the levels and the refund needs
    // both the old and the new ones.
    const OrderedMap<ShipStat, int> levelsBefore = ship.statUpgradeLevels;
    bool didChange = validateShipAbilityLoadout(ship, PrefsService::playableAbilitiesOwned());
    // |= evaluates its right side in any case, so an earlier change does not keep the later checks
    // from running.
    didChange |= validateShipTurretLoadout(ship, PrefsService::playableTurretsOwned());
    didChange |= validateShipAmmoLoadout(ship, PrefsService::playableProjectiles());
    if (validateShipStatUpgradeLvls(ship)) {
        payBackUpgrades(levelsBefore, ship);
        didChange = true;
    }
    if (didChange) PrefsService::updateInPlayableShips({ship});
}

template <class Slot, class Item>
static std::vector<Item> strays(const Ship& ship, const std::vector<Slot>& slots, std::vector<Item> owned) {
    // What remains is marked as aboard this ship but sits in none of the slots. owned is a copy,
    // so the caller's list is untouched.
    std::erase_if(owned, [&](const Item& item) {
        return item.shipPrefabName != ship.prefabName || findBy(slots, item.itemId, &Slot::itemId);
    });
    for (Item& item : owned) item.shipPrefabName.clear();
    return owned;
}

std::vector<Ability> ShipExtensions::validateOwnedAbilitiesFromLoadout(const Ship& ship,
                                                                       const std::vector<Ability>& owned) {
    return strays(ship, ship.abilityLoadout, owned);
}

std::vector<Turret> ShipExtensions::validateOwnedTurretsFromLoadout(const Ship& ship,
                                                                    const std::vector<Turret>& owned) {
    return strays(ship, ship.turretLoadout, owned);
}

/// The item in a slot, without its ship.
template <class Slot, class Item>
static void release(const Slot& slot, const std::vector<Item>& owned, std::vector<Item>& released) {
    if (auto* item = slot.itemId.empty() ? nullptr : findBy(owned, slot.itemId, &Item::itemId))
        released.emplace_back(*item).shipPrefabName.clear();
}

std::vector<Turret> ShipExtensions::unequipAllTurrets(Ship& ship, const std::vector<Turret>& owned) {
    std::vector<Turret> released;
    for (auto& slot : ship.turretLoadout) release(slot, owned, released);
    // The turret slots themselves go, while unequipAllAbilities() keeps its slots with their types
    // and empties them.
    ship.turretLoadout.clear();
    return released;
}

std::vector<Ability> ShipExtensions::unequipAllAbilities(Ship& ship, const std::vector<Ability>& owned,
                                                         bool includeUniques) {
    std::vector<Ability> released;
    for (auto& slot : ship.abilityLoadout) {
        if (slot.isUnique && !includeUniques) continue;
        release(slot, owned, released);
        slot.itemId = slot.prefabName = "";
    }
    return released;
}

void ShipExtensions::unequipAllAmmo(Ship& ship) {
    const Ship* kind = defaultOf(ship);
    // Checked before clearing, so that a ship outside the catalogue keeps its ammunition.
    if (!kind) return;
    ship.ammoLoadout.clear();
    for (auto& [name, item] : kind->ammoLoadout)
        if (auto* missile = findBy(PrefsService::playableProjectiles(), name, &Projectile::prefabName);
            missile && missile->isPurchased)
            ship.ammoLoadout[name] = item;
}

std::vector<std::pair<const Projectile*, int>> ShipExtensions::getOrderedAmmoInventory(const Ship& ship) {
    // A negative number of slots would turn into a huge size_t, so it counts as 0.
    std::vector<std::pair<const Projectile*, int>> slots(size_t(std::max(ship.ammoSlots, 0)));
    // An index outside the slots is left out, and of two kinds with the same index the later one
    // in the map stays. A kind that is not found gives null beside its count, so test the pointer
    // and not the count.
    for (auto& [name, item] : ship.ammoLoadout)
        if (item.index >= 0 && item.index < ship.ammoSlots)
            slots[size_t(item.index)] = {findBy(PrefsService::playableProjectiles(), name, &Projectile::prefabName),
                                         item.ammoCount};
    return slots;
}

std::vector<const Turret*> ShipExtensions::getTurretLoadout(const Ship& ship) {
    std::vector<const Turret*> turrets(size_t(std::max(ship.turretSlots, 0)));
    for (size_t i = 0; i < std::min(turrets.size(), ship.turretLoadout.size()); ++i)
        turrets[i] = PrefsService::getOwnedTurret(ship.turretLoadout[i].itemId);
    return turrets;
}

std::vector<Ability> ShipExtensions::getAbilityLoadoutForDisplay(const Ship& ship) {
    std::vector<Ability> modules;
    for (auto& slot : ship.abilityLoadout) {
        const Ability* module = PrefsService::getOwnedAbility(slot.itemId);
        // A built-in module may not be among the owned ones, so it is looked up by name among all
        // playable abilities.
        if (!module && slot.isUnique)
            module = findBy(PrefsService::playableAbilities(), slot.prefabName, &Ability::prefabName);
        modules.push_back(module ? *module : Ability{.isUnique = slot.isUnique, .type = slot.type});
    }
    return modules;
}

int ShipExtensions::currentAmmoCapacity(const Ship& ship) {
    int taken = 0;
    for (auto& [name, item] : ship.ammoLoadout)
        if (auto* kind = findBy(PrefsService::playableProjectiles(), name, &Projectile::prefabName))
            taken += kind->display.cost * item.ammoCount;
    return taken;
}

int ShipExtensions::currentTurretCapacity(const Ship& ship) {
    int taken = 0;
    for (auto& slot : ship.turretLoadout)
        if (auto* turret = PrefsService::getOwnedTurret(slot.itemId)) taken += turret->display.powerCost;
    return taken;
}

std::string ShipExtensions::getVeterancySymbol(const Ship& ship) {
    switch (ship.display.veterancy) {
    case Veterancy::Rookie: return "";
    case Veterancy::Regular: return "<icon=veteran_regular>";
    case Veterancy::Seasoned: return "<icon=veteran_seasoned>";
    case Veterancy::Ace: return "<icon=veteran_ace>";
    }
    return "";
}
