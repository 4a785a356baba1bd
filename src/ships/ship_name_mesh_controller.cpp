/*
 * Writes the unit's name into the lettering when this is created, and again each time the unit
 * raises onSetup, since the record may then be another one.
 */
#include "ships/ship_name_mesh_controller.h"

#include "engine/drawing/lettering.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipNameMeshController> registered;

void ShipNameMeshController::onCreate() {
    auto& unit = *object().getInParents<ShipController>(Which::All);
    auto bind = [this, &unit] {
        const Ship::DisplayStats& display = unit.ship.display;
        // Paint is no markup.
        require<Lettering>().text = display.name.empty() ? display.nameOrUnknown() : display.name;
    };
    unit.onSetup.subscribe(*this, bind);
    bind();
}
