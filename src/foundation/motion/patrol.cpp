/*
 * Drives a list of points through three hooks that a subclass supplies. setup() sends to the first
 * point and listens for arrivals; each arrival goes through onWaypointMoveEnd(), which sends to
 * the next or ends the patrol. Points can also be written straight into the public lists, which
 * onFrame() then picks up.
 */
#include "foundation/motion/patrol.h"

#include "engine/time/clock.h"
#include "foundation/effects/projectile_debug_utils.h"

void Patrol::fields(Fields& f) {
    f("debug", debug);
    f("repeat", repeat);
    f("waypoints", waypoints);
    f("waypointsOverride", waypointsOverride);
}

void Patrol::setup(std::vector<Vector3> points, bool cancelCurrentMove) {
    waypoints = std::move(points);
    currentWaypointIndex = 0;
    Event<>* arrived = arrivals();
    // The points are kept even if there is nothing to move yet.
    if (!arrived) return;
    if (!waypoints.empty()) {
        didFinishWaypoints = false;
        sendTo(waypoints.front());
        // Without points and without cancelling, an existing subscription stays, so the move under
        // way still ends in onWaypointMoveEnd(), which then finishes the patrol.
        arrived->subscribe(*this, &Patrol::onWaypointMoveEnd);
    } else if (cancelCurrentMove && running()) {
        didFinishWaypoints = false;
        halt();
        stopListening();
    }
}

void Patrol::clear(bool cancelCurrentMove) {
    waypointsOverride.clear();
    setup({}, cancelCurrentMove);
}

std::optional<Vector3> Patrol::currentWaypoint() const {
    if (currentWaypointIndex >= waypoints.size()) return {};
    return waypoints[currentWaypointIndex];
}

std::span<const Vector3> Patrol::remainingWaypoints() const {
    // The index can lie beyond a list that has been cleared, hence the min. The span is a view and
    // holds only until the waypoints change.
    return std::span(waypoints).subspan(repeat ? 0 : std::min(currentWaypointIndex, waypoints.size()));
}

void Patrol::onWaypointMoveEnd() {
    // Three points give the indices 0, 1, 2 and, repeated, 0 again. Otherwise the list is emptied,
    // which leaves no current waypoint and so ends the patrol below.
    if (currentWaypointIndex + 1 < waypoints.size()) ++currentWaypointIndex;
    else if (repeat) currentWaypointIndex = 0;
    else waypoints.clear();

    if (auto next = currentWaypoint()) return sendTo(*next);
    stopListening();
    didFinishWaypoints = true;
}

void Patrol::stopListening() {
    if (Event<>* arrived = arrivals()) arrived->unsubscribe(*this);
}

/// Without points of its own it leaves alone what was ordered before its first frame.
void Patrol::onStart() {
    hasStarted = true;
    if (!waypoints.empty()) setup(waypoints, true);
}

void Patrol::onEnable() {
    // Before onStart() has run, the start is left to it.
    if (hasStarted) setup(waypoints, true);
}

void Patrol::drawDebugInfo() const {
    using namespace ProjectileDebugUtils;
    for (Vector3 point : waypoints) {
        bool isNext = point == currentWaypoint();
        drawDebugSphere(point, isNext ? 5 : 2.5f, isNext ? yellow : green).destroyAfter(Clock::frameSeconds);
    }
}

void Patrol::onFrame(float seconds) {
    if (debug && seconds > 0) drawDebugInfo();
    // A finished way is empty, so points found here are new ones.
    if (didFinishWaypoints && !waypoints.empty()) setup(waypoints, true);
    if (waypointsOverride.empty()) return;
    std::vector<Vector3> places;
    // Emptied as it is read, so it is used once. Markers that are gone are skipped; if none is
    // left, the empty list halts the move.
    for (const Handle<SceneObject>& marker : std::exchange(waypointsOverride, {}))
        if (marker) places.push_back(marker->transform.position());
    setup(std::move(places), true);
}
