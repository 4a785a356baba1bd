/*
 * Moves objects by the game time. The floaters add a swing to wherever the object is and take it
 * back when disabled; TransformDirectionFloater changes only the direction, through way().
 * BackgroundScroller instead sets the whole position from where it started, so other movement of
 * its object is overwritten.
 */
#include "foundation/motion/floaters.h"

#include <cmath>

#include "engine/time/clock.h"

static const RegisterComponent<TransformFloater> floater;
static const RegisterComponent<TransformDirectionFloater> directionFloater;
static const RegisterComponent<BackgroundScroller> scroller;

void TransformFloater::fields(Fields& f) {
    f("axis", axis);
    f("strength", strength);
    f("frequency", frequency);
    f("useLocalPos", useLocalPos);
}

void TransformFloater::onFrame(float) { shift(way() * (strength * float(std::sin(clock().gameSeconds * frequency)))); }
void TransformFloater::onDisable() { shift({}); }

/// Only the difference is added, so that the object may also move in other ways.
void TransformFloater::shift(Vector3 to) {
    const Vector3 step = to - std::exchange(offset, to);
    if (useLocalPos) transform().setLocalPosition(transform().localPose().position + step);
    else transform().move(step);
}

void TransformDirectionFloater::fields(Fields& f) {
    TransformFloater::fields(f);
    f("direction", direction);
}

// Asked in each frame, so the swing turns along with the object.
Vector3 TransformDirectionFloater::way() const {
    if (direction == TransformDirection::Up) return transform().up();
    return direction == TransformDirection::Right ? transform().right() : transform().forward();
}

void BackgroundScroller::fields(Fields& f) {
    f("scrollRate", scrollRate);
    f("scrollLimit", scrollLimit);
    f("scrollMultiplier", scrollMultiplier);
}

void BackgroundScroller::onStart() { startPosition = transform().position(); }

void BackgroundScroller::onFrame(float) {
    double way = clock().gameSeconds * scrollRate;
    // Folds the way into 0 up to the limit: with limit 10, 23 becomes 3 and -23 becomes 7. It
    // becomes a float only after this, when it is small.
    way -= std::floor(way / scrollLimit) * scrollLimit;
    const Vector3 position = startPosition + forward * (float(way) * scrollMultiplier);
    // Lying behind the present place, seen in the direction of the drift, means that the way has
    // begun anew. Multiplying by the rate lets the test hold for a negative rate as well.
    if (position.z * scrollRate < transform().position().z * scrollRate)
        transform().jumpTo(position, transform().rotation());
    else transform().setPosition(position);
}
