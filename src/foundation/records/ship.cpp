/*
 * Turns the stored values and upgrade levels of a ship into the numbers that battle and hangar
 * work with. A statistic goes through getStat, which picks the plain field and multiplies it by
 * the factor for its upgrade level; resistances are then capped and capacities rounded to whole
 * numbers. The results are worked out at each call and not kept, so a changed level shows at once.
 * Reading the fields does not bound anything: limitCounts is a separate step, which changes levels
 * and counts in place.
 */
#include "foundation/records/ship.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/texts.h"
#include "foundation/defaults_service.h"
#include "foundation/find_by.h"

void AmmoInventoryItem::fields(Fields& f) {
    f("ammoCount", ammoCount);
    f("index", index);
}
void TurretInventoryItem::fields(Fields& f) {
    f("itemId", itemId);
    f("prefabName", prefabName);
}

void AbilityInventoryItem::fields(Fields& f) {
    f("isUnique", isUnique);
    f("type", type);
    f("itemId", itemId);
    f("prefabName", prefabName);
}

void Ship::DisplayStats::fields(Fields& f) {
    f("_shipClass", shipClass);
    // `name` and `_name` are two things: the first is the one text that the player typed, the
    // second the names by language.
    f("name", name);
    f("_name", names);
    f("_description", descriptions);
    f("level", level);
    f("maxLevel", maxLevel);
    f("veterancy", veterancy);
    f("type", type);
    f("spritePath", spritePath);  // nobody reads it: screens show the model of the ship
    f("statAttack", statAttack);
    f("statDefense", statDefense);
    f("statMobility", statMobility);
    f("statSupport", statSupport);
}

// The quoted keys tie the members to stored data and often differ from them, as "maxHp" does from
// `maxHitPoints`. A member can be renamed freely, but a renamed key no longer finds what was
// stored under the old one.
void Ship::fields(Fields& f) {
    f("statUpgrades", statUpgradeLevels);
    f("isUnlocked", isUnlocked);
    f("id", prefabName);
    f("display", display);
    f("maxHp", maxHitPoints);
    f("maxAp", maxAuxPower);
    f("apRegen", apRecoveryRate);
    f("collisionDamageMultiplier", collisionDamageMultiplier);
    f("collisionDmgResist", collisionDmgResist);
    f("armorHpForward", armorMaxHpForward);
    f("armorHpBack", armorMaxHpBack);
    f("armorHpLeft", armorMaxHpLeft);
    f("armorHpRight", armorMaxHpRight);
    f("armorDmgResist", armorDamageResistance);
    f("escapePodChance", escapePodChance);
    f("escapePodCount", escapePodCount);
    f("subsystemsHpMultiplier", subsystemsHpMultiplier);
    f("subsystemsRepair", subsystemsRepair);
    f("subsystemsBoost", subsystemsBoost);
    f("subsystemsMaxHp", subsystemsBaseMaxHp);
    f("forwardAccel", forwardAcceleration);
    f("maxForwardSpeed", maxForwardSpeed);
    f("rotateSpeed", rotateSpeed);
    f("evasion", evasion);
    f("npcBehaviorType", npcBehaviorType);
    f("npcBehaviorOverride", npcBehaviorOverride);
    f("lootLoadout", lootLoadout);
    f("ammoLoadout", ammoLoadout);
    f("turretLoadout", turretLoadout);
    f("abilityLoadout", abilityLoadout);
    f("ammoSlots", ammoSlots);
    f("turretSlots", turretSlots);
    f("maxAmmoCapacity", maxAmmoCapacity);
    f("maxTurretCapacity", maxTurretCapacity);
    f("maxSquadronCapacity", maxSquadronCapacity);
}

const Ship* Ship::named(const std::string& prefabName) {
    // The player's catalogue is searched first, so a name that stands in both gives the player's
    // ship.
    const Ship* players = findBy(DefaultsService::defaultShips(), prefabName, &Ship::prefabName);
    return players ? players : findBy(DefaultsService::npcShips(), prefabName, &Ship::prefabName);
}

