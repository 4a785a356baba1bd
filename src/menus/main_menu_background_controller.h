#pragma once

#include "engine/scene/component.h"

/// The radar behind the main menu. With each sweep a few markers ping somewhere else on it, and show what they have
/// found a moment later.
class MainMenuBackgroundController : public Component {
public:
    /// The template of a marker. Its children are what it finds.
    std::string marker;
    /// How many markers ping with a sweep: a number between these is drawn, and rounded up.
    float minMarkerCount = 1, maxMarkerCount = 5;
    /// Shown together with the first markers.
    Handle<SceneObject> sweepArea;
    /// Markers stand between these distances from the middle, where the ships would hide them.
    float excludeRadius = 0, sweepRadius = 1;
    /// Seconds before the first sweep.
    float startDelay = 1;
    /// Seconds from one sweep to the next.
    float sweepInterval = 4;

    void fields(Fields& f) override;
    void onStart() override { watch(); }

private:
    Routine watch();
    Routine ping(Handle<SceneObject> instance);
};
