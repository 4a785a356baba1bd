/*
 * Sorts turrets by name or by a number, and estimates their damage per second. Pointers are
 * inserted one by one into an ordered list, and the records are copied only once that order
 * stands.
 */
#include "hangar/items/turret_sort.h"

#include <algorithm>
#include <cmath>

#include "foundation/helpers/string_extensions.h"
#include "foundation/records/turret.h"

float TurretSort::calculateDps(const Turret& turret) {
    const float hit = (turret.shipMinDamage + turret.shipMaxDamage) / 2;
    // The average over many shots: a hit of 10 with a critical chance of 0.2 and a multiplier of 3
    // counts as 10 * (1 + 0.2 * 2) = 14. Armour damage is added later and gets no critical bonus.
    const float hull = hit * (1 + turret.critChance * (turret.critMultiplier - 1));
    return (turret.armorDamage + hull) / turret.reloadTime;
}

/// What is no number stands behind all that is one, or it could stand anywhere.
static float numberOf(SortType type, const Turret& turret) {
    switch (type) {
    case SortType::Item: return 0;
    case SortType::Rarity: return float(turret.display.rarity);
    case SortType::Level: return float(turret.display.level);
    case SortType::Energy: return float(turret.display.powerCost);
    case SortType::Range: return turret.range;
    case SortType::DPS: break;
    }
    float dps = TurretSort::calculateDps(turret);
    // 0 damage over 0 seconds is not a number. It compares false with everything, which would
    // break the order that `upper_bound` relies on.
    return std::isnan(dps) ? std::numeric_limits<float>::infinity() : dps;
}

std::vector<Turret> TurretSort::sort(SortType type, const std::vector<Turret>& turrets, bool isDescending) {
    auto isBefore = [&](const Turret* a, const Turret* b) {
        // Swapping the two turns the order round but leaves equals equal. Reversing the finished
        // list would turn them round as well.
        if (isDescending) std::swap(a, b);
        if (type != SortType::Item) return numberOf(type, *a) < numberOf(type, *b);
        return StringExtensions::isBefore(a->display.names.current(), b->display.names.current());
    };
    std::vector<const Turret*> order;
    // `upper_bound` inserts behind equals, so they stay in the order they came in.
    for (const Turret& turret : turrets) order.insert(std::ranges::upper_bound(order, &turret, isBefore), &turret);
    std::vector<Turret> sorted;
    for (const Turret* turret : order) sorted.push_back(*turret);
    return sorted;
}
