#include "ships/side_colours.h"

#include "ships/ship_controller.h"

Vector3 SideColours::light(const ShipController& unit) {
    return unit.isEnemyNPC() ? Vector3{1.6f, 0.42f, 0.22f} : Vector3{0.42f, 0.85f, 1.5f};
}
