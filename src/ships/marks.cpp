/*
 * Hangs marks on ships under two limits, one for each placer and one for the whole ship, after
 * prolonging the marks already there.
 */
#include "ships/marks.h"

#include "engine/effects/effect_player.h"
#include "ships/ship_controller.h"

int Marks::countOn(const ShipController& unit) const {
    return int(StatusEffectMarkController::getExistingMarks(unit.object(), kind).size());
}

StatusEffectMarkController* Marks::placeOn(ShipController& unit, SceneObject& placer) const {
    if (unit.isDeadOrDestroyed()) return nullptr;
    bool hasOne = false;
    for (auto* mark : StatusEffectMarkController::getExistingMarks(unit.object(), kind)) {
        const bool isOwn = mark->placer.get() == &placer;
        hasOne |= isOwn;
        if (renewsAll || isOwn) mark->renew(duration);
    }
    // The marks were renewed above even when no new one fits: with most = 2 and two there, the
    // call still ends in null.
    if ((isOnePerPlacer && hasOne) || countOn(unit) >= most) return nullptr;
    auto& mark = StatusEffectMarkController::spawn(markTemplate, unit.object(), placer);
    mark.renew(duration);
    if (auto* look = mark.get<EffectPlayer>()) look->extent = unit.extent();
    return &mark;
}
