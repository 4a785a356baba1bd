/*
 * Picks a point level with a transform: the circle's second coordinate becomes z.
 */
#include "foundation/helpers/transform_extensions.h"

#include "engine/math/random.h"

Vector3 TransformExtensions::getRandomPointAround(const Transform& transform, float radius) {
    Vector2 way = Random::onCircle(radius);
    return transform.position() + Vector3{way.x, 0, way.y};
}
