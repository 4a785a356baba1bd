#pragma once

#include <utility>

/// Counts taps that follow each other within a second: the way to what players are not meant to find.
class QuickTaps {
public:
    explicit QuickTaps(int wanted) : wanted(wanted) {}

    /// True with the last one that is wanted; then it begins anew. `now` is in seconds.
    bool add(double now) {
        constexpr double longestPause = 1;
        if (now - std::exchange(last, now) > longestPause) taps = 0;
        if (++taps < wanted) return false;
        taps = 0;
        return true;
    }

private:
    int wanted, taps = 0;
    double last = 0;
};
