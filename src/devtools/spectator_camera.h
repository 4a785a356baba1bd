#pragma once

#include "engine/scene/component.h"

/// The spectator's eye in the proving ground. It flies round a ship, or free over the battlefield; left alone, it
/// wanders slowly and goes on to another ship when that one is gone.
///
/// W A S D or a drag with the left button: move; right button: turn; wheel or two fingers: nearer and farther; Tab: the
/// next ship.
class SpectatorCamera : public Component {
public:
    /// Degrees around what it looks at.
    float yaw = 0, pitch = 25;
    /// Units from what it looks at.
    float distance = 60;
    /// Moves by itself when nobody touches it.
    bool wanders = true;

    void fields(Fields& f) override;
    void onStart() override { followNext(); }
    void onFrame(float seconds) override;

    /// Null while it flies free.
    Handle<SceneObject> followed;

private:
    void steer();
    void followNext();

    Vector3 middle, speed;
    float untouched = 0;
};
