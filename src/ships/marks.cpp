#include "ships/marks.h"

#include "engine/effects/effect_player.h"
#include "ships/ship_controller.h"

int Marks::countOn(const ShipController& unit) const {
    return int(StatusEffectMarkController::getExistingMarks(unit.object(), kind).size());
}

StatusEffectMarkController* Marks::placeOn(ShipController& unit, SceneObject& placer) const {
    if (unit.isDeadOrDestroyed()) return nullptr;
    for (auto* mark : StatusEffectMarkController::getExistingMarks(unit.object(), kind))
        if (renewsAll || mark->placer.get() == &placer) mark->renew(duration);
    if (countOn(unit) >= most) return nullptr;
    auto& mark = StatusEffectMarkController::spawn(markTemplate, unit.object(), placer);
    mark.renew(duration);
    if (auto* look = mark.get<EffectPlayer>()) look->extent = unit.extent();
    return &mark;
}
