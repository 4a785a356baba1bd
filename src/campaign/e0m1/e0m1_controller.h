#pragma once

#include <memory>

#include "foundation/records/projectile.h"
#include "missions/frame/gauge.h"
#include "missions/frame/mission_helper_controller.h"

class Cutscene;
class FighterGroupController;
class PlayerUnit;
class ProjectileController;
struct MissileLaunch;

/// "A Small Lamp". Fletcher's people lie in wait for a freighter, and the player learns to command: to choose a unit,
/// to steer, to take the right missile, to send a squadron. The bait is a white lamp, which the player lights himself.
/// Then the Mews answer it, too.
class E0M1Controller : public MissionHelperController {
public:
    /// Where the player's ship lies in wait.
    Handle<SceneObject> playerSpawn;
    /// Where the squadron of Jette lies in wait.
    Handle<SceneObject> playerSpawn2;
    /// The two corners of the ambush.
    Handle<SceneObject> moveObjArea1, moveObjArea2;
    /// A button in the world, with the lamp below it.
    Handle<SceneObject> decoyBtn;
    Handle<SceneObject> traderSpawn, traderDestination, traderExit;
    /// Seconds until the freighter lifts.
    float traderEscapeTimer = 60;
    /// Where Jette waits while the others look at the cargo, clear of the freighter's hull.
    Handle<SceneObject> besideTrader;
    Handle<SceneObject> enemyLeaderSpawn;
    /// What is left of Jette's craft: a pod, and a lamp.
    Handle<SceneObject> pod;
    /// Where the player can lift.
    Handle<SceneObject> escapeObjective;
    /// What the Mews fire.
    Projectile areaAtkMsl;

    ShipController* traderShip() const { return trader.get(); }
    FighterGroupController* squadron() const { return jette.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e0m1_"; }
    Routine story() override;
    void onBattleDidEnd() override;

private:
    Routine lieInWait();
    Routine teachSteering();
    Routine enterMoveMode();
    Routine takeCorners();
    Routine takeCorner(Handle<SceneObject> corner);
    void showAmbush();
    void showProgress(int percent);
    Routine lightLamp();

    Routine watchTraderCome();
    Routine teachMissiles();
    Routine chooseWrench();
    bool isWrenchChosen() const;
    Routine reloadWrench();
    /// Waits until somebody has hurt the freighter. The unit of that number does not count.
    Routine traderIsHit(Number exceptBy = 0);
    Routine stopTrader();
    Routine traderLifts();
    void sendTraderAway();
    Routine loseTrader();
    Routine sendSquadron();
    Routine lookAtCargo();

    Routine ambush();
    Routine loseJette(Handle<Cutscene> cutscene);
    Routine fireAtJette(Handle<ShipController> craft);
    MissileLaunch aimedBy(const ShipController& enemy);
    Routine sendOthers();
    Routine escape();
    Routine callOut();
    Routine shellTheIce();

    Handle<ShipController> trader, vaal;
    Handle<FighterGroupController> jette;
    /// The missiles that are meant for Jette.
    std::vector<Handle<ProjectileController>> salvo;
    /// Shows how much of the ambush is laid.
    std::unique_ptr<Gauge> laid;
    bool isTraderStopped = false;
};
