#pragma once

#include "missions/bosses/boss_mission_controller.h"

/// Firebird, who was Torch Nine, has taken the yard that sold pods for scrap. Her crew hangs in its cables until she
/// has cut them loose, and she comes out through the hull that was next. Her torch burns whoever stays before her bow,
/// and one of her crew mends her. When she is lost, nobody of her crew fires any more.
class BossFirebirdMissionController : public BossMissionController {
public:
    /// What holds the crew: a child with Cables for each of their places, `enemyShipSpawns`.
    Handle<SceneObject> grapplerLines;
    /// Where the film leaves Firebird.
    Handle<SceneObject> cutsceneStopLocation;

    const std::vector<Handle<ShipController>>& crew() const { return nonBossEnemies; }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "boss_firebird_"; }
    Routine story() override;

private:
    void spawnNonBossEnemies();
    void toggleCrew(bool enabled);

    Routine openTheYard();
    /// The signals of the film.
    void breakCables(float interval);
    void activateCollisionProps();
    Routine cutLoose(float interval);

    void spawnBoss();
    void sendCrew();
    void tuneTorch();

    std::vector<Handle<ShipController>> nonBossEnemies;
    Routine breakCablesTask;
};
