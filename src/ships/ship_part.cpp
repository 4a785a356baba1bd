/*
 * Finds the unit that carries a part and remembers it, or throws when there is none.
 */
#include "ships/ship_part.h"

#include "ships/ship_controller.h"

ShipController& ShipPart::ship() const {
    if (!carrier) carrier = object().getInParents<ShipController>(Which::All);
    if (!carrier) throw std::runtime_error(title() + " is built into no unit");
    return *carrier;
}
