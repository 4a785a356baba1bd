#pragma once

#include "missions/frame/mission_helper_controller.h"

class Cables;

/// "Whole Hulls". The breakers strike in their owner's ships, and he wants those back. One broken room is enough: the
/// crew leaves in its boats, and the ship stays whole. The last of them hangs in chains, until she has had enough.
class SK03Controller : public MissionHelperController {
public:
    /// The last of the mission's enemies waits there, and flies to the other place when she is free.
    Handle<SceneObject> enemyLeaderSpawn, enemyLeaderCutsceneEndPos;
    /// What holds her.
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
    /// Until its crew has left it, or it is lost.
    Routine besiege(Handle<ShipController> ship);
    void forceEjectShip(ShipController& ship);
    Routine breakFree();
    Routine lightTorch();

    Handle<ShipController> torchNine;
    int sunkCount = 0;
};
