#pragma once

#include <vector>

#include "engine/base/holds.h"
#include "engine/cameras/view.h"
#include "engine/time/tween.h"

class Engine;
class SceneObject;
class VirtualCamera;

/// What the player looks through. There is one main camera for all scenes; the virtual cameras of the scene move it: it
/// shows what the one sees that was switched on last, and glides there from wherever it is. It runs without a screen,
/// too, because rules ask what can be seen.
class Cameras {
public:
    explicit Cameras(Engine& engine) : engine(engine) {}

    /// What the player sees. While a picture is drawn, this is on the way between two frames like everything in it.
    View view() const;

    /// The object that carries the eye, and whatever belongs to it. It outlives a change of scene.
    SceneObject& main();
    float degreesHigh = 50;
    /// The size of the picture in pixels. The application sets it.
    Vector2 size{1280, 720};

    /// While anybody holds this, the main camera is free: whoever holds it moves `main()`. Afterwards it glides back.
    Holds released;
    /// While held, cameras go by the real clock and move on when the battle stands still.
    Holds realTime;

    /// The virtual camera whose picture is shown, or glided to. Null when none is switched on.
    VirtualCamera* live() const;
    bool blending() const;
    /// Seconds that it takes from one camera to the next while nobody holds `blendSeconds`; 0 cuts.
    float normalBlendSeconds = 0.75f;
    /// Whoever holds this asks for other seconds. The newest request counts.
    Holds blendSeconds;
    Curve blendCurve = Curve::CubicInOut;

    // For virtual cameras and the frame loop.
    /// A virtual camera was switched on. One that was off for a moment only is looked through anew, too.
    void switchedOn(const VirtualCamera& camera);
    /// Moves the main camera, after all motion of a frame.
    void update();

private:
    void beginBlend(const VirtualCamera& next);
    void move(VirtualCamera& camera, float seconds, bool fresh);
    Quaternion tremble(const VirtualCamera& camera, float seconds);

    Engine& engine;
    Handle<SceneObject> eye;
    /// The virtual cameras that were switched on, the newest last. Some may be off again, or gone.
    std::vector<Handle<VirtualCamera>> onceOn;

    Handle<VirtualCamera> shown;
    Number shownScene = 0;
    /// What the eye saw when the blend began. The place rolls on a little, so that nothing stops dead.
    struct {
        Vector3 position, speed;
        Quaternion rotation;
        float degreesHigh = 0;
    } start;
    float passed = 0, length = 0;  // of the blend, in seconds
    Vector3 speed;
    double noise = 0;
    /// `degreesHigh` at the end of this frame and of the one before, for pictures in between.
    float degreesNow = 50, degreesBefore = 50;
};
