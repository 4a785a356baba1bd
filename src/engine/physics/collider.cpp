/*
 * Answers geometric questions about a collider in world space: nearest point, rays, contact,
 * extent. Points and directions are turned into the collider's own space, around its centre and
 * without its rotation; the scale is not taken out but handed on to closestLocal, rayLocal and
 * makeShape. Subclasses supply these, while the cached Bullet shape serves contact, extent and
 * support points.
 */
#include "engine/physics/collider.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <btBulletCollisionCommon.h>

#include "engine/engine.h"
#include "engine/physics/advance.h"
#include "engine/physics/bullet.h"
#include "engine/physics/rigid_body.h"

void Collider::fields(Fields& f) {
    f("isTrigger", isTrigger);
    f("centre", centre);
}

void Collider::onEnable() { engine().physics.add(*this); }
void Collider::onDisable() { engine().physics.remove(*this); }
void Collider::onParentChange() {
    // A move that leaves it under the same body needs nothing.
    if (solid && object().getInParents<RigidBody>() != ownBody.get()) engine().physics.settle(*this);
}

RigidBody* Collider::body() const { return ownBody.get(); }

const std::shared_ptr<btConvexShape>& Collider::shape() const { return shapeAt(transform().scale()); }

// Makes the shape again only when the scale or the measures differ from those it was made with.
// Since it is shared, whoever still holds the old one keeps it alive.
const std::shared_ptr<btConvexShape>& Collider::shapeAt(Vector3 scale) const {
    if (!made.shape || made.scale != scale || made.measures != measures()) made = {makeShape(scale), scale, measures()};
    return made.shape;
}

// Carries no scale, because that is already in the shape.
btTransform Collider::placeInWorld() const {
    Pose pose = transform().pose();
    return toBullet(pose.toWorld(centre), pose.rotation);
}

Vector3 Collider::closestPoint(Vector3 point) const {
    Pose pose = transform().pose();
    Vector3 middle = pose.toWorld(centre);
    Vector3 local = inverse(pose.rotation) * (point - middle), closest = closestLocal(local, pose.scale);
    // An unchanged result means that the point is inside. It is returned as it came, since the way
    // there and back could round it.
    return closest == local ? point : middle + pose.rotation * closest;
}

std::optional<Hit> Collider::ray(Vector3 from, Vector3 direction, float distance) {
    Pose pose = transform().pose();
    Vector3 middle = pose.toWorld(centre);
    Quaternion back = inverse(pose.rotation);
    // Rotation keeps lengths, so with a normalized direction the distance is the same in both
    // spaces.
    std::optional<Hit> hit = rayLocal(back * (from - middle), back * normalized(direction), distance, pose.scale);
    if (!hit) return {};
    return Hit{this, middle + pose.rotation * hit->point, pose.rotation * hit->normal, hit->distance};
}

// A ray that starts inside hits nothing. Otherwise it steps by the gap to the nearest point: 10
// away and head-on, it goes 9.999, finds a gap of 0.001 and reports the hit there.
std::optional<Hit> Collider::rayLocal(Vector3 from, Vector3 direction, float distance, Vector3 scale) const {
    if (closestLocal(from, scale) == from) return {};
    return advance(direction, distance, [&](float travelled) {
        Vector3 tip = from + direction * travelled, point = closestLocal(tip, scale);
        return Gap{length(tip - point), point, normalized(tip - point)};
    });
}

bool Collider::touches(const Collider& other) const {
    btTransform here = placeInWorld(), there = other.placeInWorld();
    btGjkEpaSolver2::sResults result;  // between what is left of the shapes without their margins
    bool apart = btGjkEpaSolver2::Distance(shape().get(), here, other.shape().get(), there,
                                           there.getOrigin() - here.getOrigin(), result);
    // The margins are added back. A sphere is all margin to Bullet: radii 1 and 2 with centres 2.5
    // apart touch, as 2.5 <= 3.
    return !apart || result.distance <= shape()->getMargin() + other.shape()->getMargin();
}

Vector3 Collider::farthest(Vector3 direction) const {
    btTransform place = placeInWorld();
    // A vector times the basis is turned by its inverse, which brings the direction into the
    // collider's space.
    return fromBullet(place * shape()->localGetSupportingVertex(toBullet(direction) * place.getBasis()));
}

Bounds Collider::bounds() const {
    btVector3 lowest, highest;
    shape()->getAabb(placeInWorld(), lowest, highest);
    return {fromBullet(lowest), fromBullet(highest)};
}
