/*
 * Describes missiles: their saved fields, their prices and how they grow with each level.
 * nextLevel() applies one step of growth, and getAtLevel() repeats it from a level 1 projectile,
 * such as the one that level1() finds among the defaults. Lookups return pointers into the lists
 * of DefaultsService, not copies.
 */
#include "foundation/records/projectile.h"

#include <algorithm>
#include <cmath>

#include "engine/data/fields.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/find_by.h"

void Projectile::DisplayStats::fields(Fields& f) {
    f("level", level);
    f("_name", names);
    f("_description", descriptions);
    f("iconPath", iconPath);
    f("cost", cost);
}

void Projectile::UpgradeStats::fields(Fields& f) {
    f("maxLevel", maxLevel);
    f("cost", cost);
    f("critChanceGrowth", critChanceGrowth);
    f("critMultiplierGrowth", critMultiplierGrowth);
    f("explosionRadiusGrowth", explosionRadiusGrowth);
    f("reloadTimeGrowth", reloadTimeGrowth);
    f("speedGrowth", speedGrowth);
    f("magSizeGrowth", magSizeGrowth);
    f("dmgGrowth", dmgGrowth);
    f("armorDmgGrowth", armorDmgGrowth);
    f("subsystemDmgGrowth", subsystemDmgGrowth);
}

// The key of prefabName is "id", the name by which named() finds a projectile.
void Projectile::fields(Fields& f) {
    f("isPurchased", isPurchased);
    f("isUnlocked", isUnlocked);
    f("id", prefabName);
    f("display", display);
    f("initialSpeed", initialSpeed);
    f("maxSpeed", maxSpeed);
    f("turnSpeed", turnSpeed);
    f("minTurningDistance", minTurningDistance);
    f("minArmingDistance", minArmingDistance);
    f("acceleration", acceleration);
    f("maxLifeTime", maxLifeTime);
    f("evasion", evasion);
    f("armorDamage", armorDamage);
    f("minDamage", minDamage);
    f("maxDamage", maxDamage);
    f("maxHitPoints", maxHitPoints);
    f("explosionRadius", explosionRadius);
    f("critChance", critChance);
    f("critMultiplier", critMultiplier);
    f("subsystemDmgBiases", subsystemDmgBiases);
    f("minSubsystemDamage", minSubsystemDamage);
    f("maxSubsystemDamage", maxSubsystemDamage);
    f("subsystemDmgChance", subsystemDmgChance);
    f("maxMagazineSizeF", maxMagazineSizeF);
    f("reloadTime", reloadTime);
    f("upgrade", upgrade);
    f("fireFrequency", fireFrequency);
    f("range", range);
    f("countAsCombo", countAsCombo);
}

const Projectile* Projectile::named(const std::string& prefabName) {
    // The players' list goes first, so it wins when both lists have the name. The result is null
    // when neither has it.
    const Projectile* players = findBy(DefaultsService::defaultProjectiles(), prefabName, &Projectile::prefabName);
    return players ? players : findBy(DefaultsService::npcProjectiles(), prefabName, &Projectile::prefabName);
}

// Prices grow in proportion to the level: with an upgrade cost of 100, level 3 is bought for 120
// and sold for 90.
int Projectile::buyPrice() const { return int(std::lrint(upgrade.cost * display.level * 0.4)); }
int Projectile::sellPrice() const { return int(std::lrint(upgrade.cost * display.level * 0.3)); }
// Rounds to the nearest whole number; in the default rounding mode halves go to the even one, so
// 2.5 gives 2 and 3.5 gives 4.
int Projectile::maxMagazineSize() const { return int(std::lrint(maxMagazineSizeF)); }

// Leaves this projectile as it is and returns a grown copy. upgrade.maxLevel is not consulted, so
// the caller decides how far to go.
Projectile Projectile::nextLevel() const {
    Projectile next = *this;
    ++next.display.level;
    next.critChance *= upgrade.critChanceGrowth;
    next.critMultiplier *= upgrade.critMultiplierGrowth;
    next.explosionRadius *= upgrade.explosionRadiusGrowth;
    next.reloadTime *= upgrade.reloadTimeGrowth;
    next.initialSpeed *= upgrade.speedGrowth;
    next.maxSpeed *= upgrade.speedGrowth;
    next.acceleration *= upgrade.speedGrowth;
    // Added, while the other growths multiply, so 0 means no change here and 1 means none there.
    // The fraction is kept: 4 with a growth of 0.4 holds 4 at level 2 (4.4) and 5 at level 3
    // (4.8).
    next.maxMagazineSizeF += upgrade.magSizeGrowth;
    next.minDamage *= upgrade.dmgGrowth;
    next.maxDamage *= upgrade.dmgGrowth;
    next.armorDamage *= upgrade.armorDmgGrowth;
    next.minSubsystemDamage *= upgrade.subsystemDmgGrowth;
    next.maxSubsystemDamage *= upgrade.subsystemDmgGrowth;
    return next;
}

// The projectile passed in must be at level 1, since the loop does not look at its own level.
// Growth compounds: 100 damage with a growth of 1.1 becomes 110, then 121 at level 3. A level of 1
// or less returns it unchanged.
Projectile Projectile::getAtLevel(int level, Projectile level1) {
    for (int i = 1; i < level; ++i) level1 = level1.nextLevel();
    return level1;
}

const Projectile* Projectile::level1() const {
    // Names are compared without their prefix on both sides, so variants that differ only in
    // prefix lead to the same, first entry.
    std::string kind = Constants::withoutPrefix(prefabName);
    auto& projectiles = DefaultsService::defaultProjectiles();
    auto found =
        std::ranges::find_if(projectiles, [&](auto& p) { return Constants::withoutPrefix(p.prefabName) == kind; });
    return found == projectiles.end() ? nullptr : &*found;
}

// Covers only the plain damage with its critical hits; armour and subsystem damage are not part of
// the result.
DamageResult Projectile::calculateFinalDamage() const {
    return DamageUtils::calculateDamageWithCrit(minDamage, maxDamage, critChance, critMultiplier);
}
