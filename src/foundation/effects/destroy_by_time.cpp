/*
 * Adds up time in the one hook that `updateMode` names; when it is up, raises the event and then
 * either destroys the object or counts on from 0.
 */
#include "foundation/effects/destroy_by_time.h"

#include "engine/time/clock.h"

static const RegisterComponent<DestroyByTime> registered;

void DestroyByTime::fields(Fields& f) {
    f("maxLifeTime", maxLifeTime);
    f("useUnscaledTime", useUnscaledTime);
    f("callbackOnly", callbackOnly);
    f("updateMode", updateMode);
}

void DestroyByTime::onFrame(float seconds) {
    if (updateMode == UpdateMode::Frame) count(useUnscaledTime ? Clock::frameSeconds : seconds);
}

void DestroyByTime::onLateFrame(float seconds) {
    if (updateMode == UpdateMode::LateFrame) count(useUnscaledTime ? Clock::frameSeconds : seconds);
}

void DestroyByTime::onPhysicsStep(float seconds) {
    if (updateMode == UpdateMode::PhysicsStep) count(seconds);
}

void DestroyByTime::count(double seconds) {
    lifeTime += seconds;
    // The tolerance keeps a sum that rounding left just short from costing one more frame.
    if (lifeTime < maxLifeTime - Clock::rounding) return;
    // Zeroed before the event, so a subscriber that reads `age` sees the new count.
    if (callbackOnly) lifeTime = 0;
    onDestroyByTime.raise();
    if (!callbackOnly) object().destroy();
}
