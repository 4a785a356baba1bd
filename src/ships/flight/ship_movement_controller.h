#pragma once

#include <optional>

#include "engine/time/game_timer.h"
#include "ships/ship_part.h"

class Collider;
enum class BuffType;

NAMED_ENUM(RotationType, Clockwise, CounterClockwise, None);

/// Flies a ship. On the ice a keel bites: a ship always goes where its nose points, gathers speed, loses some of it in
/// a turn, and coasts to a stop where it was sent. It finds its way past other hulls. Orders of the player, of pilots
/// and of missions all end here.
class ShipMovementController : public ShipPart {
public:
    void moveTo(Vector3 point);
    /// Follows the target wherever it goes.
    void moveTo(SceneObject& target);
    void cancelMove(bool slowToStop);
    /// Flies out of the battle, faster than anything can follow; without a point, straight ahead.
    void performExitSequence(std::optional<Vector3> point = {});
    /// Turns on the spot by so many degrees; the speed is in degrees a step.
    Routine rotateYByAmount(float speedDegrees, float totalDegrees, float startDelay = 0);

    /// Whether it has an order. While it is switched off, or its steering is, it keeps the order and stands still.
    bool isMoving() const { return moving; }
    bool canFly() const;
    /// Whether it coasts, without an order.
    bool isSlowing() const { return stopping && !moving; }
    /// Whether it is on its way out of the battle, which nothing stops.
    bool isLeaving() const { return leaving; }
    bool hasReachedTarget() const { return distanceToDestination() <= moveTargetErrorMargin; }
    float distanceToDestination() const { return distanceTo(destination); }
    /// For a ship that is held level under way, heights do not count: it could only circle below its point.
    float distanceTo(Vector3 point) const;
    Vector3 destinationPoint() const { return destination; }
    /// Seconds since it set off.
    float currentMoveDuration() const { return moveDuration; }
    Event<> onMoveStart;
    Event<> onMoveEnd;
    /// The ship is under way and has come to this place; told in each frame.
    Event<Vector3> onMoveUpdate;

    /// Units a second, now.
    float currentSpeed() const { return speed; }
    Vector3 velocity() const { return canFly() ? transform().forward() * speed : Vector3(); }
    /// How far its order takes it in so many seconds, if it flies on as it does now and nothing is in its way.
    Vector3 placeAfter(float seconds) const;
    /// Units a second, at most.
    float maxSpeed() const;
    /// Units a second, gained in each second.
    float acceleration() const;
    /// Radians a second.
    float turnRate() const;
    /// How far above and below the ice it lies at most; farther out it floats back. 0 where there is no battlefield.
    static float absElevationMax();
    /// Which way it turns just now, seen from above.
    RotationType currentRotationType() const;

    /// Units from the target at which it has arrived.
    float moveTargetErrorMargin = 5;
    /// Flies straight to its target without turning, as drones do.
    bool disableRotation = false;
    // Arrivals, exits and missions switch these off.

    /// It is kept near the ice and within the field.
    bool shouldConstrainByBounds = true;
    /// It is levelled when it leans.
    bool shouldAutoAlign = true;

    /// It is kept within so many units from the middle of the battle; 0 or less is the edge of the battle.
    float maxBoundsFromOrigin = -1;
    /// Its statistics are multiplied by these, on top of all buffs.
    float forwardSpeedFactor = 1, forwardAccelFactor = 1, rotateSpeedFactor = 1;
    /// A ship that is stopped hard keeps its speed for a moment, in case of a new order. Without this it loses it at
    /// once.
    bool smoothResetSpeed = true;

    // Steps for those who steer it themselves.

    void turnTowards(Vector3 point, float seconds);
    void moveForward(float seconds, std::optional<float> fixedSpeed = {});
    void directMoveToTarget(Vector3 point, float seconds);

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onPhysicsStep(float seconds) override;
    void onContactStay(const Contact& contact) override;

private:
    /// What a statistic is multiplied by; nothing hinders a ship that leaves.
    float buff(BuffType type) const;
    void setSpeed(float value);
    void requestRotation(RotationType type);
    void arrive();
    /// Finds the course past those who are in its way.
    void giveWay();
    void slowDown(float seconds);
    /// By which part it gives way to a hull that it touches: wholly to rocks and structures, and of two ships, the
    /// smaller one more. 0 for those who are in nobody's way.
    float shareOfWay(const Collider& hull) const;
    /// Whether that hull lies where it is sent, or so near that the two would wrestle for the place for ever.
    bool isPlaceTaken(const Collider& hull) const;
    /// Whether it hardly comes forward, or only to and fro, between those that it touches. Whoever turns is not wedged.
    bool isWedged();
    Vector3 bow() const;
    /// Whether the point is no farther away than its own hull reaches.
    bool isBeside(Vector3 point) const;
    /// The direction along that hull, the shorter way round.
    Vector3 sideRound(const Collider& hull, Vector3 away) const;
    void constrainByElevation(float seconds);
    void constrainByBounds(float seconds);
    void constrainXZRotation(float seconds);

    Vector3 destination;
    /// Degrees by which it sails to the right of the way there, past somebody.
    float sheer = 0;
    Handle<SceneObject> followed;
    bool moving = false, stopping = false, leaving = false;
    /// Until then it counts as turning.
    GameTimer turnEnd;
    float speed = 0, stopVelocity = 0, moveDuration = 0, sinceRotationChange = 0;
    /// Where its bow was when it was last asked whether it is wedged, and the move duration at which it is asked again.
    Vector3 lastBow;
    float nextPlaceAfter = 0;
    Vector3 elevationVelocity;
    RotationType rotationType = RotationType::None;
    std::vector<RotationType> lastRotationTypes;
};
