#pragma once

#include "engine/scene/component.h"
#include "foundation/timing/update_mode.h"

/// Ends its object after a time: marks, hazards, wreckage, shots. Time passes only while it is active. Code that uses
/// the object anew, or places a mark again, starts the count again with `reset`.
class DestroyByTime : public Component {
public:
    /// Seconds until the time is up.
    float maxLifeTime = 0;
    bool useUnscaledTime = false;
    /// Only tells that the time is up, keeps the object, and counts again.
    bool callbackOnly = false;
    /// The hook in which time is counted.
    UpdateMode updateMode = UpdateMode::Frame;

    void reset() { lifeTime = 0; }
    /// Seconds since the count began.
    double age() const { return lifeTime; }

    Event<> onDestroyByTime;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onLateFrame(float seconds) override;
    void onPhysicsStep(float seconds) override;

private:
    void count(double seconds);

    double lifeTime = 0;
};
