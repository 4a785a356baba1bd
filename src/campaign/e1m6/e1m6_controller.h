#pragma once

#include "combat/battle_camera_service.h"
#include "foundation/records/projectile.h"
#include "missions/frame/mission_helper_controller.h"

class Cutscene;

/// "Stand the Lamp". For one night whoever has a claim may come, and Maxim comes. He cannot be beaten: he hits harder
/// the longer it takes, and before he sinks he ends it with a blow that nobody survives. Three boats leave the wreck,
/// and somebody counts them.
class E1M6Controller : public MissionHelperController {
public:
    Handle<SceneObject> bossSpawn, shuttle, cutsceneMine;
    /// The white lamp, which the player lights.
    Handle<SceneObject> lamp;
    /// The house under the lamp.
    Handle<SceneObject> lamphouse;
    /// The ring on the ice beside the lamp, where the player is to wait for the blow.
    Handle<SceneObject> vigil;
    /// The mines. They sleep until the fight begins.
    Handle<SceneObject> minefield;
    /// Seconds from Maxim's decision to the blow.
    float nukeCountdown = 30;
    /// The blow.
    Projectile nuke;
    /// What Maxim answers with when the player wants to leave.
    Projectile antiEscapeMissile;
    /// The template of the pickup that Maxim drops when he leaks.
    std::string repairPickup;

    ShipController* boss() const { return maxim.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e1m6_"; }
    Routine story() override;

private:
    void launchBoats(const std::vector<ShipController*>& pods);
    Routine meet();
    Routine awaitHim(Handle<Cutscene> cutscene);
    Routine parley(Handle<Cutscene> cutscene);
    Routine lightTheLamp();
    Routine letHimIn();
    void spawnEnemies();
    Routine sendTheBoat();

    /// What happens to Maxim in the fight, each once, in this order.
    Routine fight();
    Wait taunt(const std::string& line);
    Routine buffEnemyBoss();
    void buffEnemyBossDefense();
    Routine buffEnemyBossAttack();
    class AimedTurretFireAbilityController* greatGun() const;
    Routine knock();
    Routine worsen();
    Routine callIn(Handle<ShipController> mars);
    Routine leak();
    Routine dropTheBigOne();
    void launchNuke();

    Routine endMission();
    float bossPart() const;
    bool isPlayerLost() const;

    /// The player has sent a boat, and did not go himself.
    bool isBoatSent = false;
    Handle<ShipController> maxim;
    std::vector<Handle<ShipController>> enemies;
    /// Three boats, which the player sees in the end.
    std::vector<Handle<ShipController>> survivors;
    /// What the player's ship had left of its hull when the blow came. Whoever was sunk before that has lost his hull
    /// by himself.
    float hullBeforeBlow = 0;
    /// While anybody holds this, Maxim has nothing to say to the player.
    Holds silence;
};
