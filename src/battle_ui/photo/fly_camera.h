#pragma once

#include "engine/scene/component.h"

/// While this is on, the main camera belongs to nobody and flies freely, also while the battle stands still: by keys,
/// and by whatever else calls it. Afterwards it is back where it was.
class FlyCamera : public Component {
public:
    /// Units and degrees a second.
    float moveSpeed = 100;
    /// Degrees a second for each unit of what turns it: a look, a tilt.
    float mouseSensitivity = 0.25f, twistSpeed = 10;

    /// Of the keys that tilt and lift it.
    float rollSensitivity = 1, elevationSensitivity = 1;

    /// For those who film: it keeps what speed it has, and looks where the mouse goes, whose pointer is hidden. Both
    /// are so much slower then.
    float moveSpeedFlightMultiplier = 0.1f, mouseSensitivityFlightMultiplier = 0.01f;
    bool isFlightMode = false;

    std::string keyForward = "flyForward", keyStrafeLeft = "flyLeft", keyBack = "flyBack", keyStrafeRight = "flyRight";
    std::string keyRollCounterClockwise = "tiltLeft", keyRollClockwise = "tiltRight", keyElevateUp = "flyUp",
                keyElevateDown = "flyDown";
    std::string keyLookUp = "up", keyLookDown = "down", keyLookLeft = "left", keyLookRight = "right";

    // Each for one frame.

    /// Up and down around its own x, and to the sides around its own y.
    void updateRotation(float x, float y);
    void updateRoll(float value);
    void updateElevation(float value);
    /// To the right and ahead; only the signs count, so a stick that is hardly moved flies as fast.
    void updatePosition(float x, float y);

    void fields(Fields& f) override;
    void onEnable() override;
    void onFrame(float seconds) override;
    void onLateFrame(float seconds) override;
    void onDisable() override;

private:
    Transform& eye() const;
    float speed() const { return moveSpeed * (isFlightMode ? moveSpeedFlightMultiplier : 1); }
    /// 1, -1, or 0 when both or none are held.
    float held(const std::string& plus, const std::string& minus) const;
    void move(Vector3 way);
    void turn(Vector3 axis, float degrees);

    Pose before;
    /// In flight mode, what it moves in a frame.
    Vector3 drift;
};
