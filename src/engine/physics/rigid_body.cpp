#include "engine/physics/rigid_body.h"

#include <glm/trigonometric.hpp>

#include "engine/engine.h"
#include "engine/physics/physics.h"
#include "engine/physics/solid.h"

static const RegisterComponent<RigidBody> registered;

void RigidBody::fields(Fields& f) {
    f("kinematic", kinematic);
    f("mass", mass);
    f("drag", drag);
    f("angularDrag", angularDrag);
    f("freeMovement", freeMovement);
    f("freeRotation", freeRotation);
}

void RigidBody::onEnable() { engine().physics.add(*this); }
void RigidBody::onDisable() { engine().physics.remove(*this); }

btRigidBody* RigidBody::bullet() const { return solid ? btRigidBody::upcast(solid->bullet.get()) : nullptr; }

Vector3 RigidBody::velocity() const { return bullet() ? fromBullet(bullet()->getLinearVelocity()) : restingVelocity; }
Vector3 RigidBody::angularVelocity() const { return bullet() ? glm::degrees(fromBullet(bullet()->getAngularVelocity())) : restingSpin; }

void RigidBody::setVelocity(Vector3 v) {
    restingVelocity = v;
    if (bullet()) bullet()->setLinearVelocity(toBullet(v));
}

void RigidBody::setAngularVelocity(Vector3 degrees) {
    restingSpin = degrees;
    if (bullet()) bullet()->setAngularVelocity(toBullet(glm::radians(degrees)));
}

void RigidBody::push(Vector3 impulse) { setVelocity(velocity() + impulse / mass); }
