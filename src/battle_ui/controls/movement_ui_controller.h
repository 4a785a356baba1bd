#pragma once

#include <map>
#include <span>

#include "engine/interface/ui_controller.h"
#include "engine/time/tween.h"

class IceGrid;
class RingRenderer;
class PlayerUnit;
class WaypointCursorController;

struct MovementModel {
    bool isMoveMode = false;
    /// The key for it is held: a click adds to the way.
    bool isAddingWaypoints = false;
    void fields(Fields& f) {
        f("isMoveMode", isMoveMode);
        f("isAddingWaypoints", isAddingWaypoints);
    }
};

/// The door for every order to move that the player gives, and the two modes of the battle's screen. In shoot mode the
/// camera follows the fight. In move mode the ice is a chart: it shows a grid, the edge of the field and where the guns
/// reach.
///
/// It also draws the ways that the player's units have before them, and the one that a finger is drawing.
class MovementUIController : public UIController<MovementModel> {
public:
    MovementUIController();

    bool isInMovementMode() const { return model.isMoveMode; }
    /// Nothing while the camera glides to or from a cut-scene. The event comes also when the mode stays the same.
    void setMovementMode(bool isMoveMode);
    Event<bool> onMovementModeChanged;
    /// As the button of the other mode does, if the player could press it.
    void onMoveButtonKeyPressed();
    void onMultiWaypointButtonPressed(bool isHeld) { model.isAddingWaypoints = isHeld; }

    /// While anybody holds this, every order is refused; so are those to a unit whose steering is off.
    Holds ordersOff;
    bool takesOrders(const PlayerUnit& unit) const;
    /// For the selected unit: instead of its way, or at the end of it.
    void setWaypoint(Vector3 point, bool isSingle);
    void setSingleWaypoint(Vector3 point, PlayerUnit& unit);
    /// Nothing for a unit that has the most already.
    void addMultiWaypoint(Vector3 point, PlayerUnit& unit);
    static constexpr size_t maxMultiWaypointCount = 20;
    /// The player has pressed the arrow to a place: the selected unit goes there, and in move mode the camera, too.
    void onOffscreenIndicatorPressed(Vector3 location);
    /// All units stop.
    void clearAllWayPoints();

    // A finger takes hold of a unit and draws a line. Where it lets go, the unit is sent.
    void beginDrag(PlayerUnit& unit);
    void dragTo(Vector3 point) { dragEnd = point; }
    void endDrag();
    void cancelDrag();
    PlayerUnit* draggedUnit() const;

    /// Each waypoint lies at some height between these, so that ships pass over one another.
    float randomElevationMin = 0, randomElevationMax = 10;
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
    void order(PlayerUnit& unit, std::span<const Vector3> before, Vector3 point);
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
