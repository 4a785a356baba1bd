#pragma once

#include "engine/cameras/view.h"
#include "engine/physics/collider.h"

/// What the game asks of shapes, besides their own questions: `contains`, `closestPoint`, `bounds`, `ray`.
namespace ColliderExtensions {

/// The point of the shape that is nearest to a random one in its bounds.
Vector3 randomPointInCollider(const Collider& collider);
/// Its point that is nearest to some point far around it.
Vector3 randomPointOnCollider(const Collider& collider);

/// The shortest way for a hull out of another one on the ice, as both look from above when they lie level, and how deep
/// it lies in it; below 0 they are apart. Of two that lie in the same place, each goes another way. `moved` is how far
/// from where it is the hull is thought to be.
struct WayOut {
    Vector3 direction;
    float deep;
};
WayOut wayOutOf(const Collider& other, const Collider& own, Vector3 moved = {});

/// The rectangle that a box in the world covers on the screen, in pixels from the top left.
struct ScreenBounds {
    Vector2 lowest, highest;
    bool contains(Vector2 pixel) const {
        return pixel.x >= lowest.x && pixel.y >= lowest.y && pixel.x <= highest.x && pixel.y <= highest.y;
    }
};
ScreenBounds getScreenBounds(const Bounds& box, const View& view);

}  // namespace ColliderExtensions
