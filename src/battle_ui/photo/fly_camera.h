#pragma once

#include "engine/scene/component.h"

/// While this is on, the main camera belongs to nobody and flies freely, also while the battle stands still: by keys,
/// and by whatever else calls it. Afterwards it is back where it was.
class FlyCamera : public Component {
public:
    /// Units a second, and the degrees that keys turn it in a second.
    float moveSpeed = 100;
    /// Degrees a second for each unit of a look.
    float mouseSensitivity = 0.25f;
    /// Degrees a second for each unit of a tilt.
    float twistSpeed = 10;

    /// How much the keys that tilt it count.
    float rollSensitivity = 1;
    /// How much the keys that lift it count.
    float elevationSensitivity = 1;

    /// In flight mode, `moveSpeed` and `mouseSensitivity` are multiplied by these.
    float moveSpeedFlightMultiplier = 0.1f, mouseSensitivityFlightMultiplier = 0.01f;
    /// For those who film: the camera keeps what speed it has, and looks where the mouse goes, whose pointer is hidden.
    bool isFlightMode = false;

    std::string keyForward = "flyForward", keyStrafeLeft = "flyLeft", keyBack = "flyBack", keyStrafeRight = "flyRight";
    std::string keyRollCounterClockwise = "tiltLeft", keyRollClockwise = "tiltRight", keyElevateUp = "flyUp",
                keyElevateDown = "flyDown";
    std::string keyLookUp = "up", keyLookDown = "down", keyLookLeft = "left", keyLookRight = "right";

    // Each for one frame.

    /// Turns it up and down around its own x, and to the sides around its own y.
    void updateRotation(float x, float y);
    void updateRoll(float value);
    void updateElevation(float value);
    /// Moves it to the right and ahead. Only the signs count, so a stick that is hardly moved flies as fast.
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
    /// What the camera moves in a frame, in flight mode.
    Vector3 drift;
};
