#pragma once

#include "missions/frame/mission_helper_controller.h"

class Cables;

/// "Whole Hulls". The breakers strike in their owner's ships, and he wants those back. One broken room is enough: the
/// crew leaves in its boats, and the ship stays whole. The last of them hangs in chains, until she has had enough.
class SK03Controller : public MissionHelperController {
public:
    /// Where the last of the mission's enemies waits.
    Handle<SceneObject> enemyLeaderSpawn;
    /// Where the last of the mission's enemies flies when she is free.
    Handle<SceneObject> enemyLeaderCutsceneEndPos;
    /// What holds the last of the mission's enemies.
    Handle<Cables> leaderCables;

    ShipController* enemyLeader() const { return torchNine.get(); }
    /// Ships that went down with their crew aboard.
    int sunk() const { return sunkCount; }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "sk03_"; }
    Routine story() override;

private:
    void showTasks();
    /// Waits until the ship's crew has left it, or it is lost.
    Routine besiege(Handle<ShipController> ship);
    void forceEjectShip(ShipController& ship);
    Routine breakFree();
    Routine lightTorch();

    Handle<ShipController> torchNine;
    int sunkCount = 0;
};
