/*
 * Derives turrets from the kinds in the catalogue: levels are applied one after another, rarity
 * then scales the combat values, and prices follow from both. An owned turret is recorded without
 * its statistics, so fromOwnedTurret works them out again from the catalogue, and toOwnedTurret
 * goes the other way. The methods that raise a turret return changed copies and leave the one they
 * are called on as it was.
 */
#include "foundation/records/turret.h"

#include <algorithm>
#include <cmath>

#include "foundation/defaults_service.h"
#include "foundation/find_by.h"
#include "foundation/records/reward.h"

void Turret::DisplayStats::fields(Fields& f) {
    f("isNew", isNew);
    f("rarity", rarity);
    f("level", level);
    f("_name", names);
    f("_description", descriptions);
    f("iconPath", iconPath);
    f("powerCost", powerCost);
}

void Turret::UpgradeStats::fields(Fields& f) {
    f("maxLevel", maxLevel);
    f("cost", baseCost);
    f("critChanceGrowth", critChanceGrowth);
    f("critMultiplierGrowth", critMultiplierGrowth);
    f("rangeGrowth", rangeGrowth);
    f("accuracyGrowth", accuracyGrowth);
    f("reloadTimeGrowth", reloadTimeGrowth);
    f("turnRateGrowth", turnRateGrowth);
    f("projectileDmgGrowth", projectileDmgGrowth);
    f("shipDmgGrowth", shipDmgGrowth);
    f("armorDmgGrowth", armorDmgGrowth);
    f("powerCostGrowth", powerCostGrowth);
}

void Turret::fields(Fields& f) {
    f("isUnlocked", isUnlocked);
    f("id", prefabName);
    f("display", display);
    f("accuracy", accuracy);
    f("turnSpeed", turnSpeed);
    f("reloadTime", reloadTime);
    f("range", range);
    f("obstacleDamage", obstacleDamage);
    f("projectileDamage", projectileDamage);
    f("shipMinDamage", shipMinDamage);
    f("shipMaxDamage", shipMaxDamage);
    f("armorDamage", armorDamage);
    f("armorPenetration", armorPenetration);
    f("critChance", critChance);
    f("critMultiplier", critMultiplier);
    f("canDeflect", canDeflect);
    f("canTargetProjectiles", canTargetProjectiles);
    f("canTargetShips", canTargetShips);
    f("canTargetObstacles", canTargetObstacles);
    f("upgrade", upgrade);
    // Worked out from rarity and base cost by the method; no member holds it.
    f.derived("upgradeCost", &Turret::upgradeCost);
}

const Turret* Turret::named(const std::string& prefabName) {
    const Turret* players = findBy(DefaultsService::defaultTurrets(), prefabName, &Turret::prefabName);
    return players ? players : findBy(DefaultsService::npcTurrets(), prefabName, &Turret::prefabName);
}

int Turret::upgradeCost() const {
    return int(std::lrint(ItemRarityExtensions::getPriceMutiplier(display.rarity) * upgrade.baseCost));
}
int Turret::lvl1BuyPrice() const { return int(std::lrint(upgradeCost() * 0.4)); }
// With an upgrade cost of 1000, a turret of level 3 sells for 900 and costs 1200 to buy, while one
// of level 1 costs 400. Rarity is already part of the upgrade cost and must not be multiplied in
// again.
int Turret::sellPrice() const { return int(std::lrint(upgradeCost() * display.level * 0.3)); }
int Turret::fullBuyPrice() const { return int(std::lrint(upgradeCost() * display.level * 0.4)); }

// Growth compounds, since each level multiplies the values of the one before. The maximum level is
// not checked here, so the caller has to stop in time. Armour penetration does not grow with
// levels, only with rarity.
Turret Turret::nextLevel() const {
    Turret next = *this;
    ++next.display.level;
    // Rounded at each level, and the next level starts from the rounded number: a cost of 10 with
    // a growth of 1.04 is 10 again, however many levels follow.
    next.display.powerCost = int(std::lrint(upgrade.powerCostGrowth * float(display.powerCost)));
    next.critChance *= upgrade.critChanceGrowth;
    next.critMultiplier *= upgrade.critMultiplierGrowth;
    next.reloadTime *= upgrade.reloadTimeGrowth;
    next.accuracy *= upgrade.accuracyGrowth;
    next.range *= upgrade.rangeGrowth;
    next.turnSpeed *= upgrade.turnRateGrowth;
    next.projectileDamage *= upgrade.projectileDmgGrowth;
    next.shipMinDamage *= upgrade.shipDmgGrowth;
    next.shipMaxDamage *= upgrade.shipDmgGrowth;
    next.armorDamage *= upgrade.armorDmgGrowth;
    return next;
}

// Multiplies whatever values the turret has now, without taking out an earlier rarity. Called on a
// turret that was already scaled, it would scale it twice.
Turret Turret::getAtRarity(ItemRarity rarity) const {
    Turret rare = *this;
    rare.display.rarity = rarity;
    for (float Turret::* value :
         {&Turret::critChance, &Turret::critMultiplier, &Turret::projectileDamage, &Turret::shipMinDamage,
          &Turret::shipMaxDamage, &Turret::armorDamage, &Turret::armorPenetration})
        rare.*value *= ItemRarityExtensions::getStatMutiplier(rarity);
    return rare;
}

// Counts from the level that the turret has: from 1 to 4 it takes three steps. One that is already
// at the level or above it comes back unchanged.
Turret Turret::getAtLevel(int level, Turret turret) {
    while (turret.display.level < level) turret = turret.nextLevel();
    return turret;
}

const Turret* Turret::level1() const {
    // Looks only among the player's turrets, unlike `named`, so a kind that just other ships have
    // gives null.
    return findBy(DefaultsService::defaultTurrets(), prefabName, &Turret::prefabName);
}

std::optional<Turret> Turret::fromOwnedTurret(const OwnedTurret& owned) {
    const Turret* kind = findBy(DefaultsService::defaultTurrets(), owned.prefabName, &Turret::prefabName);
    // An owned turret whose kind has left the catalogue gives nothing, so callers must check the
    // result.
    if (!kind) return {};
    // A recorded level above today's maximum is cut down to it. The kind is passed by value, so
    // the catalogue entry stays untouched.
    Turret turret = getAtLevel(std::min(owned.level, kind->upgrade.maxLevel), *kind).getAtRarity(owned.rarity);
    turret.itemId = owned.itemId;
    turret.shipPrefabName = owned.shipPrefabName;
    turret.display.isNew = owned.isNew;
    return turret;
}

OwnedTurret Turret::toOwnedTurret() const {
    // A new identity goes only into the record; this turret itself stays without one.
    return {prefabName,    shipPrefabName, itemId.empty() ? newItemId() : itemId,
            display.level, display.rarity, display.isNew};
}

DamageResult Turret::calculateFinalShipDamage(float dmgMultiplier) const {
    // The multiplier is applied after the critical hit is worked out, so it changes the damage but
    // not the chance.
    DamageResult damage =
        DamageUtils::calculateDamageWithCrit(shipMinDamage, shipMaxDamage, critChance, critMultiplier);
    return {damage.value * dmgMultiplier, damage.isCrit};
}

Reward Turret::asReward() const {
    // The reward carries a full copy of the turret. Its texts are taken in the language of this
    // moment and do not follow a later change.
    Reward reward = Reward::item(*this);
    reward.itemImage = display.iconPath;
    reward.itemLabel = display.names.current();
    reward.itemDescription = display.descriptions.current();
    reward.itemRarity = display.rarity;
    return reward;
}
