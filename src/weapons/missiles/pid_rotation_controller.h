#pragma once

#include <array>

#include "engine/scene/component.h"

/// Answers an error with a correction: by how large it is, how long it has lasted, and how fast it changes.
class PIDController {
public:
    float Kp = 1, Ki = 0, Kd = 0.2f;

    float GetOutput(float currentError, float seconds);

private:
    float integral = 0, previousError = 0;
};

/// A missile whose helmsman turns the rudder too late and too far: it swings from side to side on its way. He does so
/// only where somebody sees it, and leaves the last stretch to a steadier hand.
class PIDRotationController : public Component {
public:
    /// Units from the missile's point at which it stops, for good.
    float autoDisableDistance = 15;
    /// Radians a second, at most.
    float maxAngularVelocity = 20;
    /// How much each part of the correction counts: see PIDController.
    float p = 1, i = 0, d = 0.2f;

    /// One step towards a point, on whose way the missile could turn by so many degrees now. False when it flies
    /// without him.
    bool rotateToTarget(Vector3 point, float mostDegrees, float seconds);

    void fields(Fields& f) override;

private:
    bool isActive = true;
    std::array<PIDController, 3> axes;
    /// Around its own axes, in radians a second.
    Vector3 spin;
};
