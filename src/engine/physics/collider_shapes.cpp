/*
 * Gives each kind of collider its Bullet shape and its nearest point, both in the collider's own
 * space with the scale worked in. The two have to describe the same body, as contacts use the
 * shape and nearest points the formula. Every closestLocal for a ball, box or capsule returns a
 * point inside unchanged to the last bit, because Collider takes equality to mean "inside".
 */
#include <btBulletCollisionCommon.h>

#include <algorithm>

#include "engine/engine.h"
#include "engine/physics/bullet.h"
#include "engine/physics/collider.h"
#include "engine/physics/hull.h"
#include "engine/physics/model_hull.h"

static const RegisterComponent<SphereCollider> sphere;
static const RegisterComponent<BoxCollider> box;
static const RegisterComponent<CapsuleCollider> capsule;
static const RegisterComponent<ConvexCollider> convex;

// Beyond the radius the length is above 0, so the division holds: (0, 0, 10) with radius 2 gives
// (0, 0, 2).
static Vector3 inBall(Vector3 point, float radius) {
    float away = length(point);
    return away <= radius ? point : point * (radius / away);
}

void SphereCollider::fields(Fields& f) {
    Collider::fields(f);
    f("radius", radius);
}
std::unique_ptr<btConvexShape> SphereCollider::makeShape(Vector3 scale) const {
    // A ball has one radius, whatever the scale; closestLocal has to derive it in the same way.
    return std::make_unique<btSphereShape>(radius * largest(scale));
}
Vector3 SphereCollider::closestLocal(Vector3 point, Vector3 scale) const {
    return inBall(point, radius * largest(scale));
}

void BoxCollider::fields(Fields& f) {
    Collider::fields(f);
    f("size", size);
}
std::unique_ptr<btConvexShape> BoxCollider::makeShape(Vector3 scale) const {
    // Bullet wants half the size.
    return std::make_unique<btBoxShape>(toBullet(size * scale / 2.f));
}
Vector3 BoxCollider::closestLocal(Vector3 point, Vector3 scale) const {
    Vector3 half = size * scale / 2.f;
    return clamp(point, -half, half);
}

void CapsuleCollider::fields(Fields& f) {
    Collider::fields(f);
    f("radius", radius);
    f("length", length);
}
std::unique_ptr<btConvexShape> CapsuleCollider::makeShape(Vector3 scale) const {
    float r = radius * std::max(scale.x, scale.y);
    // `length` includes the round ends, Bullet's height does not: length 6 and radius 1 give 4.
    // One shorter than it is wide becomes a ball.
    return std::make_unique<btCapsuleShapeZ>(r, std::max(0.f, length * scale.z - 2 * r));
}
Vector3 CapsuleCollider::closestLocal(Vector3 point, Vector3 scale) const {
    float r = radius * std::max(scale.x, scale.y), half = std::max(0.f, length * scale.z / 2 - r);
    Vector3 onAxis{0, 0, std::clamp(point.z, -half, half)};
    Vector3 away = point - onAxis, inside = inBall(away, r);
    // Adding the axis point back could round, so a point inside is returned itself.
    return inside == away ? point : onAxis + inside;
}

void ConvexCollider::fields(Fields& f) {
    Collider::fields(f);
    f("model", model);
    f("points", points);
}

std::unique_ptr<btConvexShape> ConvexCollider::makeShape(Vector3 scale) const {
    // A copy, so that scaling leaves `points` as they are. A model, when named, goes before them.
    std::vector<Vector3> scaled = model.empty() ? points : hullOf(Engine::current().models.get(model));
    for (Vector3& point : scaled) point *= scale;
    return std::make_unique<Hull>(scaled);
}
// A fingerprint by which shapeAt notices another model or other points. The hash is cut to a range
// in which a float holds each whole number.
Vector3 ConvexCollider::measures() const {
    constexpr size_t exactInAFloat = 1 << 20;
    if (!model.empty()) return Vector3(float(std::hash<std::string>()(model) % exactInAFloat));
    Vector3 sum;
    // The weights make the order count: x of 1 and 2 gives 5, swapped 4.
    for (size_t i = 0; i < points.size(); ++i) sum += points[i] * float(i + 1);  // changes with every point
    return sum;
}
// The scale is not needed, as the hull was made from scaled points. The cast holds because
// makeShape makes nothing but a Hull.
Vector3 ConvexCollider::closestLocal(Vector3 point, Vector3) const {
    return static_cast<Hull&>(*shape()).closestPoint(point);
}
std::optional<Hit> ConvexCollider::rayLocal(Vector3 from, Vector3 direction, float distance, Vector3 scale) const {
    auto& hull = static_cast<Hull&>(*shape());
    // A flat hull is left to the stepping by nearest points.
    return hull.isFlat() ? Collider::rayLocal(from, direction, distance, scale) : hull.ray(from, direction, distance);
}
