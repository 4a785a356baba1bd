#pragma once

#include "engine/scene/component.h"

class ShipController;
class VirtualCamera;

/// The ways to look at the ship in the hangar. Each is a camera below this object, of that name.
NAMED_ENUM(HangarView, Normal, Upgrades, NameEdit, Manual, TurretOverview, TurretFocus, TurretKillbox);

/// Shows the ship from where the player needs to see it now, and lets him walk around it with the mouse or his fingers.
/// The cameras' own angles come with the scene; how far away they stand depends on the ship.
class HangarCameraController : public Component {
public:
    void setup(ShipController& ship);
    /// Glides to that view. To a gun and from there it cuts: on the way it would go through the hull.
    void switchTo(HangarView view);
    HangarView view() const { return live; }
    /// Both views of a gun look at this mount from now on.
    void focusOn(const SceneObject& mount);

    /// How near the views of the whole ship are, from 0 for the farthest to 1 for the nearest.
    float zoom() const { return nearness; }
    void setZoom(float value);

    float dragSensitivity = 1, pinchZoomSensitivity = 1, mouseScrollSensitivity = 1;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    VirtualCamera& camera(HangarView view) const;
    bool isWholeShip() const { return live == HangarView::Manual || live == HangarView::TurretOverview; }
    /// Comes nearer when the value is positive.
    void handleZoom(float value);
    void orbit(Vector2 way);
    void place();

    Handle<ShipController> ship;
    HangarView live = HangarView::Normal;
    /// How much room the ship takes around its middle.
    float radius = 15;
    float nearness = 0.5f;
    /// How far the view of a gun is from it.
    float focusDistance = 0;
    /// How far from the hull the player reads the name on it.
    float nameDistance = 0;
};
