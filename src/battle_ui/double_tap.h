#pragma once

#include <utility>

#include "engine/base/owner.h"
#include "engine/time/clock.h"

/// Tells a second tap on the same thing from a first one. A third one is a first again.
class DoubleTap {
public:
    /// The taps are at most so many seconds of real time apart.
    explicit DoubleTap(double withinSeconds) : within(withinSeconds) {}

    bool isSecond(Number tapped, const Clock& clock) {
        const bool isInTime = clock.realSeconds - std::exchange(lastAt, clock.realSeconds) <= within;
        const bool second = isInTime && tapped == last;
        last = second ? 0 : tapped;
        return second;
    }

private:
    double within, lastAt = 0;
    Number last = 0;
};
