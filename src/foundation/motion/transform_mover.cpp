/*
 * Eases an object towards a place, in whichever of the three update calls updateMode selects. Each
 * of them leads to update, which refreshes the goal, checks the start time and then either reports
 * arrival or takes a step.
 */
#include "foundation/motion/transform_mover.h"

#include "engine/time/clock.h"

static const RegisterComponent<TransformMover> registered;

void TransformMover::fields(Fields& f) {
    f("destination", destination);
    f("smoothTime", smoothTime);
    f("speed", speed);
    f("useUnscaledTime", useUnscaledTime);
    f("updateMode", updateMode);
}

void TransformMover::setDestinationPos(std::optional<Vector3> point) {
    place = point;
    if (place) way = distance(transform().position(), *place);
}

void TransformMover::onFrame(float seconds) {
    if (updateMode == UpdateMode::Frame) update(useUnscaledTime ? float(Clock::frameSeconds) : seconds);
}
void TransformMover::onLateFrame(float seconds) {
    if (updateMode == UpdateMode::LateFrame) update(useUnscaledTime ? float(Clock::frameSeconds) : seconds);
}
void TransformMover::onPhysicsStep(float seconds) {
    if (updateMode == UpdateMode::PhysicsStep) update(seconds);
}

void TransformMover::update(float seconds) {
    constexpr float near = 0.5f;
    // A followed object overrides a place set by hand, and its distance is measured anew in each
    // update. For a fixed place `way` stays as it was when the place was set.
    if (destination) setDestinationPos(destination->transform.position());
    const bool mayMove = clock().gameSeconds >= startTime;
    // Compared with the last update, so it is called once per start, even when there is no place
    // yet.
    if (mayMove && !isMoving && onStartMoving) onStartMoving();
    isMoving = mayMove;
    if (!mayMove || !place) return;
    if (distance(transform().position(), *place) < near) onReachedDestination.raise();
    else transform().setPosition(follow(transform().position(), *place, velocity, smoothTime, seconds));
}
