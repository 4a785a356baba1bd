/*
 * Binds loot and pickups to their keys, answers what a unit may drop, and rolls rarity and spin.
 */
#include "foundation/records/loot.h"

#include "engine/math/random.h"

void Loot::Item::fields(Fields& f) {
    f("chance", chance);
    f("count", count);
    f("minRarity", minRarity);
}
void Loot::fields(Fields& f) {
    f("items", items);
    f("dropOnDeath", dropOnDeath);
    f("dropAsBundle", dropAsBundle);
}

std::vector<std::string> Loot::prefabNames() const {
    std::vector<std::string> names;
    for (auto& [name, item] : items) names.push_back(name);
    return names;
}

float Loot::getDropChance(const std::string& pickup) const {
    // A missing item gives -1, which tells it apart from one that is listed with a chance of 0.
    return items.contains(pickup) ? items.at(pickup).chance : -1;
}
int Loot::getDropCount(const std::string& pickup) const { return items.contains(pickup) ? items.at(pickup).count : 0; }

ItemRarity Loot::Turret::rollRarity(ItemRarity minRarity) {
    static constexpr std::pair<ItemRarity, float> chances[] = {
        {ItemRarity::Elite, 0.02f}, {ItemRarity::Rare, 0.075f}, {ItemRarity::Uncommon, 0.25f}};
    // One draw is held against a running sum, rarest first: below 0.02 is elite, below 0.095 rare,
    // below 0.345 uncommon. Anything higher gives the minimum, so with a minimum of rare a draw of
    // 0.2 is rare. This needs the enum to run from common to elite.
    float draw = Random::real(0, 1), sum = 0;
    for (auto& [rarity, chance] : chances)
        if (rarity >= minRarity && draw < (sum += chance)) return rarity;
    return minRarity;
}

float Pickup::getRandomSpinValue() const { return Random::real(minSpin, maxSpin); }

void Pickup::fields(Fields& f) {
    f("spawnFrequency", spawnFrequency);
    f("maxHitPoints", maxHitPoints);
    f("initialSpeed", initialSpeed);
    f("maxSpeed", maxSpeed);
    f("minSpin", minSpin);
    f("maxSpin", maxSpin);
}
