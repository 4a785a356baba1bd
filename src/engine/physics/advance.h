#pragma once

#include <optional>

#include "engine/physics/contact.h"

/// How far something is from a collider.
struct Gap {
    float size;
    /// The nearest point on the collider.
    Vector3 point;
    /// The direction away from the collider.
    Vector3 normal;
};

/// Where something convex that moves along a direction first touches a convex collider, which the hit does not name
/// yet. Between their nearest points lies a plane that parts them: it goes as far as that plane, and looks again.
std::optional<Hit> advance(Vector3 direction, float distance, const auto& gapAfter) {
    constexpr float touching = 0.002f;
    constexpr int mostLooks = 32;  // whoever needs more only grazes it
    Vector3 normal = -direction;
    float travelled = 0;
    for (int look = 0; look < mostLooks && travelled <= distance; ++look) {
        Gap gap = gapAfter(travelled);
        if (gap.size <= touching) return Hit{nullptr, gap.point, normal, travelled};
        normal = gap.normal;
        float approach = -dot(direction, normal);
        if (approach <= 0) break;
        travelled +=
            (gap.size - touching / 2) / approach;  // a little short, so that the last look still has a direction
    }
    return {};
}