std::string Ship::DisplayStats::nameOrUnknown() const {
    // The typed name wins over the catalogue's. Only the typed one goes through plainText, since
    // the others are the game's own texts.
    if (!name.empty()) return ui::plainText(name);
    std::string own = names.current();
    return own.empty() ? DefaultsService::getDefaultString("title_unknown") : own;
}

std::string Ship::DisplayStats::getTypeLabel(ShipType type) {
    switch (type) {
    case ShipType::Carrier: return DefaultsService::getDefaultString("ship_type_carrier");
    case ShipType::Battlecruiser: return DefaultsService::getDefaultString("ship_type_battlecruiser");
    case ShipType::Destroyer: return DefaultsService::getDefaultString("ship_type_destroyer");
    case ShipType::Frigate: return DefaultsService::getDefaultString("ship_type_frigate");
    // There is no default label, so that a compiler can warn when a type is added without a text
    // here.
    case ShipType::Unknown: break;
    }
    return DefaultsService::getDefaultString("title_unknown");
}

std::string Ship::DisplayStats::getTypeIcon(ShipType type) {
    switch (type) {
    case ShipType::Carrier: return "Ships/ic_carrier";
    case ShipType::Battlecruiser: return "Ships/ic_battlecruiser";
    case ShipType::Destroyer: return "Ships/ic_destroyer";
    case ShipType::Frigate: return "Ships/ic_frigate";
    case ShipType::Unknown: break;
    }
    return "";
}

float Ship::getStatLevelMultiplier(ShipStat stat) const {
    // A statistic without an entry counts as level 0 and gives a factor of 1. The growth is linear
    // and does not compound: four levels of MaxHp give 1 + 0.075 * 4 = 1.3.
    int level = statUpgradeLevels.contains(stat) ? statUpgradeLevels.at(stat) : 0;
    return 1 + StatChange::SingleUpgrade::getChangePercent(stat) * float(level);
}

// The plain field behind each statistic, before upgrades. A new ShipStat needs a case here, or its
// value is 0 at every level. The whole-numbered capacities become floats so that they can share
// the multiplication in getStat.
static float baseOf(const Ship& ship, ShipStat stat) {
    using enum ShipStat;
    switch (stat) {
    case MaxHp: return ship.maxHitPoints;
    case MaxAp: return ship.maxAuxPower;
    case ApRegen: return ship.apRecoveryRate;
    case CollisionDmgResist: return ship.collisionDmgResist;
    case ArmorHpForward: return ship.armorMaxHpForward;
    case ArmorHpBack: return ship.armorMaxHpBack;
    case ArmorHpLeft: return ship.armorMaxHpLeft;
    case ArmorHpRight: return ship.armorMaxHpRight;
    case ArmorDmgResist: return ship.armorDamageResistance;
    case SubsystemsHp: return ship.subsystemsHpMultiplier;
    case SubsystemsRepair: return ship.subsystemsRepair;
    case SubsystemsBoost: return ship.subsystemsBoost;
    case ForwardAccel: return ship.forwardAcceleration;
    case MaxForwardSpeed: return ship.maxForwardSpeed;
    case RotateSpeed: return ship.rotateSpeed;
    case MaxAmmoCapacity: return float(ship.maxAmmoCapacity);
    case MaxTurretCapacity: return float(ship.maxTurretCapacity);
    }
    return 0;
}

float Ship::getStat(ShipStat stat, bool withStatLevel) const {
    return baseOf(*this, stat) * (withStatLevel ? getStatLevelMultiplier(stat) : 1);
}

