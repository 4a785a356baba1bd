#pragma once

#include "combat/cutscene.h"
#include "foundation/records/projectile.h"
#include "missions/frame/mission_helper_controller.h"

/// "Light Feet". The hold is empty and the hull is not whole: the player mends his rooms, wakes old drones from a
/// wreck, and settles the Mews' bill. Then the Watch drops down for him, and nobody gets away from her: whoever gives
/// up is taken at once, whoever fights a little later. That is how this mission is won.
class E0M2Controller : public MissionHelperController {
public:
    /// The two wrecks: the player has to come near one of them.
    Handle<SceneObject> salvageObjective1, salvageObjective2;
    /// A button in the world at each wreck, with the drones that sleep there.
    Handle<SceneObject> salvageDroneBtn1, salvageDroneBtn2;
    /// Where the player's ship lies when he sees the Mews come.
    Handle<SceneObject> mercCutscenePlayerPos;
    /// What the cutter fires at those who try to leave.
    Projectile antiEscapeMissile;
    /// Seconds for which anybody can hold out against the cutter.
    float combat2TimeLimit = 90;

    ShipController* mercLeaderInstance() const { return leader.get(); }
    ShipController* borderPatrolEnemyInstance() const { return cutter.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e0m2_"; }
    void initPlayerPosition() override {}
    Routine story() override;

private:
    Routine mendRooms();
    Routine findWreck();
    Routine wakeDrones();
    Routine offerDrones(Handle<SceneObject> button);
    Routine nameWrecks();

    Routine warn();
    Routine meetMews();
    Routine countDown(std::string title, float seconds);
    Routine showMews();
    Routine fightMews();
    Routine letLeaderFlee();
    Wait areMewsGone();
    Routine chargeModules();
    Routine teachModules();
    void showModules(bool isShown);
    void toggleGas(bool isThere);

    Routine warmKeel();
    Routine meetCutter();
    void showCutter(Cutscene& cutscene) const;
    Routine resist();
    Routine tellOdds();
    void ceaseFire();
    void bindToCutter();
    Routine beTaken();

    Handle<ShipController> leader, cutter;
    Routine flight;
    /// The picture over which the results come.
    std::unique_ptr<Shot> lastPicture;
};
