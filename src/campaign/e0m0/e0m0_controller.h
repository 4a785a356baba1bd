#pragma once

#include "combat/battle_camera_service.h"
#include "foundation/records/ship.h"
#include "missions/frame/mission_helper_controller.h"

class ProjectileController;

/// "Orvik", the first battle of a new player. He commands *Frostfall*, and learns one thing after the other: to steer,
/// while seven slow missiles come for his crippled ship; to fire, beside a carrier that is being finished; to send
/// squadrons, at the jammers; to lay the Long Gun by hand; and to call support, while *Clear Bright* solves the last
/// shot. Every order is reasonable. Nobody wins.
class E0M0Controller : public MissionHelperController {
public:
    /// The player's ship, whatever he has in his hangar.
    Ship frostfall;
    /// The template of the player's ship.
    std::string frostfallPrefab;

    /// The kind of the seven missiles. They fly as the story wants it.
    std::string missile;
    Ship attacker, carrier;
    Handle<SceneObject> attackerSpawn, carrierSpawn;
    Ship jammer;
    /// Below it are the places of the jammers.
    Handle<SceneObject> jammerSpawns;
    /// Below them are the places of the fleets, as the player first sees them.
    Handle<SceneObject> enemyFleet, friendlyFleet;
    Ship designator;
    /// Where the designator waits, measured from the player's ship.
    Handle<SceneObject> designatorSpawn;
    /// Below it are the places around the designator at which enemies come down.
    Handle<SceneObject> designatorSurroundings;
    /// Seconds for which the designator has to be kept. Each mark of the Long Gun takes off two.
    float designatorSeconds = 150;

    std::vector<ProjectileController*> missiles() const;
    ShipController* guardedShip() const { return guarded.get(); }
    std::vector<ShipController*> jammers() const;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e0m0_"; }
    void initPlayerPosition() override;
    Routine story() override;

private:
    /// Plays a film: the template of a cut-scene, with a stage of its own.
    Routine watch(std::string film);
    void speak(std::string id);
    void disablePausePhotoMode();
    Routine flash(float from, float to);
    /// Calls out a text in large letters, by turns with the text that is called "…_alt".
    Routine callOut(std::string id);

    Routine interceptMissiles();
    Routine sayWhatIsComing();
    Routine learnToSteer();
    void launchMissiles();
    Routine followMissiles();

    Routine saveCarrier();
    Routine teachToFire();

    Routine destroyJammers();
    void placeJammers();
    std::vector<BattleCameraService::CutsceneTarget> gatherFleets();
    Routine flyOverFleets();
    void guardJammers();
    void lightJammers(bool isActive);
    void callSquadrons();

    Routine fireLongGun();

    Routine guardDesignator();
    Routine welcomeDesignator();
    Routine teachSupport();
    Routine argue();
    Routine promiseSuccess();

    bool isGuardedLost() const;
    Routine loseGuarded();

    std::vector<Handle<ProjectileController>> launched;
    std::vector<Handle<ShipController>> lamps;
    /// The ship that the player must not lose now.
    Handle<ShipController> guarded;
    int marks = 0;
};
