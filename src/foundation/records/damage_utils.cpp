/*
 * Rolls the damage of a blow and its spread over the subsystems, with every draw taken from
 * Random.
 */
#include "foundation/records/damage_utils.h"

#include <algorithm>

#include "engine/math/random.h"

bool DamageUtils::getRandomBool(float weight) { return Random::chance(weight); }

DamageResult DamageUtils::calculateDamageWithCrit(float minDamage, float maxDamage, float critChance,
                                                  float critMultiplier) {
    bool isCrit = Random::chance(critChance);
    // The multiplier acts on the drawn value: with 10 to 20 and a multiplier of 1.5, a draw of 12
    // becomes 18 on a critical hit.
    float value = Random::real(minDamage, maxDamage);
    return {isCrit ? value * critMultiplier : value, isCrit};
}

OrderedMap<SubsystemType, float> DamageUtils::calculateSubsystemDamage(float minDamage, float maxDamage,
                                                                       const std::vector<SubsystemType>& priorities,
                                                                       float chance) {
    OrderedMap<SubsystemType, float> damage;
    for (SubsystemType type : allSubsystems) {
        bool isHit = Random::chance(chance) || std::ranges::count(priorities, type);
        // A subsystem that is spared still gets an entry, with 0, so the result holds all of them.
        damage[type] = isHit ? Random::real(minDamage, maxDamage) : 0;
    }
    return damage;
}
