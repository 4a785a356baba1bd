#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/mission_helper_controller.h"

class Cutscene;
class PickupController;
class SolarFlareHazardController;
class TrapController;

/// "Flare Weather". The ship is out of fuel, and the cell that it needs lies in a belt that the sun burns. A burst has
/// just blinded it, and a wall of fire comes after it. On the way a freighter leads it past a rock that is a mine: now
/// there is a boat in a minefield, and the mines are awake. Whoever has the cell may go.
class E1M2Controller : public MissionHelperController {
public:
    /// Where the fire begins.
    Handle<SceneObject> deathWallStart;
    /// How many times faster than elsewhere the fire comes.
    float deathWallHaste = 1;
    /// The fuel cell.
    Handle<SceneObject> energyPickup;
    /// The place at which the freighter shows its lamp.
    Handle<SceneObject> freighterTrigger;
    std::optional<Ship> freighter;
    /// The freighter goes from the one to the other.
    Handle<SceneObject> freighterSpawn, freighterWaypoint;
    /// The mine beside the freighter's way.
    Handle<SceneObject> cutsceneMine;
    std::optional<Ship> miner;
    /// Where miners lie until the freighter comes.
    Handle<SceneObject> minerSpawns;
    /// To where the miners leave.
    Handle<SceneObject> minerWaypoint;
    /// To where the freighter's boat drifts.
    Handle<SceneObject> podWaypoint;
    /// The mines among which the boat drifts.
    Handle<SceneObject> minefield;
    /// The template of what marks the boat.
    std::string podMarker;

    PickupController* escapePod() const { return boat.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e1m2_"; }
    Routine story() override;

private:
    Routine briefing();
    void burst();
    static void showShip(Cutscene& cutscene);
    void lookBack(Cutscene& cutscene);
    Routine awaitFuelCell();
    void chase();

    Routine loseFreighter();
    Routine followFreighter(Handle<Cutscene> cutscene);
    Routine springMine(Handle<Cutscene> cutscene);
    void launchPod(ShipController& pod);
    Routine rescue();
    bool isBoatOutThere() const;
    void armMines(bool isArmed);
    void thinMinefield();
    void showObjectives();

    static constexpr double burstSeconds = 2, longestBlast = 10;

    Handle<SolarFlareHazardController> fire;
    Routine chasing;
    Handle<ShipController> guide;
    std::vector<Handle<ShipController>> miners;
    /// All mines that there were at first, the one beside the freighter's way included.
    std::vector<Handle<TrapController>> mines;
    Handle<PickupController> boat;
    bool hasCell = false, didRescueEscapePod = false;
};
