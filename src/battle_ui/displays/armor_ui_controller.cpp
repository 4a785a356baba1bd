/*
 * Works out in each frame what is left of the flagship's armour, and hides the ring when no
 * flagship is shown or it has no armour.
 */
#include "battle_ui/displays/armor_ui_controller.h"

#include "battle_ui/unit_looks.h"
#include "ships/hull/armor_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<ArmorUIController> registered;

void ArmorModel::fields(Fields& f) {
    f("isShown", isShown);
    f("isBroken", isBroken);
    f("bow", bow);
    f("stern", stern);
    f("port", port);
    f("starboard", starboard);
    f("left", left);
}

void ArmorUIController::onFrame(float) {
    const ArmorController* armor =
        UnitLooks::isFlagshipShown() ? ShipInstanceManager::flagship()->armorController() : nullptr;
    model.isShown = armor != nullptr;
    if (!armor) return;
    // The order must be that of ArmorSide, because the side of a sector picks its target here.
    const PerValue<ArmorSide, float*> sides{&model.bow, &model.stern, &model.port, &model.starboard};
    float current = 0, most = 0;
    for (const ArmorSector& sector : armor->sectors) {
        *sides[sector.side] = UnitLooks::partOf(sector.currentHitPoints, sector.maxHitPoints);
        current += sector.currentHitPoints;
        most += sector.maxHitPoints;
    }
    // Taken from the sums, so large sectors weigh more: 50 of 100 and 300 of 300 give 0.875, not
    // 0.75.
    model.left = UnitLooks::partOf(current, most);
    model.isBroken = current <= 0;
}
