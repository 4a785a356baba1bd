#pragma once

#include "combat/player_command.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

/// The battle with mouse and keyboard. The left button fires and the right one steers, with Shift from waypoint to
/// waypoint. The middle button picks a target; the wheel zooms. In move mode, a drag with the left or the middle button
/// pulls the ice along, and the arrows and the edges of the screen move it, too. The pointer shows what it would do.
///
/// A key that only presses one button stands at that button, in its template. On a touchscreen only the pause key
/// works, which is the way back there: see TouchInputController.
class KBMInputController : public Component, public SceneService<KBMInputController> {
public:
    /// How fast arrows and edges pan: heights of the screen in a second.
    float nonDragPanSpeed = 1;
    /// While anybody holds this, the edges of the screen do not pan.
    Holds edgePanOff;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    /// The left button on the ice of move mode, from going down to being let go.
    struct ChartPress {
        Vector3 point;
        Vector2 pixel;
        /// It pulls the ice along, and is no click any more.
        bool isPull = false;
    };

    /// The key closes what is open, one thing each time, before it pauses.
    void onPauseKeyPressed();
    void readKeys();
    void readMouse();
    void readLeftButton(std::optional<Vector3> point);
    void endChartPress();
    void turnWheel(float notches);
    void panAtScreenEdge();
    void pan(Vector2 direction);
    void showPointer();
    PointerType pointerType() const;

    std::optional<ChartPress> chartPress;
    /// Until it has moved, nobody knows where the pointer is. One that rests where it has just pressed an arrow at the
    /// edge does not pan away from the place to which that led.
    bool hasPointerMoved = false;
    /// The look of the pointer while it pans.
    std::string panLook;
    /// Until when the pointer keeps that look, in real seconds.
    double panLookUntil = 0;
};
