/*
 * Works out in each frame how hard every group of nozzles burns and how loud the hum is, from the
 * movement controller, the `afterburner` flag and what is left of the braking. `onFrame` lets a
 * hold on a group override its own wish and hands the result to `burn`, which touches the effects
 * only when the power changes by a step. The two play methods and the `brake` routine change
 * `afterburner` and `brakesLeft` and leave the flames to the next frame.
 */
#include "ships/flight/ship_thruster_controller.h"

#include <map>

#include "engine/data/enum_values.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"

static const RegisterComponent<ShipThrusterController> registered;

using enum ThrustDirection;

/// How the nozzles of a waiting ship still glow.
static constexpr float idleGlow = 0.25f;
/// Flames change in so many steps; nobody sees less.
static constexpr float powerSteps = 16;
/// How loud engines hum while the ship rests, waits and flies; those of others are a quarter as loud.
static constexpr float restingVolume = 0.01f, idleVolume = 0.0275f, activeVolume = 0.35f, othersVolume = 0.25f;

/// The point of the hull that lies nearest to a place in its box, from -1 to 1 each way.
static Pose jetAt(const Model& model, Vector3 inBox, Vector3 direction) {
    // 1 and -1 lie on the faces of the box and 0 in its middle: {1, 0, 0.65} is on the right face,
    // 65 % of the way from the middle to the front. A hull need not fill its box, so the nearest
    // vertex is taken instead.
    Vector3 wanted = model.bounds.centre() + inBox * model.bounds.size() / 2.f, nearest;
    for (const Model::Node& node : model.nodes)
        for (size_t i = node.first; i < node.first + node.count; ++i) {
            Vector3 point = node.inModel.position +
                            node.inModel.rotation * (node.inModel.scale * model.vertices[model.indices[i]].position);
            if (distance(point, wanted) < distance(nearest, wanted)) nearest = point;
        }
    return {.position = nearest, .rotation = looking(direction)};
}

/// Models name only their main engines. The jets are found on their hulls, once.
static const std::vector<Pose>& nozzles(const Model& model, ThrustDirection direction) {
    // Shared by all ships and keyed by the model's name. A map leaves its entries where they are,
    // so a returned reference stays valid when others are added.
    static std::map<std::pair<std::string, ThrustDirection>, std::vector<Pose>> known;
    auto [entry, isNew] = known.try_emplace({model.name, direction});
    std::vector<Pose>& found = entry->second;
    if (!isNew) return found;
    if (direction == Back || direction == BackFast)
        for (int node : model.numbered("engine_")) found.push_back(model.nodes[size_t(node)].inModel);
    else if (direction == Left || direction == Right)
        for (float end : {-0.65f, 0.65f}) {
            // The direction names the side on which the jets sit, and they blow outwards from it.
            float side = direction == Left ? -1.f : 1.f;
            found.push_back(jetAt(model, {side, 0, end}, rightward * side));
        }
    else
        for (float side : {-1.f, 1.f}) {
            // Two jets at opposite corners turn the ship. For Clockwise, side -1 gives end 1 and
            // side 1 gives end -1: the left jet at the bow pushes the bow to the right, the right
            // one at the stern pushes the stern to the left.
            float end = direction == Clockwise ? -side : side;
            found.push_back(direction == Front ? jetAt(model, {side * 0.6f, 0, 0.8f}, {side * 0.35f, 0, 1})
                                               : jetAt(model, {side, 0, end * 0.65f}, rightward * side));
        }
    return found;
}

float ShipThrusterController::share() const { return ship().isPlayerOwned() ? 1 : othersVolume; }

void ShipThrusterController::playAccelerationEffects() {
    // Only an enabled component gets frames, and without them no flame would show.
    setEnabled(true);
    braking.stop();
    brakesLeft = 0;
    // The sound starts only when the afterburner was out; a second call merely breaks off the
    // braking.
    if (!std::exchange(afterburner, true) && !accelerationSound.empty())
        engine().sound.play("Sound/" + accelerationSound, {.volume = activeVolume * share(), .on = object()});
}

void ShipThrusterController::playDecelerationEffects(float duration) {
    braking.stop();
    // While it is disabled nothing could count the braking down, so the afterburner ends at once.
    if (running()) braking = brake(duration);
    else afterburner = false;
}

Routine ShipThrusterController::brake(float duration) {
    brakesLeft = 1;
    engine().sound.play("Sound/ship_brake", {.volume = activeVolume * share(), .on = object()});
    // The flag falls only after the countdown. It must fall then, because `onFrame` takes an
    // afterburner without a running brake for one at full power.
    co_await over(*this, duration, [this](float part) { brakesLeft = 1 - part; });
    afterburner = false;
}

