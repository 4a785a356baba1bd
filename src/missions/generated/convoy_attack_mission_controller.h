#pragma once

#include "missions/frame/generated_mission_controller.h"

class CaptureZoneController;
class TrapController;

/// A tax barge crosses the field with its escort. The player sinks every escort and lets the barge live; he has lost
/// when it is sunk, or gets away. While he waits for it, and later, he can wake the mines that lie along its way: each
/// group of them has a buoy. The lead escort may break away to call for help; sunk in time, he gets none.
class ConvoyAttackMissionController : public GeneratedMissionController {
public:
    /// Below it, the way of the convoy: where it lands, and on to where it leaves.
    Handle<SceneObject> convoyWaypoints;
    /// Where the lead escort calls from.
    Handle<SceneObject> reinforcementPoint;
    /// Each of its children is a buoy with a zone, and below that lie its mines and its trap.
    Handle<SceneObject> ambushSites;

    std::optional<Ship> freighter, smallFreighter;
    /// The first is the lead escort.
    std::vector<Ship> escorts;
    int escortCount = 1, smallFreightersCount = 2;
    /// Credits in each pickup of money that a small freighter leaves.
    int moneyDropValue = 5000;

    struct ReinforcementRequest {
        /// Seconds from the lead escort's landing to his setting out.
        float delay = 30;
        /// Seconds that he needs for the call.
        float duration = 45;
        /// How likely he calls for help at all, from 0 to 1.
        float chance = 0.5f;
        void fields(Fields& f);
    } enemyRequest;
    /// Seconds that the player has to prepare.
    float convoySpawnDelay = 60;
    /// Templates of what marks the barge, and the lead escort while he calls.
    std::string worldMarker, worldMarkerSecondary;

    ShipController* freighterInstance() const { return barge.get(); }
    ShipController* leadEscortInstance() const { return leader.get(); }

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "convoy_attack_"; }
    Routine story() override;

private:
    enum class MissionEndReason { FreighterDestroyed, FreighterEscaped, AllEscortsDestroyed };

    void setupAmbushSites();
    static void toggleAmbushSite(const SceneObject& site, bool isEnabled);
    void wakeSite(Handle<SceneObject> site);
    std::vector<Objective> sitesToTake() const;

    Routine briefing();
    Routine prepare();
    Routine spawnAllConvoyShips();
    void spawnFreighters();
    void spawnConvoyEscorts();
    void join(ShipController& unit, float aside, std::function<void()> onLanded = {});
    void sendOn(ShipController& unit);
    void keepTogether();

    Routine awaitEnd();
    float distanceToExit() const;
    /// What has ended the mission; none while it goes on.
    std::optional<MissionEndReason> ending() const;
    Routine startEnemyReinforcementRequest();
    Routine sendLeaderToCall();
    Routine shoutForHelp();
    bool isLeaderSunk() const;
    void showObjectives();
    Routine onMissionEnd(MissionEndReason reason);

    Handle<ShipController> barge, leader;
    Handle<SceneObject> bargeMarker;
    std::vector<Handle<ShipController>> convoy;
    bool haveEscortsLanded = false, isCallingForHelp = false;
};
