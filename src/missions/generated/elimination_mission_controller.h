#pragma once

#include "missions/frame/generated_mission_controller.h"

/// Sink every wave. The waves are those of the EnemyWaves beside it. In the timed kind a paymaster comes first and
/// stays until a countdown has run out: every second that is left when he sinks is paid for, once the last wave is
/// gone.
class EliminationMissionController : public GeneratedMissionController {
public:
    /// The paymaster. With one, the mission is timed.
    std::optional<Ship> enemyVip;
    /// The template of what marks him on the ice.
    std::string worldMarker;
    /// Seconds that the paymaster stays.
    float timerLimitSeconds = 300;
    /// Credits for each of these seconds that is left when he sinks.
    float bonusPerSecond = 100;

    /// The paymaster's ship; null before it has come, and when it is gone.
    ShipController* vip() const { return vipUnit.get(); }

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;

protected:
    std::string getStringResPrefix() const override { return "elimination_"; }
    Routine story() override;

private:
    Routine briefing();
    void spawnEnemyVip();
    Routine huntVip();
    void triggerVipEscape();
    void payForTime();

    Handle<ShipController> vipUnit;
    Handle<SceneObject> markerInstance;
    float remainingTimeOnVipKill = 0;
};
