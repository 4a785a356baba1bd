#include "weapons/aim_bot.h"

#include "foundation/records/projectile.h"

float AimBot::calculateTimeToTarget(const Projectile& missile, float distance) {
    const float v = missile.initialSpeed, a = missile.acceleration, top = missile.maxSpeed;
    if (top <= 0) return anySpeed;
    const float untilTop = a > 0 && v < top ? (top - v) / a : 0, gatheringWay = (v + top) / 2 * untilTop;
    if (distance < gatheringWay) return (std::sqrt(v * v + 2 * a * distance) - v) / a;
    // Without acceleration the missile never reaches its top speed.
    const float steady = untilTop > 0 ? top : std::min(v, top);
    return steady > 0 ? untilTop + (distance - gatheringWay) / steady : anySpeed;
}

/// The missile is too late at first, and in time from some moment on: that moment is halved in.
Vector3 AimBot::calculateIntercept(const Projectile& missile, Vector3 from, Vector3 target, Vector3 velocity) {
    constexpr float hardlyMoves = 0.1f;
    constexpr int halvings = 20;
    if (length(velocity) < hardlyMoves) return target;
    auto isInTime = [&](float seconds) {
        return calculateTimeToTarget(missile, distance(target + velocity * seconds, from)) <= seconds;
    };
    float early = 0, late = missile.maxLifeTime;
    // Whoever gets away is shot at as if he kept his distance.
    if (!isInTime(late))
        return target + velocity * std::min(late, calculateTimeToTarget(missile, distance(target, from)));
    for (int i = 0; i < halvings; ++i) {
        const float middle = (early + late) / 2;
        (isInTime(middle) ? late : early) = middle;
    }
    return target + velocity * late;
}
