#pragma once

#include "engine/scene/component.h"
#include "foundation/motion/transform_axis.h"

/// Spins around one of its own axes.
class TransformRotator : public Component {
public:
    TransformAxis axis = TransformAxis::Y;
    /// Degrees a second.
    float speed = 0;
    bool useUnscaledTime = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
};

/// Keeps its angles, or one of them, whatever turns it.
class TransformRotationSetter : public Component {
public:
    /// Pitch, yaw and roll in degrees.
    Vector3 rotation;
    TransformAxis axis = TransformAxis::All;
    bool useLocal = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
};

/// Sends a body tumbling each time it appears: debris, loot.
/// Nothing in the game uses it at present.
class RigidbodySpinner : public Component {
public:
    Vector3 torque;
    /// Heavy bodies spin slower.
    bool useMass = false;
    /// The body comes to rest again.
    bool useDrag = false;

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;
    void onDisable() override;

private:
    void rest();
    Handle<class RigidBody> body;
};

/// Wanders about on the plane: another speed and another heading every few seconds.
/// Nothing in the game uses it at present.
class MoveRandom : public Component {
public:
    float minSpeed = 1, maxSpeed = 5;
    /// Degrees, to either side.
    float maxYawAngle = 90;
    float yawDamping = 5, speedSmoothTime = 1;
    /// Seconds from one change to the next.
    float minChangeInterval = 1.5f, maxChangeInterval = 4;

    void fields(Fields& f) override;
    void onEnable() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    Routine wander();

    Routine wandering;
    float targetSpeed = 0, currentSpeed = 0, acceleration = 0;
    Quaternion heading;
};
