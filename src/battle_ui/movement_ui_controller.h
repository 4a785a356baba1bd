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
    /// The key for it is held: a click adds to the way.
    bool isAddingWaypoints = false;
    /// A finger draws a way, and the unit flies it when he lets go.
    bool isDragging = false;
    /// The next click is for somebody who waits for a point of the ice.
    bool isAiming = false;
    /// What he should click on: a text.
    std::string aimHint;
    /// What the buttons of the mouse do now.
    bool canFire = false, canSteer = false;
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

    /// As the button of the other mode does, if the player could press it.
    void onMoveButtonKeyPressed();
    void onMultiWaypointButtonPressed(bool isHeld) { model.isAddingWaypoints = isHeld; }

    /// For the selected unit: instead of its way, or at the end of it.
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

    /// By the numbers of the units.
    std::map<Number, Handle<WaypointCursorController>> ways;
    Handle<PlayerUnit> dragged;
    std::optional<Vector3> dragEnd;
    std::optional<double> lastAtEdge;
    bool isChartShown = false;
    Tween overlayFlicker;
};
