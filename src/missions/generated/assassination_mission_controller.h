#pragma once

#include "missions/frame/generated_mission_controller.h"

class CaptureZoneController;
struct ShipDamageResult;

/// In a group of ships that mind their own business sits somebody who must not get away, and nothing marks him. Whoever
/// holds the relay hears them talk, and sees who says what. The player's first hit decides the rest: when it is on the
/// right one, he limps off alone; when it is on one of his guards, they call for help, and he runs at once.
class AssassinationMissionController : public GeneratedMissionController {
public:
    /// A buoy with a zone, which goes once it was held.
    Handle<CaptureZoneController> commRelaySite;
    /// What the buoy listens with.
    Handle<SceneObject> commRelay;
    /// Below it, the places of the group. Which one is the wanted man's is drawn by lot.
    Handle<SceneObject> initialEnemySpawns;
    /// Ships in the group: the wanted man's and those of his guards.
    int initialEnemyCount = 3;
    /// The wanted man's ship has at least so many hit points, so that one blow does not end it. The difficulty changes
    /// them like any other.
    float vipHull = 900;
    /// The wanted man's top speed is at most so many units a second, so that whoever is after him stays near.
    float vipSpeed = 8;
    /// Seconds from what they say about the first hit to his flight.
    float vipEscapeDelay = 5;
    /// The part of each of his rooms that a first hit on him costs.
    float vipSubsystemDmgOnAtkSuccess = 0.9f;
    /// The template of what marks him, once he is known.
    std::string vipWorldMarker;

    /// The wanted man's ship; null before it is there and after it is gone.
    ShipController* enemyVip() const { return vip.get(); }
    /// The ships of the group. The wanted man's comes first.
    const std::vector<Handle<ShipController>>& initialEnemies() const { return group; }

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "assassination_"; }
    Routine story() override;

private:
    void spawnInitialEnemies();
    void nameGroup();
    ShipController& spawnPassive(const Ship& record, const Pose& place);
    void onInitialEnemyDmgReceived(ShipController& unit, const ShipDamageResult& hit);
    bool isVipSunk() const;

    Routine briefing();
    Routine interceptComms();
    Routine resupply();
    Routine react();
    void cripple();
    void startCombat();
    Routine flee();
    Vector3 middleOfGroup() const;

    Handle<ShipController> vip;
    std::vector<Handle<ShipController>> group;
    /// Whom the player has hit first.
    Number struckFirst = 0;
    bool hasEscaped = false;
};
