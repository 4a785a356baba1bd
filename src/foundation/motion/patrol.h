#pragma once

#include <optional>
#include <span>

#include "engine/scene/component.h"

/// Sends something through a list of points, to the next whenever it reports that it has arrived: once, or round and
/// round. ShipPatrolController does so with a unit, TransformPatroller with a prop.
///
/// Switching a patrol off stops nothing: what it moves goes on from point to point. Switching it on starts its list
/// over.
class Patrol : public Component {
public:
    /// Starts with the first point. With none, `cancelCurrentMove` says whether the move that is under way ends, too.
    void setup(std::vector<Vector3> points, bool cancelCurrentMove);
    void clear(bool cancelCurrentMove);

    /// The point that it is heading for.
    std::optional<Vector3> currentWaypoint() const;
    /// The current waypoint and those after it; all of them when it goes round.
    std::span<const Vector3> remainingWaypoints() const;

    /// The whole way, with the points that it has passed. A way that is not repeated is empty once it has been gone.
    std::vector<Vector3> waypoints;
    /// Objects whose places become the way, in the next frame.
    std::vector<Handle<SceneObject>> waypointsOverride;
    bool repeat = true;
    bool didFinishWaypoints = false;
    /// Marks its points.
    bool debug = false;

    void fields(Fields& f) override;
    void onStart() override;
    void onEnable() override;
    void onFrame(float seconds) override;

protected:
    /// Tells that what it moves has arrived; null when there is nothing to move.
    virtual Event<>* arrivals() const = 0;
    virtual void sendTo(Vector3 point) = 0;
    virtual void halt() = 0;
    void onWaypointMoveEnd();

private:
    void stopListening();
    void drawDebugInfo() const;

    size_t currentWaypointIndex = 0;
    bool hasStarted = false;
};
