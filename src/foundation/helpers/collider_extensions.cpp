/*
 * Answers questions about shapes by probing them: random points are drawn to the nearest point of
 * the collider, the way out of a hull is the best of a fixed set of directions, and screen bounds
 * come from the projected corners of a box.
 */
#include "foundation/helpers/collider_extensions.h"

#include "engine/math/random.h"

Vector3 ColliderExtensions::randomPointInCollider(const Collider& collider) {
    Bounds box = collider.bounds();
    return collider.closestPoint({Random::real(box.lowest.x, box.highest.x), Random::real(box.lowest.y, box.highest.y),
                                  Random::real(box.lowest.z, box.highest.z)});
}

Vector3 ColliderExtensions::randomPointOnCollider(const Collider& collider) {
    Bounds box = collider.bounds();
    return collider.closestPoint(box.centre() + Random::onSphere(2 * box.radius()));
}

/// By which rotation it does not lie level.
static Quaternion tiltOf(const Transform& hull) {
    // Taking the heading back out of the rotation leaves the tilt alone. Turning a level direction
    // by it lets `reach` measure the hull as it stands.
    return hull.rotation() * fromAngles({0, -toAngles(hull.rotation()).y, 0});
}

/// How far from its middle a hull reaches that way, as it will once it lies level.
static float reach(const Collider& hull, Quaternion tilt, Vector3 way) {
    return dot(hull.farthest(tilt * way) - hull.transform().position(), tilt * way);
}

ColliderExtensions::WayOut ColliderExtensions::wayOutOf(const Collider& other, const Collider& own, Vector3 moved) {
    constexpr int directions = 36;
    const bool isFirst = own.object().number() < other.object().number();
    const Vector3 nose = (isFirst ? own : other).transform().forward();
    // Both hulls start from the same nose, the one with the lower number ahead and the other
    // astern. In the same place they thus pick opposite ways, as the first of equal depths wins.
    const Vector3 ahead = normalized(Vector3{nose.x, 0, nose.z}) * (isFirst ? 1.f : -1.f);
    const Vector3 between = other.transform().position() - own.transform().position() - moved;
    const Quaternion tilt = tiltOf(own.transform()), otherTilt = tiltOf(other.transform());
    WayOut shortest{{}, std::numeric_limits<float>::max()};
    for (int i = 0; i < directions; ++i) {
        const Vector3 way = aroundAxis(upward, 90 + 360.f / directions * float(i)) * ahead;
        // How far to move that way until they part. If the other lies 3 along it, with reaches of
        // 2 and 4, that is 3 + 2 + 4 = 9; the opposite way, with equal reaches, takes only -3 + 2
        // + 4 = 3.
        const float deep = dot(between, way) + reach(other, otherTilt, way) + reach(own, tilt, -way);
        if (deep < shortest.deep) shortest = {way, deep};
    }
    return shortest;
}

ColliderExtensions::ScreenBounds ColliderExtensions::getScreenBounds(const Bounds& box, const View& view) {
    // Starts inside out, so the first corner sets both limits.
    ScreenBounds bounds{Vector2(std::numeric_limits<float>::infinity()),
                        Vector2(-std::numeric_limits<float>::infinity())};
    for (int corner = 0; corner < 8; ++corner) {
        // Each bit of the number picks one axis: 5 is highest x, lowest y, highest z.
        Vector2 pixel =
            view.placeOf({corner & 1 ? box.highest.x : box.lowest.x, corner & 2 ? box.highest.y : box.lowest.y,
                          corner & 4 ? box.highest.z : box.lowest.z})
                .pixel;
        bounds = {min(bounds.lowest, pixel), max(bounds.highest, pixel)};
    }
    return bounds;
}
