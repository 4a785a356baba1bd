#pragma once

#include <optional>

#include "engine/scene/transform.h"

/// Ways to place things.
namespace TransformExtensions {

/// Some of the three values: {.y = 5} leaves the others as they are.
struct Axes {
    std::optional<float> x, y, z;
    Vector3 over(Vector3 v) const { return {x.value_or(v.x), y.value_or(v.y), z.value_or(v.z)}; }
};
inline void setPosition(Transform& transform, Axes axes) { transform.setPosition(axes.over(transform.position())); }
inline void setLocalPosition(Transform& transform, Axes axes) {
    transform.setLocalPosition(axes.over(transform.localPose().position));
}
inline void setLocalScale(Transform& transform, Axes axes) {
    transform.setLocalScale(axes.over(transform.localPose().scale));
}

/// Somewhere on the circle around it, at its height.
Vector3 getRandomPointAround(const Transform& transform, float radius);

}  // namespace TransformExtensions