// Upgrades may lift a resistance above all of the damage; a hit would heal then.
float Ship::getCollisionDmgResist(bool withStatLevel) const {
    // A resistance of 0.8 with four upgrades comes to 0.8 * 1.3 = 1.04 and is cut to 1. getStat
    // itself returns the uncut value, so whoever reckons damage needs this getter and not getStat.
    return std::min(getStat(ShipStat::CollisionDmgResist, withStatLevel), 1.f);
}
float Ship::getArmorDmgResist(bool withStatLevel) const {
    return std::min(getStat(ShipStat::ArmorDmgResist, withStatLevel), 1.f);
}

int Ship::getMaxAmmoCapacity(bool withStatLevel) const {
    // Rounded to the nearest, not cut off: a capacity of 10 with one upgrade is 10.75 and becomes
    // 11, where a plain cast would leave it at 10 and the upgrade would do nothing.
    return int(std::lrint(getStat(ShipStat::MaxAmmoCapacity, withStatLevel)));
}
int Ship::getMaxTurretCapacity(bool withStatLevel) const {
    return int(std::lrint(getStat(ShipStat::MaxTurretCapacity, withStatLevel)));
}

float Ship::getEffectiveMaxHp(bool withStatLevel) const {
    constexpr float leastPassing = 0.01f;  // of each hit, so that the answer stays a number
    // Each hit passes on only what the resistance leaves, so the hull lasts longer by the inverse
    // of that part: 1000 points at a resistance of 0.75 survive 4000 damage. At full resistance
    // the divisor would be zero; the least part makes it 1000 / 0.01 = 100000 instead.
    return getMaxHp(withStatLevel) / std::max(1 - getArmorDmgResist(withStatLevel), leastPassing);
}

// A quarter of the upgraded hit points, so upgrading the hull also makes the explosion stronger.
float Ship::explosionDamage() const { return getMaxHp() * 0.25f; }

// Holds just the subsystems that the base map lists. With a multiplier of 1 and two upgrades the
// factor is 1.15, so a base of 40 becomes 46; the base map stays as it is.
OrderedMap<SubsystemType, int> Ship::subsystemsMaxHp() const {
    OrderedMap<SubsystemType, int> result;
    for (auto& [type, hp] : subsystemsBaseMaxHp)
        result[type] = int(std::lrint(getSubsystemsHpMultiplier() * float(hp)));
    return result;
}

const NPCBehavior& Ship::npcBehavior() const {
    // An override that equals a default NPCBehavior counts as none, so an empty entry does not
    // hide the profile of the type. The result may refer into this ship, so it must not be kept
    // longer than the ship.
    bool saysSomething = npcBehaviorOverride && !equal(*npcBehaviorOverride, NPCBehavior());
    return saysSomething ? *npcBehaviorOverride : NPCBehaviorProfile::getBehavior(npcBehaviorType);
}

bool Ship::hasAmmo(const std::string& missile) const {
    // A kind can stay in the loadout with no rounds left, so the entry alone does not count as
    // ammunition.
    return ammoLoadout.contains(missile) && ammoLoadout.at(missile).ammoCount > 0;
}

/// Beyond what all upgrades together come to, and what a hold can carry.
static int withinReach(int levelOrCount) { return std::clamp(levelOrCount, 0, 999); }

void Ship::limitCounts() {
    // The list holds pointers, since a list of the values would bound only copies.
    for (int* count : {&display.level, &display.maxLevel, &escapePodCount}) *count = withinReach(*count);
    // A negative level would turn the factor round: -20 levels of MaxHp give 1 - 1.5 = -0.5, and
    // with it negative hit points.
    for (auto& [stat, level] : statUpgradeLevels) level = withinReach(level);
    // The item is built anew from its two members in the order of their declaration. A member
    // added to AmmoInventoryItem would fall back to its default here unless it is listed, too.
    for (auto& [name, item] : ammoLoadout) item = {withinReach(item.ammoCount), withinReach(item.index)};
    for (auto& [name, item] : lootLoadout.items) item.count = withinReach(item.count);
}
