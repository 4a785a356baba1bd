/*
 * Keeps stat buffs for each unit and sets them to value times count, so repeated calls don't add
 * up.
 */
#include "abilities/perks/counted_buffs.h"

#include "ships/ship_controller.h"

void CountedBuffs::set(ShipController& unit, const OrderedMap<BuffType, float>& values, float count) {
    // Units that are gone would otherwise keep their entries.
    std::erase_if(buffs, [](auto& entry) { return !Owner::find(entry.first); });
    if (count == 0) {
        buffs.erase(unit.number());
        return;
    }
    auto& known = buffs[unit.number()];
    for (auto [type, value] : values) {
        if (!known.contains(type)) known[type] = StatBuff(unit.buffController(), type);
        known[type].set(value * count);
    }
}
