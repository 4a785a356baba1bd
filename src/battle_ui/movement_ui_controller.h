#pragma once

#include <map>

#include "engine/interface/ui_controller.h"
#include "engine/time/tween.h"
#include "foundation/scenes/services.h"

class IceGrid;
class RingRenderer;
class PlayerUnit;
class WaypointCursorController;

struct MovementModel {
    bool isMoveMode = false;
    /// The list of missiles lies over the buttons.
    bool isPickerOpen = false;
    /// The key for waypoints is held: a click adds one to the way.
    bool isAddingWaypoints = false;
    /// A finger draws a way, and the unit flies it when the finger lets go.
    bool isDragging = false;
    /// The next click is for somebody who waits for a point of the ice.
    bool isAiming = false;
    /// What the player should click on then: a text.
    std::string aimHint;
    /// The left button of the mouse fires now.
    bool canFire = false;
    /// The right button of the mouse sends the selected unit somewhere now.
    bool canSteer = false;
    void fields(Fields& f) {
        f("isMoveMode", isMoveMode);
        f("isPickerOpen", isPickerOpen);
        f("isAddingWaypoints", isAddingWaypoints);
        f("isDragging", isDragging);
        f("isAiming", isAiming);
        f("aimHint", aimHint);
        f("canFire", canFire);
        f("canSteer", canSteer);
    }
};

/// The buttons of the two modes, and the player's hand on every order to move: it answers him with a sound and a mark
/// on the ice. What an order does is told by PlayerCommand.
///
/// It also draws on the ice: the ways that the player's units have before them, the one that a finger is drawing, and
/// in move mode the chart, with a grid, the edge of the field and the reach of their guns, or of all guns for whoever
/// has `fullMapInfo`. All of that stays when the buttons are hidden, and goes only with everything else that is drawn
/// on the ice, as in a cut-scene.
class MovementUIController : public UIController<MovementModel>, public SceneService<MovementUIController> {
public:
    MovementUIController();

    /// Changes the mode as the button of the other one does, if the player could press that.
    void onMoveButtonKeyPressed();
    void onMultiWaypointButtonPressed(bool isHeld) { model.isAddingWaypoints = isHeld; }

    /// Sends the selected unit to a waypoint: a single one instead of its way, any other at the end of it.
    void setWaypoint(Vector3 point, bool isSingle);
    void setWaypoint(PlayerUnit& unit, Vector3 point, bool isSingle = true);
    /// The player has pressed the arrow to a place: the selected unit goes there, and in move mode the camera, too.
    void onOffscreenIndicatorPressed(Vector3 location);

    // A finger takes hold of a unit and draws a line. Where it lets go, the unit is sent.
    void beginDrag(PlayerUnit& unit);
    void dragTo(Vector3 point) { dragEnd = point; }
    void endDrag();
    void cancelDrag();
    PlayerUnit* draggedUnit() const;

    Handle<IceGrid> moveModeOverlay;
    /// The edge of the field: seen in move mode, and for a while when the player tries to cross it.
    Handle<RingRenderer> maxRadiusRing;
    Handle<WaypointCursorController> dragLine;

    void fields(Fields& f) override;
    void onStart() override;
    void onLateFrame(float seconds) override;

private:
    /// The edge of the field lights up for a while.
    void showMaxRadius() { lastAtEdge = clock().gameSeconds; }
    void pressModeButton(bool isMoveMode);
    void onMovementModeChanged(bool isMoveMode);
    void updateLegend();
    void showWays();
    void showChart();
    void showEdge();

    /// The ways that are drawn, by the numbers of their units.
    std::map<Number, Handle<WaypointCursorController>> ways;
    Handle<PlayerUnit> dragged;
    std::optional<Vector3> dragEnd;
    std::optional<double> lastAtEdge;
    bool isChartShown = false;
    Tween overlayFlicker;
};
