#pragma once

#include <optional>

#include "foundation/records/npc_behavior.h"
#include "ships/crew_member.h"

class ShipController;

/// Decides where a ship without a player goes. It picks somebody to be near, keeps the distance and shows the side that its
/// behaviour wants, and looks for another way when one is blocked. Its ship's own steering does the flying.
class NPCMovementController : public CrewMember {
public:
    /// Another behaviour than that of the unit's record.
    void setup(const NPCBehavior& behavior) { ownBehavior = behavior; }
    /// Places that a mission wants it to see.
    std::vector<Handle<SceneObject>> pointsOfInterest;
    /// How likely it prefers one of them to a ship, and the player's ship to any other.
    float POIPriority = 0.5f, playerFocusPriority = 1;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    ShipController& ship() const;
    const NPCBehavior& behavior() const;
    SceneObject* chooseMoveTarget() const;
    bool decide(SceneObject& target);
    Routine turnToFace(Handle<SceneObject> target, float delay);
    Routine moveNear(Handle<SceneObject> target, float delay);
    bool isPointAllowed(Vector3 point) const;
    bool isPathValid(Vector3 to) const;
    void goTo(Vector3 point);
    void checkStuck();

    std::optional<NPCBehavior> ownBehavior;
    Vector3 lastWayPoint;
    std::vector<Vector3> failedPaths;
    bool hasDecided = false;
    double nextStuckCheck = 0;
    Quaternion lastRotation;
    Routine turning, moving;
};
