#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/mission_helper_controller.h"

class PickupController;
class TrapController;

/// "Flare Weather". The ship is out of fuel, and the cell that it needs lies in a belt that the sun burns. A burst has
/// just blinded it, and a wall of fire comes after it. On the way a freighter leads it past a rock that is a mine: now
/// there is a boat in a minefield, and the mines are awake. Whoever has the cell may go.
class E1M2Controller : public MissionHelperController {
public:
    /// Where the fire begins.
    Handle<SceneObject> deathWallStart;
    /// The fuel cell, and the place at which the freighter shows its lamp.
    Handle<SceneObject> energyPickup, freighterTrigger;
    std::optional<Ship> freighter;
    Handle<SceneObject> freighterSpawn, cutsceneMine, podWaypoint;
    /// The template of its boat, of what marks it, and the field that it drifts into.
    std::string pod, podMarker;
    Handle<SceneObject> minefield;

    PickupController* escapePod() const { return boat.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e1m2_"; }
    Routine story() override;

private:
    Routine briefing();
    void burst();
    Routine awaitFuelCell();

    Routine loseTheFreighter();
    Routine followTheFreighter();
    Routine rescue();
    void launchPod();
    void armMines(bool isArmed);
    void thinMinefield();
    std::vector<TrapController*> mines() const;
    void showObjectives();

    Handle<ShipController> guide;
    Handle<PickupController> boat;
    bool hasCell = false, didRescueEscapePod = false;
};
