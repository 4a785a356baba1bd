/*
 * Grows a box around another's eight corners after the pose; an empty one is skipped, its corners
 * being infinite.
 */
#include "engine/math/bounds.h"

void Bounds::include(const Bounds& other, const Pose& pose) {
    if (other.empty()) return;
    for (int corner = 0; corner < 8; ++corner)
        include(
            pose.toWorld({corner & 1 ? other.highest.x : other.lowest.x, corner & 2 ? other.highest.y : other.lowest.y,
                          corner & 4 ? other.highest.z : other.lowest.z}));
}
