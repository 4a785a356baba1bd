#pragma once

#include "engine/cameras/view.h"
#include "engine/physics/collider.h"

/// What the game asks of shapes, besides their own questions: `contains`, `closestPoint`, `bounds`, `ray`.
namespace ColliderExtensions {

/// Anywhere in its bounds, and from there to the nearest point of the shape.
Vector3 randomPointInCollider(const Collider& collider);
/// Its point that is nearest to some point far around it.
Vector3 randomPointOnCollider(const Collider& collider);

/// The rectangle that a box in the world covers on the screen, in pixels from the top left.
struct ScreenBounds {
    Vector2 lowest, highest;
    bool contains(Vector2 pixel) const {
        return pixel.x >= lowest.x && pixel.y >= lowest.y && pixel.x <= highest.x && pixel.y <= highest.y;
    }
};
ScreenBounds getScreenBounds(const Bounds& box, const View& view);

}  // namespace ColliderExtensions