void ShipThrusterController::onFrame(float) {
    auto* pilot = ship().movementController();
    bool canFly = pilot && pilot->canFly(), flies = canFly && pilot->isMoving();
    // Coasting at 10 of at most 40 units a second gives 0.25: the stern burns at a quarter and the
    // front jets at the root of it, 0.5. A top speed of 0 would divide by zero.
    float coasting =
        canFly && pilot->isSlowing() && pilot->maxSpeed() > 0 ? pilot->currentSpeed() / pilot->maxSpeed() : 0;
    // The afterburner is out when half of the braking is done.
    float hurry = !afterburner ? 0 : braking.running() ? std::max(0.f, 2 * brakesLeft - 1) : 1;
    RotationType turn = canFly ? pilot->currentRotationType() : RotationType::None;
    auto follow = [this](ThrustDirection direction, float wanted) {
        burn(direction, driven(direction).newest(wanted));
    };
    follow(BackFast, hurry);
    // Both groups use the same nozzles, so the ordinary flames wait until the afterburner has died
    // down.
    follow(Back, hurry > 0 ? 0 : flies ? 1 : coasting);
    follow(Front, std::max(brakesLeft, std::sqrt(coasting)));
    follow(Clockwise, turn == RotationType::Clockwise);
    follow(CounterClockwise, turn == RotationType::CounterClockwise);
    // The pilot never asks for these two; they burn only while somebody holds them.
    follow(Left, 0);
    follow(Right, 0);
    // Read after the groups were set, so that a hold on Back counts here too.
    require<ModelRenderer>().engines = std::max({hurry, power(Back), canFly ? idleGlow : 0});
    float loudness = flies || afterburner ? activeVolume : canFly ? idleVolume : 0;
    // The floor matters for others' ships: waiting, they would hum at 0.0275 * 0.25, about 0.007,
    // and are raised to 0.01.
    setLoudness(std::max(restingVolume, loudness * share()));
}

void ShipThrusterController::burn(ThrustDirection direction, float wanted) {
    Group& group = groups[direction];
    // 0.53 becomes 8 of 16 steps, so 0.5; anything below 1/32 becomes 0 and puts the flames out.
    wanted = std::round(std::min(wanted, 1.f) * powerSteps) / powerSteps;
    if (std::exchange(group.power, wanted) == wanted) return;
    if (wanted == 0) {
        // The list is emptied along with the flames, so that the next burn plays new ones instead
        // of changing stopped ones.
        for (int flame : std::exchange(group.flames, {})) engine().effects.stop(flame);
        return;
    }
    std::string effect = (direction == Back       ? "engine_"
                          : direction == BackFast ? "afterburner_"
                                                  : "brake_") +
                         std::to_string(size);
    const std::vector<Pose>& places = nozzles(require<ModelRenderer>().shape(), direction);
    for (size_t i = 0; i < places.size(); ++i) {
        fx::Setting setting{.position = places[i].position,
                            .rotation = places[i].rotation,
                            .on = object(),
                            .power = wanted,
                            .tint = SideColours::light(ship())};
        if (i < group.flames.size()) engine().effects.change(group.flames[i], setting);
        else group.flames.push_back(engine().effects.play(effect, setting));
    }
}

void ShipThrusterController::setLoudness(float loudness) {
    // `volume` is what was last asked for, so an unchanged loudness costs nothing.
    if (sound.empty() || std::exchange(volume, loudness) == loudness) return;
    if (engine().sound.playing(hum)) engine().sound.setVolume(hum, volume, 0.5f);
    else hum = engine().sound.play("Sound/" + sound, {.volume = volume, .loop = true, .on = object(), .owner = *this});
}

void ShipThrusterController::onDisable() {
    for (ThrustDirection direction : valuesOf<ThrustDirection>()) burn(direction, 0);
    // Has to be asked before the braking is reset below. An afterburner that was being braked is
    // over; one at full power keeps its flag and lights up again once the component is enabled.
    if (braking.running() || brakesLeft > 0) afterburner = false;
    braking.stop();
    // With `volume` at 0 the next frame finds a different loudness, at least 0.01, and starts the
    // hum anew.
    brakesLeft = volume = 0;
    engine().sound.stop(std::exchange(hum, 0), 0.5f);
    if (auto* model = get<ModelRenderer>()) model->engines = 0;
}
