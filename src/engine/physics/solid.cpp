#include "engine/physics/solid.h"

#include <glm/trigonometric.hpp>

int Solid::layerBits() const {
    int bits = 0;
    for (Collider* collider : colliders) bits |= 1 << collider->object().layer;
    return bits;
}

btCollisionShape* Solid::buildShape() {
    shapes.clear();
    if (!dynamic) return shapes.emplace_back(colliders[0]->makeShape(pose.scale)).get();
    auto compound = std::make_unique<btCompoundShape>();
    for (Collider* collider : colliders) {
        Pose part = collider->transform().pose();
        Vector3 centre = inverse(pose.rotation) * (part.toWorld(collider->centre) - pose.position);
        shapes.push_back(collider->makeShape(part.scale));
        compound->addChildShape(toBullet(centre, inverse(pose.rotation) * part.rotation), shapes.back().get());
    }
    bool centred = colliders.size() == 1 && &colliders[0]->object() == &object && colliders[0]->centre == Vector3{};
    return centred ? shapes[0].get() : shapes.emplace_back(std::move(compound)).get();
}

std::unique_ptr<btCollisionObject> Solid::makeDynamic(btCollisionShape* shape) const {
    btVector3 inertia(0, 0, 0);
    if (!colliders.empty()) shape->calculateLocalInertia(dynamic->mass, inertia);
    auto made = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(dynamic->mass, nullptr, shape, inertia));
    made->setDamping(dynamic->drag, dynamic->angularDrag);
    made->setLinearFactor(toBullet(dynamic->freeMovement));
    made->setAngularFactor(toBullet(dynamic->freeRotation));
    made->setLinearVelocity(toBullet(dynamic->velocity()));
    made->setAngularVelocity(toBullet(glm::radians(dynamic->angularVelocity())));
    return made;
}

void Solid::build() {
    pose = object.transform.pose();
    btCollisionShape* shape = buildShape();
    if (dynamic) {
        bullet = makeDynamic(shape);
    } else if (colliders[0]->body && !colliders[0]->isTrigger) {
        bullet = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, shape));
        bullet->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
    } else {
        bullet = std::make_unique<btCollisionObject>();
        bullet->setCollisionShape(shape);
        bullet->setCollisionFlags(colliders[0]->isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE
                                                          : btCollisionObject::CF_STATIC_OBJECT);
    }
    btTransform place = toBullet(dynamic ? pose.position : pose.toWorld(colliders[0]->centre), pose.rotation);
    bullet->setWorldTransform(place);
    bullet->setInterpolationWorldTransform(place);
    bullet->forceActivationState(fixed() ? ISLAND_SLEEPING : DISABLE_DEACTIVATION);
    bullet->setUserPointer(this);
}

bool Solid::follow() {
    Pose now = object.transform.pose();
    if (now == pose) return false;
    pose = now;
    btTransform place = toBullet(dynamic ? pose.position : pose.toWorld(colliders[0]->centre), pose.rotation);
    bullet->setWorldTransform(place);
    if (dynamic) bullet->setInterpolationWorldTransform(place);
    return true;
}

void Solid::giveMotion() {
    const btTransform& place = bullet->getWorldTransform();
    object.transform.setPosition(fromBullet(place.getOrigin()));
    object.transform.setRotation(fromBullet(place.getRotation()));
    pose = object.transform.pose();
}
