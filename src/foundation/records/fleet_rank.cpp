/*
 * Describes what a fleet rank unlocks and works out which of its rewards are still owed. The texts
 * of an unlocked item come from its catalogue record, which is looked up anew by type and prefab
 * name in each getter, and asReward() gathers them for display. The rewards owed follow from
 * comparing the rank's rewards with the claimed ones, so unclaimedRewards() has to be read before
 * claimRewards() overwrites those.
 */
#include "foundation/records/fleet_rank.h"

#include "foundation/defaults_service.h"
#include "foundation/find_by.h"
#include "foundation/records/ability.h"
#include "foundation/records/projectile.h"
#include "foundation/records/ship.h"
#include "foundation/records/turret.h"

/// How an unlocked item is shown, as its own record in the catalogue says.
struct ItemTexts {
    std::string name, icon, description;
    /// Only a ship has a type.
    std::string type;
};

static ItemTexts textsOf(const Unlockable& item) {
    switch (item.type) {
    case UnlockableType::Ammo:
        if (auto* ammo = findBy(DefaultsService::defaultProjectiles(), item.prefabName, &Projectile::prefabName))
            return {ammo->display.names.current(), ammo->display.iconPath, ammo->display.descriptions.current(), ""};
        break;
    case UnlockableType::Turret:
        if (auto* turret = findBy(DefaultsService::defaultTurrets(), item.prefabName, &Turret::prefabName))
            return {turret->display.names.current(), turret->display.iconPath, turret->display.descriptions.current(),
                    ""};
        break;
    case UnlockableType::Ability:
        if (auto* ability = findBy(DefaultsService::defaultAbilities(), item.prefabName, &Ability::prefabName))
            return {ability->display.names.current(), ability->display.iconPath, ability->description(), ""};
        break;
    case UnlockableType::Ship:
        if (auto* ship = findBy(DefaultsService::defaultShips(), item.prefabName, &Ship::prefabName))
            return {ship->display.shipClass.current(), Ship::DisplayStats::getTypeIcon(ship->display.type),
                    ship->display.descriptions.current(), Ship::DisplayStats::getTypeLabel(ship->display.type)};
        break;
    }
    // Reached when the catalogue has no such record: all texts are then empty, and the callers
    // need no check for null.
    return {};
}

static const char* keyOf(UnlockableType type) {
    switch (type) {
    case UnlockableType::Ammo: return "description_unlock_ammo_item";
    case UnlockableType::Turret: return "description_unlock_turret_item";
    case UnlockableType::Ability: return "description_unlock_module_item";
    case UnlockableType::Ship: return "description_unlock_ship_item";
    }
    return "";
}

std::string Unlockable::getDisplayName() const {
    ItemTexts texts = textsOf(*this);
    // The item's name and type are handed over in this order to fill the text. The type is empty
    // for all but ships.
    return DefaultsService::getDefaultString(keyOf(type), {texts.name, texts.type});
}

std::string Unlockable::getIcon() const { return textsOf(*this).icon; }
std::string Unlockable::getItemDescription() const { return textsOf(*this).description; }

std::string Unlockable::getDescription() const {
    const char* key = type == UnlockableType::Ship ? "description_unlock_ship" : "description_unlock_shop_item";
    return DefaultsService::getDefaultString(key, {getDisplayName()});
}

Reward Unlockable::asReward() const {
    Reward reward = Reward::item(*this);
    reward.itemLabel = getDisplayName();
    reward.itemImage = getIcon();
    // The sentence about the unlocking comes first, then a blank line and the item's own
    // description in smaller type.
    reward.itemDescription = getDescription() + "\n\n<size=0.85em>" + getItemDescription();
    reward.itemColor = "orange";
    return reward;
}

int FleetRank::calculateCurrentRank(const std::vector<Ship>& ships) {
    // The rank starts at 1, so a fleet without upgrades has rank 1. Two ships with levels 2 and 3
    // on one and 1 on the other give 1 + 2 + 3 + 1 = 7.
    int rank = 1;
    for (auto& ship : ships)
        for (auto& [stat, level] : ship.statUpgradeLevels) rank += level;
    return rank;
}

std::vector<Reward> FleetRank::unclaimedRewards() const {
    std::vector<Reward> unclaimed;
    for (auto& reward : rewards) {
        const Reward* claimed = findBy(claimedRewards, reward.type, &Reward::type);
        // A type that was never claimed is owed in full. Otherwise the least amount counts against
        // what was paid: with 100 claimed and a minimum that is now 150, 50 more are owed, and
        // with a minimum of 80 nothing is.
        if (!claimed) unclaimed.push_back(reward);
        else if (int more = reward.minAmount - claimed->amount(); more > 0) unclaimed.emplace_back(reward.type, more);
    }
    return unclaimed;
}

void FleetRank::claimRewards() {
    // The whole rewards are stored, not just the difference last owed, because unclaimedRewards()
    // compares totals.
    claimedRewards = rewards;
    // Fixes each amount at one value, so that later comparisons all see the same number.
    for (auto& reward : claimedRewards) reward.setAmount(reward.amount());
}
