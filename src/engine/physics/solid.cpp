/*
 * Turns the colliders of one object into a single Bullet collision object and keeps the two in
 * step. build() notes pose and layers, has buildShape() fill the parts, then makes and places the
 * Bullet object. Afterwards follow() carries a changed pose to Bullet, giveMotion() brings
 * Bullet's motion back, and outdated() compares the colliders with the noted parts and layers. The
 * shared pose is what both sides last agreed on.
 */
#include "engine/physics/solid.h"

#include <glm/trigonometric.hpp>

int Solid::layerBits() const {
    int bits = 0;
    for (Collider* collider : colliders) bits |= 1 << collider->object().layer;
    return bits;
}

Solid::Part Solid::partOf(const Collider& collider) const {
    Part part{collider.shape(), collider.centre, {}};
    // Climbs from the collider's object up to the solid's own, which is left out, putting each
    // local pose in front, so the place ends up relative to the solid. Without dynamic it stays as
    // it began.
    for (const SceneObject* o = &collider.object(); dynamic && o && o != &object; o = o->parent())
        part.place = o->transform.localPose() * part.place;
    return part;
}

bool Solid::outdated(Vector3 scale) const {
    if (layers != layerBits()) return true;
    for (size_t i = 0; i < parts.size(); ++i) {
        const Collider& collider = *colliders[i];
        bool isBelow = &collider.object() != &object;
        if ((isBelow ? collider.shape() : collider.shapeAt(scale)) != parts[i].shape ||
            collider.centre != parts[i].centre)
            return true;
        if (isBelow && partOf(collider).place != parts[i].place) return true;
    }
    return false;
}

btCollisionShape* Solid::buildShape() {
    parts.clear();
    for (Collider* collider : colliders) parts.push_back(partOf(*collider));
    compound = nullptr;
    // One centred shape serves directly. A solid that is not dynamic takes the first collider's
    // shape, and placeInWorld() adds the centre; a dynamic one without colliders gets an empty
    // compound.
    if (!dynamic || (parts.size() == 1 && parts[0].centre == Vector3{} && parts[0].place == Pose{}))
        return parts[0].shape.get();
    // With a scale of 2 and no turn or shift, a centre at (1, 0, 0) puts the child at (2, 0, 0).
    compound = std::make_unique<btCompoundShape>();
    for (Part& part : parts)
        compound->addChildShape(toBullet(pose.scale * part.place.toWorld(part.centre), part.place.rotation),
                                part.shape.get());
    return compound.get();
}

std::unique_ptr<btCollisionObject> Solid::makeDynamic(btCollisionShape* shape) const {
    auto made = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(dynamic->mass, nullptr, shape));
    made->setLinearVelocity(toBullet(dynamic->velocity()));
    made->setAngularVelocity(toBullet(glm::radians(dynamic->angularVelocity())));
    return made;
}

void Solid::weigh() {
    btRigidBody& body = *btRigidBody::upcast(bullet.get());
    body.setLinearFactor(toBullet(dynamic->freeMovement));
    body.setAngularFactor(toBullet(dynamic->freeRotation));
    // An unchanged mass needs no work. A body fresh from makeDynamic() has the right mass but zero
    // inertia, so the second test lets it through to be weighed.
    if (body.getInvMass() == btScalar(1) / dynamic->mass && body.getInvInertiaDiagLocal().x() > 0) return;
    btVector3 inertia(1, 1, 1);
    if (!colliders.empty()) body.getCollisionShape()->calculateLocalInertia(dynamic->mass, inertia);
    body.setMassProps(dynamic->mass, inertia);
    body.updateInertiaTensor();
}

btTransform Solid::placeInWorld() const {
    return toBullet(dynamic ? pose.position : pose.toWorld(colliders[0]->centre), pose.rotation);
}

void Solid::build() {
    pose = object.transform.pose();
    layers = layerBits();
    btCollisionShape* shape = buildShape();
    if (dynamic) {
        bullet = makeDynamic(shape);
    } else if (colliders[0]->ownBody && !colliders[0]->isTrigger) {
        bullet = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, shape));
        bullet->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
    } else {
        bullet = std::make_unique<btCollisionObject>();
        bullet->setCollisionShape(shape);
        bullet->setCollisionFlags(colliders[0]->isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE
                                                          : btCollisionObject::CF_STATIC_OBJECT);
    }
    bullet->setWorldTransform(placeInWorld());
    bullet->setInterpolationWorldTransform(placeInWorld());
    bullet->forceActivationState(fixed() ? ISLAND_SLEEPING : DISABLE_DEACTIVATION);
    bullet->setUserPointer(this);
    // Needs the world transform set above, since the inertia tensor is turned by its rotation.
    if (dynamic) weigh();
}

bool Solid::follow(const Pose& now) {
    if (now == pose) return false;
    pose = now;
    bullet->setWorldTransform(placeInWorld());
    if (dynamic) bullet->setInterpolationWorldTransform(placeInWorld());
    return true;
}

void Solid::giveMotion() {
    const btTransform& place = bullet->getWorldTransform();
    object.transform.setPosition(fromBullet(place.getOrigin()));
    object.transform.setRotation(fromBullet(place.getRotation()));
    // Read back from the transform, so that follow() finds no difference and does not send Bullet
    // its own motion.
    pose = object.transform.pose();
}
