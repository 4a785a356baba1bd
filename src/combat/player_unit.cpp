/*
 * Passes orders on to the Patrol of the same object; without one, orders do nothing and the way is
 * empty.
 */
#include "combat/player_unit.h"

#include "foundation/motion/patrol.h"

std::span<const Vector3> PlayerUnit::way() const {
    auto* patrol = get<Patrol>();
    return patrol ? patrol->remainingWaypoints() : std::span<const Vector3>();
}

void PlayerUnit::go(const std::vector<Vector3>& waypoints) {
    if (auto* patrol = get<Patrol>()) patrol->setup(waypoints, true);
}

void PlayerUnit::stop() {
    if (auto* patrol = get<Patrol>()) patrol->clear(true);
}
