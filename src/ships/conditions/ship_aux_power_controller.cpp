/*
 * Keeps a ship's power between 0 and a maximum that follows its buffs. Spending, gains and the
 * regeneration of each second all pass through setCurrentAp, which limits the value and tells
 * listeners.
 */
#include "ships/conditions/ship_aux_power_controller.h"

#include <algorithm>

#include "engine/time/clock.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipAuxPowerController> registered;

float ShipAuxPowerController::maxAp() const { return ship().ship.getMaxAp() * ship().buff(BuffType::ApMax); }

// When ApMax falls, the surplus stays until the next call here.
void ShipAuxPowerController::setCurrentAp(float value) {
    current = std::clamp(value, 0.f, maxAp());
    onCurrentApUpdated.raise(current);
}

void ShipAuxPowerController::spendAp(float amount) {
    setCurrentAp(current - amount);
    onSpendAp.raise(amount);
}

// With ApRegen at 0.6, an amount of 10 brings 6.
void ShipAuxPowerController::addAp(float amount) { setCurrentAp(current + amount * ship().buff(BuffType::ApRegen)); }

void ShipAuxPowerController::onFrame(float) {
    // An enemy's power is gone with its reactor; the player keeps what he has.
    if (ship().powerOff.held() && ship().isEnemyNPC() && current > 0) setCurrentAp(0);
    if (ship().powerOff.held() || ship().isDeadOrDestroyed() || !nextUpdate.every(1, clock())) return;
    addAp(ship().ship.getApRegen());
}
