#pragma once

#include "engine/data/value_type.h"

/// Along or around which axis small components move their object.
NAMED_ENUM(TransformAxis, X, Y, Z, All);

/// 1 on each axis that is meant.
inline Vector3 toVector(TransformAxis axis) {
    constexpr Vector3 axes[]{rightward, upward, forward, {1, 1, 1}};
    return axes[int(axis)];
}
