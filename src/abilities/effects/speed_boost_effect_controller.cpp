#include "abilities/effects/speed_boost_effect_controller.h"

#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SpeedBoostEffectController> registered;

void SpeedBoostEffectController::fields(Fields& f) {
    ConditionEffectController::fields(f);
    f("bonusSpeedMultiplier", bonusSpeedMultiplier);
    f("playAccelerationFx", playAccelerationFx);
}

std::unique_ptr<UnitCondition> SpeedBoostEffectController::conditionFor(ShipController& unit) const {
    return std::make_unique<UnitCondition>(unit,
                                           UnitCondition::Changes{{BuffType::ForwardSpeed, bonusSpeedMultiplier}});
}

void SpeedBoostEffectController::applyEffect(ShipController& unit) {
    ConditionEffectController::applyEffect(unit);
    if (auto* engines = unit.thrusterController(); engines && playAccelerationFx) engines->playAccelerationEffects();
}

void SpeedBoostEffectController::removeEffect(Number unit) {
    constexpr float brakingSeconds = 2;
    ConditionEffectController::removeEffect(unit);
    auto* leaving = static_cast<ShipController*>(Owner::find(unit));
    auto* engines = leaving && !leaving->isDeadOrDestroyed() ? leaving->thrusterController() : nullptr;
    if (engines && playAccelerationFx) engines->playDecelerationEffects(brakingSeconds);
}
