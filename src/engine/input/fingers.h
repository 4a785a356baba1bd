#pragma once

#include <vector>

#include "engine/input/input_event.h"
#include "engine/time/event.h"

/// A finger on the screen. Places are in pixels from the top left. Distances are in units of which the picture is 720
/// high, so that a gesture is the same on every screen.
struct Finger {
    /// The number of this touch, never used again.
    int number = 0;
    /// What the device calls the finger.
    int64_t device = 0;
    Vector2 position, lastPosition;
    Vector2 moved, movedSinceDown;
    /// Seconds of real time since it touched the screen.
    float age = 0;
    bool overInterface = false, startedOverInterface = false;
    /// It leaves the screen in this frame, and is gone in the next.
    bool lifted = false;
};

/// The touches of this frame, and the gestures that they make.
class Fingers {
public:
    const std::vector<Finger>& all() const { return touches; }
    /// Null when it is no longer there.
    const Finger* find(int number) const;

    /// How many times farther apart the first two fingers are than in the last frame; 1 without two.
    float spread() const;
    /// By how many degrees the first two fingers have turned since the last frame, clockwise.
    float twist() const;

    /// In every frame, for each finger on the screen.
    Event<const Finger&> touching;
    Event<const Finger&> lifted;
    /// After `lifted`, when the finger was there for a moment only, and stayed in its place.
    Event<const Finger&> tapped;
    /// After `lifted`, when the finger was there for a moment only, and flicked over the screen.
    Event<const Finger&> swiped;

    // For Input.
    void beginFrame(float seconds);
    void handle(const InputEvent& event, bool overInterface, float unitsPerPixel);
    void raiseEvents();

private:
    std::vector<Finger> touches;
    int count = 0;
};
