/*
 * Copies the flagship's power into the model in each frame, and hides the display when no flagship
 * is shown or it has no power controller.
 */
#include "battle_ui/displays/aux_power_ui_controller.h"

#include "battle_ui/unit_looks.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<AuxPowerUIController> registered;

void AuxPowerUIController::onFrame(float) {
    const ShipAuxPowerController* power =
        UnitLooks::isFlagshipShown() ? ShipInstanceManager::flagship()->apController() : nullptr;
    model.isShown = power != nullptr;
    if (!power) return;
    float most = power->maxAp();
    model.isOff = UnitLooks::isOutOfOrder(*ShipInstanceManager::flagship(), SubsystemType::Reactor);
    // Cut off, not rounded, so 9.9 shows as 9 and a point appears only when it is full.
    model.current = int(power->currentAp());
    model.most = int(std::nearbyint(most));
    // With the reactor out of order the ratio is 0, though current keeps the real value.
    model.ratio = model.isOff ? 0 : UnitLooks::partOf(power->currentAp(), most);
}
