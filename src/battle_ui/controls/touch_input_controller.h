#pragma once

#include "engine/scene/component.h"
#include "engine/time/event.h"

class PlayerUnit;
struct Finger;

NAMED_ENUM(SwipeDirection, Left, Right);

/// The battle on a touchscreen. A tap fires, or sends a squadron at an enemy, or in move mode sends the selected unit
/// there or selects another one; but first it is for whoever waits for a point. A finger that lands on one of the
/// player's units, or on its row in the list, draws the way for it; anywhere else it pulls the ice of move mode along,
/// and when it rests on an enemy, that becomes the target. Two fingers zoom, and then neither gives an order. One that
/// rests on a button leaves the ice to the other hand.
///
/// With mouse and keyboard it does nothing: see KBMInputController.
class TouchInputController : public Component {
public:
    /// Seconds: a shorter touch is a tap, and a longer one begins to lock.
    float holdStartTime = 0.25f;
    /// Seconds after which the lock is done.
    float holdEndTime = 1;
    /// How far a finger may move and still tap, in the units of Finger.
    float tapMaxDist = 16;
    /// How far a finger may be from where it came down and still hold, in the units of Finger.
    float holdMaxDist = 50;
    float pinchZoomMultiplier = 60;
    /// A finger has flicked over the ice, in shoot mode.
    Event<SwipeDirection> onSwipeGesture;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override { dropGesture(); }

private:
    enum class Kind { Pan, DragUnit, DragRow };
    /// What the one finger does, from touching down to being lifted.
    struct Gesture {
        int finger;
        Kind kind;
        bool mayHold;
        /// How far from where it came down it has been on the ice, in the units of Finger.
        float strayed = 0;
    };

    bool isInPlay(const Finger& finger) const;
    void begin(const Finger& finger);
    void follow(const Finger& finger);
    bool isInPlace(const Finger& finger) const;
    void hold(const Finger& finger, std::optional<Vector3> point);
    void lift(const Finger& finger, bool isAlone);
    void tap(Vector2 pixel);
    PlayerUnit* anotherUnit() const;
    void attack(Vector2 pixel);
    bool isDrag(const Finger& finger) const;
    void endHold();
    void dropGesture();
    void swipe(const Finger& finger);

    std::optional<Gesture> gesture;
    /// Seconds of real time at which a tap in move mode has selected a unit.
    double lastSelection = 0;
};
