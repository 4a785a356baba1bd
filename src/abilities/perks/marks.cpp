/*
 * Hangs timed marks on ships up to a limit, counts them, and scales stat buffs by such a count.
 * The marks themselves are the only record, so countOn looks them up anew each time.
 */
#include "abilities/perks/marks.h"

#include "engine/effects/effect_player.h"
#include "ships/ship_controller.h"

int Marks::countOn(const ShipController& unit) const {
    return int(StatusEffectMarkController::getExistingMarks(unit.object(), kind).size());
}

StatusEffectMarkController* Marks::placeOn(ShipController& unit, SceneObject& placer) const {
    if (unit.isDeadOrDestroyed()) return nullptr;
    for (auto* mark : StatusEffectMarkController::getExistingMarks(unit.object(), kind))
        if (renewsAll || mark->placer.get() == &placer) mark->renew(duration);
    // Renewal comes first, so a full ship still gets more time although null is returned. With
    // most at 3 and three marks there, whoever placed them, no fourth is added.
    if (countOn(unit) >= most) return nullptr;
    auto& mark = StatusEffectMarkController::spawn(markTemplate, unit.object(), placer);
    mark.renew(duration);
    if (auto* look = mark.get<EffectPlayer>()) look->extent = unit.extent();
    return &mark;
}

void CountedBuffs::set(ShipController& unit, const OrderedMap<BuffType, float>& values, float count) {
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
