/*
 * Reads and changes the motion of a body. While it has a Solid, Bullet holds the velocities;
 * without one the resting values stand in, which Physics saves when the Solid goes. Pushes, twists
 * and drag pass through the two setters, so that the free axes and topSpin hold for them too. Spin
 * is in degrees here and in radians in Bullet.
 */
#include "engine/physics/rigid_body.h"

#include <algorithm>

#include <glm/trigonometric.hpp>

#include "engine/engine.h"
#include "engine/math/random.h"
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
    f("topSpin", topSpin);
}

void RigidBody::onEnable() { engine().physics.add(*this); }
void RigidBody::onDisable() { engine().physics.remove(*this); }

btRigidBody* RigidBody::bullet() const { return solid ? btRigidBody::upcast(solid->bullet.get()) : nullptr; }

Vector3 RigidBody::velocity() const { return bullet() ? fromBullet(bullet()->getLinearVelocity()) : restingVelocity; }
Vector3 RigidBody::angularVelocity() const {
    return bullet() ? glm::degrees(fromBullet(bullet()->getAngularVelocity())) : restingSpin;
}

void RigidBody::setVelocity(Vector3 velocity) {
    restingVelocity = velocity * freeMovement;
    if (bullet()) bullet()->setLinearVelocity(toBullet(restingVelocity));
}

void RigidBody::setAngularVelocity(Vector3 degrees) {
    restingSpin = degrees * freeRotation;
    // Scaling the whole vector keeps the axis: with a topSpin of 180, (0, 300, 400) becomes (0,
    // 108, 144).
    if (float speed = length(restingSpin); speed > topSpin) restingSpin *= topSpin / speed;
    if (bullet()) bullet()->setAngularVelocity(toBullet(glm::radians(restingSpin)));
}

static bool lasts(Push how) { return how == Push::Force || how == Push::Acceleration; }
static bool feelsMass(Push how) { return how == Push::Force || how == Push::Impulse; }

void RigidBody::push(Vector3 push, Push how) {
    if (kinematic) return;
    // These act over time and are spread over frames: a force of 10 on a mass of 2 adds 0.1 in a
    // frame of 0.02 seconds, an impulse of 10 adds 5 at once.
    if (lasts(how)) push *= float(Clock::frameSeconds);
    setVelocity(velocity() + (feelsMass(how) ? push / mass : push));
}

void RigidBody::twist(Vector3 torque, Push how) {
    if (kinematic) return;
    if (lasts(how)) torque *= float(Clock::frameSeconds);
    if (feelsMass(how)) {
        constexpr float ball = 0.4f;  // of radius 1, for what has no shape yet
        // Turns the torque into a change of spin in degrees, which the other kinds give directly.
        torque = glm::degrees(bullet() ? fromBullet(bullet()->getInvInertiaTensorWorld() * toBullet(torque))
                                       : torque / (ball * mass));
    }
    setAngularVelocity(angularVelocity() + torque);
}

void RigidBody::blast(float strength, Vector3 centre, float radius, Push how) {
    Vector3 way = transform().position() - centre;
    float away = length(way);
    if (away >= radius) return;
    // Fades evenly towards the edge: a strength of 10 with a radius of 5 is 6 at a distance of 2.
    // Right at the centre there is no direction, so a random one is taken.
    push((away > 0 ? way / away : Random::onSphere(1)) * strength * (1 - away / radius), how);
}

void RigidBody::beforeStep(float seconds) {
    Vector3 position = transform().position();
    if (kinematic) {
        // Bullet does not move a kinematic body, so its velocity comes from the way it went since
        // the last step.
        restingVelocity = (position - lastPosition) / seconds;
        restingSpin = {};
    } else {
        // Stops at 0, or a strong drag over a long step would turn the motion round.
        setVelocity(velocity() * std::max(0.f, 1 - drag * seconds));
        setAngularVelocity(angularVelocity() * std::max(0.f, 1 - angularDrag * seconds));
        // Physics::step has settled changes just before, which gives a running dynamic body its
        // Solid.
        solid->weigh();
    }
    // Taken after the drag, as the velocity with which the body goes into the step.
    velocityBefore = velocity();
    lastPosition = position;
}
