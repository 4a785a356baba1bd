/*
 * Input is turned into a point to look at, a yaw, a pitch and a distance, and each frame places
 * the object anew from these four. A followed ship draws the point after her, while a move by key
 * or drag lets go of her. The seconds since the last touch, which steer() sets back to zero,
 * decide when the view drifts and when another ship is picked.
 */
#include "devtools/spectator_camera.h"

#include "engine/engine.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SpectatorCamera> registered;

static constexpr float nearest = 18, farthest = 320, lowest = -60, highest = 85;
static constexpr float degreesPerPixel = 0.25f, stepOfTheWheel = 1.15f, secondsToCatchUp = 0.6f;
/// Seconds after which the camera begins to wander when it is left alone, and how fast it does.
static constexpr float patience = 6, wanderDegrees = 2.5f;

void SpectatorCamera::fields(Fields& f) {
    f("yaw", yaw);
    f("pitch", pitch);
    f("distance", distance);
    f("wanders", wanders);
}

void SpectatorCamera::onFrame(float) {
    constexpr float seconds = Clock::frameSeconds;  // it also moves while the battle stands still
    steer();
    untouched += seconds;
    if (wanders && untouched > patience) yaw += wanderDegrees * seconds;
    // Comes after steer(), which clears followed on a move; otherwise the ship would pull the
    // point back in the same frame. Without a ship the point stays where it was.
    if (followed) middle = follow(middle, followed->transform.position(), speed, secondsToCatchUp, seconds);
    Quaternion look = fromAngles({pitch, yaw, 0});
    transform().jumpTo(middle - look * forward * distance, look);
}

void SpectatorCamera::steer() {
    const Input& input = engine().input;
    Vector2 drag = input.pointerMoved();
    Vector3 way;
    auto key = [&](const char* name, Vector3 direction) { way += input.held(name) ? direction : Vector3{}; };
    key("w", forward);
    key("s", -forward);
    key("a", -rightward);
    key("d", rightward);
    way *= distance * Clock::frameSeconds;
    if (wanders && input.held("left button") && !input.pointerOverInterface())
        way += Vector3{-drag.x, 0, drag.y} * (distance / engine().cameras.size.y);
    if (way != Vector3{}) {
        followed = nullptr;
        // Turned by yaw alone, so that looking steeply down does not push the point into the
        // ground.
        middle += fromAngles({0, yaw, 0}) * way;
    }
    if (input.held("right button")) {
        yaw += drag.x * degreesPerPixel;
        pitch = std::clamp(pitch + drag.y * degreesPerPixel, lowest, highest);
    }
    float closer = std::pow(stepOfTheWheel, input.wheel().y) * input.fingers.spread();
    // One step of the wheel forward divides the distance by 1.15: 60 becomes about 52.
    distance = std::clamp(distance / closer, nearest, farthest);
    if (input.pressed("tab")) followNext();
    if (way != Vector3{} || closer != 1 || input.held("right button") || input.pressed("tab")) untouched = 0;
    else if (!followed && untouched > patience) followNext();
}

void SpectatorCamera::followNext() {
    auto ships = scene().all<ShipController>();
    std::erase_if(ships, [](ShipController* ship) { return ship->unitType != UnitType::Ship; });
    if (ships.empty()) return;
    // With nobody followed the search ends at ships.end() and the first ship is taken; after the
    // last one it begins again at the first.
    auto now = std::ranges::find_if(ships, [&](ShipController* ship) { return &ship->object() == followed.get(); });
    followed = now == ships.end() || now + 1 == ships.end() ? ships.front()->object() : (*(now + 1))->object();
}
