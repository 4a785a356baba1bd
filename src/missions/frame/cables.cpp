/*
 * Ties the child ropes to a ship and parts them again; a rope holds her for as long as its end is
 * set.
 */
#include "missions/frame/cables.h"

#include "engine/engine.h"
#include "foundation/effects/verlet_rope.h"
#include "ships/ship_controller.h"

static const RegisterComponent<Cables> registered;

std::vector<Handle<VerletRope>> Cables::ropes() const {
    const std::vector<VerletRope*> found = object().allInChildren<VerletRope>();
    return {found.begin(), found.end()};
}

void Cables::tie(const ShipController& ship) {
    for (Handle<VerletRope> rope : ropes()) rope->tieTo(ship.object());
}

Routine Cables::snap(double interval) {
    constexpr float besideTheShip = 0.15f;
    for (Handle<VerletRope> rope : ropes()) {
        // A rope may be gone, or let go by release(), while the routine waits; it is skipped
        // without a bang or a pause.
        if (!rope || !rope->end) continue;
        // Read before the end is cleared, because the effects below still need it.
        const Vector3 ship = rope->end->transform.position();
        rope->end = {};
        engine().effects.play("explosion_1", {.position = mix(ship, rope->transform().position(), besideTheShip)});
        engine().sound.play("Sound/cable_snap", {.position = ship});
        co_await seconds(interval);
    }
}

void Cables::release() {
    for (Handle<VerletRope> rope : ropes()) rope->end = {};
}
