/*
 * Shows and sounds a ship's engines from the way it moves. In each frame the speed becomes a power
 * that never falls below idle; it drives the flames and the engine value of the hull model. The
 * loudness of the hum depends instead on whether the ship is moving and whose it is. The
 * acceleration and deceleration calls set the afterburner flag and the braking timer, and the next
 * frame chooses the kind of flame from these.
 */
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
/// How loud engines hum while the ship waits and while it flies; those of others are a quarter as loud.
static constexpr float idleVolume = 0.0275f, activeVolume = 0.35f, othersVolume = 0.25f;

void ShipThrusterController::playAccelerationEffects() {
    // Stopping the timer keeps an earlier braking from switching off the new afterburner. The
    // sound starts only if the afterburner was off before, so repeated calls do not stack it.
    braking.stop();
    if (!std::exchange(afterburner, true) && !accelerationSound.empty())
        engine().sound.play("Sound/" + accelerationSound, {.volume = activeVolume, .on = object()});
}

void ShipThrusterController::playDecelerationEffects(float duration) {
    // The afterburner flag stays true until the time is up; onFrame shows brake flames meanwhile
    // because it asks for braking first.
    braking = after(*this, duration, [this] { afterburner = false; });
}

void ShipThrusterController::onFrame(float) {
    auto& unit = *object().getInParents<ShipController>();
    auto* pilot = unit.movementController();
    // At speed 30 of 60 the power is 0.5, which isMoving lifts to 0.6. At 3 of 60 without isMoving
    // it is 0.05, which idlePower lifts to 0.12. A top speed of 0 is never divided by.
    float most = pilot ? pilot->maxSpeed() : 0, power = most > 0 ? std::max(idlePower, pilot->currentSpeed() / most) : idlePower;
    if (pilot && pilot->isMoving()) power = std::max(power, 0.6f);  // it pushes hardest before it is fast
    burn(braking.running() ? "brake_" : afterburner ? "afterburner_" : "engine_", power);
    if (auto* model = unit.get<ModelRenderer>()) model->engines = power;

    float volume = (pilot && pilot->isMoving() ? activeVolume : idleVolume) * (unit.isPlayerOwned() ? 1 : othersVolume);
    if (!engine().sound.playing(hum) && !sound.empty())
        hum = engine().sound.play("Sound/" + sound, {.volume = volume, .loop = true, .on = object(), .owner = *this});
    engine().sound.setVolume(hum, volume, 0.5f);
}

void ShipThrusterController::burn(const std::string& kind, float power) {
    auto& unit = *object().getInParents<ShipController>();
    auto* model = unit.get<ModelRenderer>();
    if (!model) return;
    // An effect gets its kind only when it is started; later frames just change its setting. So a
    // new kind has to put out the old flames, which also empties the list and has it built again
    // below.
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
    engine().sound.stop(hum, 0.5f);
    if (auto* model = object().getInParents<ModelRenderer>(Which::All)) model->engines = 0;
}
