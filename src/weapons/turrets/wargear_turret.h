#pragma once

#include "engine/scene/component.h"

/// Makes a gun look at something, base and barrels, while its own crew rests. It fires at nobody.
class WargearTurret : public Component {
public:
    Handle<SceneObject> target;
    bool enableYaw = true, enablePitch = true;
    /// Degrees a second, at most.
    float yawSpeed = 10, pitchSpeed = 10;
    /// About how many seconds it needs to point at its target.
    float dampSpeed = 0.1f;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    /// The gun is as it was.
    void onDisable() override;

private:
    /// In degrees, from the front of the mount.
    Vector3 angles;
    float yawVelocity = 0, pitchVelocity = 0;
};
