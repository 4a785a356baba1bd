#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/mission_helper_controller.h"

class Cutscene;

/// "The Quiet Guns". Miners tell of a grey ship without a lamp; the platforms that guard the road are silent. Captain
/// Dupuis flies over to ask, and is shot down. What looked like a wreck beside the guns was the grey ship: she throws
/// off her disguise and leaves, and the guns turn on the player, together with those who have waited for him.
class E1M1Controller : public MissionHelperController {
public:
    /// Where the player is sent, one after the other. He has to come as near as the place is large.
    Handle<SceneObject> minersObjective, platformsObjective;
    /// Who speaks for the miners.
    Handle<SceneObject> miner;
    /// The shuttle in which the captain leaves the player's ship.
    Handle<SceneObject> captainsShuttle;
    /// The point to which the shuttle flies.
    Handle<SceneObject> captainsShuttleWaypoint;
    /// What lies over the grey ship.
    Handle<SceneObject> specialEnemyShipDisguise;
    Handle<SceneObject> enemyShipEscape;
    /// The platforms that guard the road. On Normal the last two stay away, and the others have half of their hull.
    std::vector<Ship> weaponPlatforms;
    Handle<SceneObject> platformSpawns;

    const std::vector<Handle<ShipController>>& platforms() const { return guns; }
    ShipController* specialEnemyShip() const { return snuffer.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e1m1_"; }
    Routine story() override;

private:
    void setupSpecialEnemy();
    void setupWeaponsPlatforms();

    Routine travelTo(Handle<SceneObject> place, std::string objective);
    Routine askMiners();
    Routine loseCaptain();
    Routine flyOver(Handle<Cutscene> cutscene);
    void watchShuttle(bool watched);
    ShipController& nearestGun() const;
    void strike(const std::string& effect);
    Routine tumble();
    Routine lookAtWreck();
    void startCombat();
    void discardEnemyShipDisguise();

    Handle<ShipController> snuffer;
    std::vector<Handle<ShipController>> guns;
};
