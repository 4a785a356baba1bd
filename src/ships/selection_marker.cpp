#include "ships/selection_marker.h"

#include <cmath>

#include "combat/battle_stage.h"
#include "engine/drawing/ring_renderer.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SelectionMarker> registered;

static constexpr double breathSeconds = 2.4;
static constexpr float opacity = 0.4f, breathDepth = 0.12f;

void SelectionMarker::onLateFrame(float) {
    auto& unit = *object().getInParents<ShipController>();
    float breath = float(std::sin(clock().realSeconds / breathSeconds * glm::two_pi<double>()));
    transform().setRotation(fromAngles({0, toAngles(unit.transform().rotation()).y, 0}));
    for (RingRenderer* ring : object().allInChildren<RingRenderer>()) {
        ring->setEnabled(unit.isSelected() && BattleStage::isFought());
        ring->radius = unit.radius();
        ring->colour.a = opacity + breathDepth * breath;
    }
}
