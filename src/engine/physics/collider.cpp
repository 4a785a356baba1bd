#include "engine/physics/collider.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <btBulletCollisionCommon.h>

#include <algorithm>

#include "engine/engine.h"
#include "engine/physics/bullet.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"

static const RegisterComponent<SphereCollider> sphere;
static const RegisterComponent<BoxCollider> box;
static const RegisterComponent<CapsuleCollider> capsule;
static const RegisterComponent<ConvexCollider> convex;

static float largest(Vector3 v) { return std::max({v.x, v.y, v.z}); }
static Vector3 inBall(Vector3 point, float radius) {
    float away = length(point);
    return away <= radius ? point : point * (radius / away);
}

void Collider::fields(Fields& f) {
    f("isTrigger", isTrigger);
    f("centre", centre);
}

void Collider::onEnable() { engine().physics.add(*this); }
void Collider::onDisable() { engine().physics.remove(*this); }
void Collider::reshape() {
    if (solid) onDisable(), onEnable();
}

Vector3 Collider::closestPoint(Vector3 point) const {
    Pose pose = transform().pose();
    Vector3 middle = pose.toWorld(centre);
    Vector3 local = inverse(pose.rotation) * (point - middle), closest = closestLocal(local, pose.scale);
    return closest == local ? point : middle + pose.rotation * closest;
}

void SphereCollider::fields(Fields& f) {
    Collider::fields(f);
    f("radius", radius);
}
std::unique_ptr<btCollisionShape> SphereCollider::makeShape(Vector3 scale) const {
    return std::make_unique<btSphereShape>(radius * largest(scale));
}
Vector3 SphereCollider::closestLocal(Vector3 point, Vector3 scale) const { return inBall(point, radius * largest(scale)); }

void BoxCollider::fields(Fields& f) {
    Collider::fields(f);
    f("size", size);
}
std::unique_ptr<btCollisionShape> BoxCollider::makeShape(Vector3 scale) const {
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
std::unique_ptr<btCollisionShape> CapsuleCollider::makeShape(Vector3 scale) const {
    float r = radius * std::max(scale.x, scale.y);
    return std::make_unique<btCapsuleShapeZ>(r, std::max(0.f, length * scale.z - 2 * r));
}
Vector3 CapsuleCollider::closestLocal(Vector3 point, Vector3 scale) const {
    float r = radius * std::max(scale.x, scale.y), half = std::max(0.f, length * scale.z / 2 - r);
    Vector3 onAxis{0, 0, std::clamp(point.z, -half, half)};
    Vector3 away = point - onAxis, inside = inBall(away, r);
    return inside == away ? point : onAxis + inside;
}

void ConvexCollider::fields(Fields& f) {
    Collider::fields(f);
    f("points", points);
}
std::unique_ptr<btCollisionShape> ConvexCollider::makeShape(Vector3 scale) const {
    auto hull = std::make_unique<btConvexHullShape>();
    for (Vector3 p : points) hull->addPoint(toBullet(p * scale), false);
    hull->recalcLocalAabb();
    hull->setMargin(0.001f);
    return hull;
}
Vector3 ConvexCollider::closestLocal(Vector3 point, Vector3 scale) const {
    auto hull = makeShape(scale);
    btGjkEpaSolver2::sResults result;
    btScalar away =
        btGjkEpaSolver2::SignedDistance(toBullet(point), 0, static_cast<btConvexShape*>(hull.get()), btTransform::getIdentity(), result);
    return away > 0 ? fromBullet(result.witnesses[0]) : point;
}
