/*
 * Takes over only the unit's heading each late frame, so that its pitch and roll do not tilt the
 * rings, and fits them to its radius; a ShipController must stand above.
 */
#include "ships/selection_marker.h"

#include "combat/battle_stage.h"
#include "engine/drawing/ring_renderer.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SelectionMarker> registered;

void SelectionMarker::onLateFrame(float) {
    auto& unit = *object().getInParents<ShipController>();
    transform().setRotation(fromAngles({0, toAngles(unit.transform().rotation()).y, 0}));
    for (RingRenderer* ring : object().allInChildren<RingRenderer>()) {
        ring->setEnabled(unit.isSelected() && BattleStage::isFought());
        ring->radius = unit.radius();
    }
}
