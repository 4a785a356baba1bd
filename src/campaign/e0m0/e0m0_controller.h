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
    /// The player's ship, whatever he has in his hangar, and its template.
    Ship frostfall;
    std::string frostfallPrefab;

    /// The kind of the seven missiles. They fly as the story wants it.
    std::string missile;
    Ship attacker, carrier;
    Handle<SceneObject> attackerSpawn, carrierSpawn;
    /// Below them stand the jammers, and the fleets as he first sees them.
    Ship jammer;
    Handle<SceneObject> jammerSpawns, enemyFleet, friendlyFleet;
    /// She has to be kept for so many seconds, and for two fewer with each mark of the Long Gun. Her place is measured
    /// from the player's ship.
    Ship designator;
    Handle<SceneObject> designatorSpawn, designatorSurroundings;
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
    /// The template of a cut-scene, with a stage of its own.
    Routine watch(std::string film);
    void speak(std::string id);
    void disablePausePhotoMode();
    Routine flash(float from, float to);
    /// In large letters, by turns with the text that is called "…_alt".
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
    /// What the player must not lose now.
    Handle<ShipController> guarded;
    int marks = 0;
};
