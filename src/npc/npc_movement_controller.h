#pragma once

#include <optional>

#include "engine/time/game_timer.h"
#include "foundation/records/npc_behavior.h"
#include "ships/crew_member.h"

class Collider;
class ShipController;
class ShipMovementController;

/// How a choice between a ship and a point of interest is made: for whichever is farther away, or by the dice.
NAMED_ENUM(POIChoiceType, Distance, Priority);

/// Decides where a ship without a player goes. Whenever the ship is idle, it picks somebody or something to be near,
/// and then turns on the spot to show the side that its behaviour wants, or sends the ship to some point at its range
/// around the target. When the way there is blocked again and again, it tries the opposite one. The ship's own steering
/// does the flying.
class NPCMovementController : public CrewMember {
public:
    /// Another behaviour than the one that the unit's record has at the start.
    void setup(const NPCBehavior& behavior) { ownBehavior = behavior; }
    const NPCBehavior& npcBehavior() const;

    /// What a mission sends it after.
    struct Orders {
        /// Places and things to be near: a buoy, a friend.
        std::vector<Handle<SceneObject>> places;
        /// How likely it prefers the nearest of these places to a ship.
        float placePriority = 0.5f;
        /// How likely it prefers the player's ship to any other ship.
        float playerPriority = 1;
        /// Whether it chooses between a place and a ship by `placePriority`, or by distance.
        POIChoiceType choice = POIChoiceType::Priority;
        /// A ship that it stays with, whatever happens.
        Handle<ShipController> ship;
    };
    Orders orders;
    /// Gives a unit these orders. Nothing happens to one without a pilot.
    static void order(const ShipController& unit, const Orders& orders);

    /// The ship of its orders, or a new choice with each call: mostly the nearest enemy, a friend when its aggression
    /// fails it.
    ShipController* targetShipController() const;
    /// That ship or the nearest point of interest, chosen anew with each call; null when there is neither.
    SceneObject* moveTarget();
    Event<SceneObject*> onMoveTargetChanged;

    /// Inside that shape, or, without one, on the part of the ice that is open to such ships.
    static bool isPointInNPCBoundary(Vector3 point, const Collider* boundary);

    /// Where it has to stay, if anywhere.
    Handle<Collider> moveBoundary;
    /// Draws where it goes and what was blocked, and tells why it gives up a point.
    bool debug = false;

    bool steers() const override { return true; }
    void fields(Fields& f) override;
    void onStart() override { setup(npcBehavior()); }
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    ShipController& ship() const;
    ShipMovementController& pilot() const;
    bool isTargetedByPlayer() const;
    SceneObject* closestPointOfInterest() const;
    SceneObject* chooseMoveTarget() const;

    void decide();
    Routine performStandAloneRotation(Vector3 target, float delay);
    Routine performMoveTo(float delay);
    void tryRetryPoint(Vector3 target);
    bool isFarFromLastWayPoint(Vector3 point) const;
    /// Sets off unless something is in the way.
    bool tryPathTo(Vector3 point);
    void checkStuck();
    void matchPlayerElevation(float seconds);
    void explain(const std::string& what) const;

    std::optional<NPCBehavior> ownBehavior;
    Handle<SceneObject> lastMoveTarget;
    /// The turn or the move that it has decided on, with the pause before it.
    Routine plan;
    bool hasMoved = false;
    Vector3 lastWayPoint;
    /// From the ship to each point that was blocked, since the last that was not.
    std::vector<Vector3> failedPaths;
    GameTimer nextMoveTimeCheck;
    std::optional<Quaternion> lastRotation;
    float elevationVelocity = 0;
};
