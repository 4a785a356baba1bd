#pragma once

#include "missions/frame/mission_helper_controller.h"

class VerletRope;

/// "A Fair Price". A thief with a guitar holds a smuggler on ropes, and offers the player a share for looking at the
/// stars. Who takes it may leave, as long as he leaves the musician alone; who does not has to hear all three of them.
class SK02Controller : public MissionHelperController {
public:
    Handle<SceneObject> smugglerSpawn, smugglerEscapeWaypoint;
    /// Below it are the ropes from the smuggler to the thief, each with a VerletRope.
    Handle<SceneObject> grapplerLines;

    ShipController* enemyLeader() const { return leader.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    Routine story() override;

private:
    void triggerSmugglerEscape();
    void fight();

    Handle<ShipController> smuggler, leader;
    /// The ropes from the smuggler to the thief.
    std::vector<Handle<VerletRope>> ropes;
};
