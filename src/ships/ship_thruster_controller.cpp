#include "ships/ship_thruster_controller.h"

#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "ships/ship_controller.h"
#include "ships/ship_movement_controller.h"
#include "ships/side_colours.h"

static const RegisterComponent<ShipThrusterController> registered;

/// What the engines of a waiting ship still burn.
static constexpr float idlePower = 0.12f;

void ShipThrusterController::playAccelerationEffects() {
    braking.stop();
    afterburner = true;
}

void ShipThrusterController::playDecelerationEffects(float duration) {
    braking = after(*this, duration, [this] { afterburner = false; });
}

void ShipThrusterController::onFrame(float) {
    auto& unit = *object().getInParents<ShipController>();
    auto* pilot = unit.movementController();
    float most = pilot ? pilot->maxSpeed() : 0, power = most > 0 ? std::max(idlePower, pilot->currentSpeed() / most) : idlePower;
    if (pilot && pilot->isMoving()) power = std::max(power, 0.6f);  // it pushes hardest before it is fast
    burn(braking.running() ? "brake_" : afterburner ? "afterburner_" : "engine_", power);
    if (auto* model = unit.get<ModelRenderer>()) model->engines = power;
}

void ShipThrusterController::burn(const std::string& kind, float power) {
    auto& unit = *object().getInParents<ShipController>();
    auto* model = unit.get<ModelRenderer>();
    if (!model) return;
    if (kind != burning) putOut();
    burning = kind;
    if (flames.empty())
        for (int node : model->shape().numbered("engine_")) flames.push_back({node, 0});
    for (Flame& flame : flames) {
        const Pose& nozzle = model->shape().nodes[size_t(flame.node)].inModel;
        fx::Setting setting{.position = nozzle.position,
                            .rotation = nozzle.rotation,
                            .on = unit.object(),
                            .power = power,
                            .tint = SideColours::light(unit)};
        if (flame.effect) engine().effects.change(flame.effect, setting);
        else flame.effect = engine().effects.play(kind + std::to_string(size), setting);
    }
}

void ShipThrusterController::putOut() {
    for (Flame& flame : flames) engine().effects.stop(flame.effect);
    flames.clear();
}

void ShipThrusterController::onDisable() {
    putOut();
    if (auto* model = object().getInParents<ModelRenderer>(Which::All)) model->engines = 0;
}
