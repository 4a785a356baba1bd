/*
 * Keeps one forward speed buff per unit number while the unit is in the place, and plays the
 * thrusters' effects at both ends if asked to.
 */
#include "abilities/effects/speed_boost_effect_controller.h"

#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SpeedBoostEffectController> registered;

void SpeedBoostEffectController::fields(Fields& f) {
    BaseStatusEffectController::fields(f);
    f("bonusSpeedMultiplier", bonusSpeedMultiplier);
    f("playAccelerationFx", playAccelerationFx);
}

void SpeedBoostEffectController::applyEffect(ShipController& unit) {
    // Creates the buff only the first time; later calls just set its value, so repeats don't add
    // up.
    boosts.try_emplace(unit.number(), unit.buffController(), BuffType::ForwardSpeed)
        .first->second.set(bonusSpeedMultiplier);
    if (auto* engines = unit.thrusterController(); engines && playAccelerationFx) engines->playAccelerationEffects();
}

void SpeedBoostEffectController::removeEffect(Number unit) {
    constexpr float brakingSeconds = 2;
    // Erased first, as the unit may be gone and the lookup below find nothing.
    boosts.erase(unit);
    auto* leaving = static_cast<ShipController*>(Owner::find(unit));
    auto* engines = leaving && !leaving->isDeadOrDestroyed() ? leaving->thrusterController() : nullptr;
    if (engines && playAccelerationFx) engines->playDecelerationEffects(brakingSeconds);
}
