#pragma once

#include "engine/math/vector.h"

struct Projectile;

/// Where something has to be aimed that takes its time to get there.
namespace AimBot {

/// Seconds that a missile needs from its tube to a point straight ahead, so many units away.
float calculateTimeToTarget(const Projectile& missile, float distance);
/// Where a missile that is fired now meets somebody who goes on as he does: where he is himself while he hardly moves.
Vector3 calculateIntercept(const Projectile& missile, Vector3 from, Vector3 target, Vector3 velocity);

}  // namespace AimBot
