#include "engine/physics/collider.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <btBulletCollisionCommon.h>

#include "engine/engine.h"
#include "engine/physics/bullet.h"
#include "engine/physics/rigid_body.h"

void Collider::fields(Fields& f) {
    f("isTrigger", isTrigger);
    f("centre", centre);
}

void Collider::onEnable() { engine().physics.add(*this); }
void Collider::onDisable() { engine().physics.remove(*this); }
void Collider::onParentChange() {
    if (solid && object().getInParents<RigidBody>() != ownBody.get()) engine().physics.settle(*this);
}

RigidBody* Collider::body() const { return ownBody.get(); }

const std::shared_ptr<btConvexShape>& Collider::shape() const {
    Vector3 scale = transform().scale();
    if (!made.shape || made.scale != scale || made.measures != measures()) made = {makeShape(scale), scale, measures()};
    return made.shape;
}

btTransform Collider::placeInWorld() const {
    Pose pose = transform().pose();
    return toBullet(pose.toWorld(centre), pose.rotation);
}

Vector3 Collider::closestPoint(Vector3 point) const {
    Pose pose = transform().pose();
    Vector3 middle = pose.toWorld(centre);
    Vector3 local = inverse(pose.rotation) * (point - middle), closest = closestLocal(local, pose.scale);
    return closest == local ? point : middle + pose.rotation * closest;
}

std::optional<Hit> Collider::ray(Vector3 from, Vector3 direction, float distance) {
    if (contains(from)) return {};
    btCollisionObject object;
    object.setCollisionShape(shape().get());
    btTransform place = placeInWorld(), start = toBullet(from, {}), end = toBullet(from + normalized(direction) * distance, {});
    btCollisionWorld::ClosestRayResultCallback result(start.getOrigin(), end.getOrigin());
    btCollisionWorld::rayTestSingle(start, end, &object, shape().get(), place, result);
    if (!result.hasHit()) return {};
    return Hit{this, fromBullet(result.m_hitPointWorld), fromBullet(result.m_hitNormalWorld),
               float(result.m_closestHitFraction) * distance};
}

bool Collider::touches(const Collider& other) const {
    btTransform here = placeInWorld(), there = other.placeInWorld();
    btGjkEpaSolver2::sResults result;
    return btGjkEpaSolver2::Penetration(shape().get(), here, other.shape().get(), there, there.getOrigin() - here.getOrigin(), result);
}

Bounds Collider::bounds() const {
    btVector3 lowest, highest;
    shape()->getAabb(placeInWorld(), lowest, highest);
    return {fromBullet(lowest), fromBullet(highest)};
}
