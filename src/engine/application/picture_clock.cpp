#include "engine/application/picture_clock.h"

#include <cmath>

double PictureClock::next(double measured, int rate) {
    constexpr double correction = 0.1;  // of what the beat and the clock disagree about
    left += measured;
    double even = rate > 0 ? std::round(left * rate) / rate : left;
    double given = even + (left - even) * correction;
    left -= given;
    return given;
}
