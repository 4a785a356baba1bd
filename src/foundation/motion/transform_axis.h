#pragma once

#include "engine/data/per_value.h"
#include "engine/data/value_type.h"

/// Along or around which axis small components move their object.
NAMED_ENUM(TransformAxis, X, Y, Z, All);

/// 1 on each axis that is meant.
inline Vector3 toVector(TransformAxis axis) {
    static constexpr PerValue<TransformAxis, Vector3> axes{rightward, upward, forward, Vector3(1)};
    return axes[axis];
}
