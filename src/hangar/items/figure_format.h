#pragma once

#include <limits>
#include <string>

#include "foundation/records/ship_stat.h"

/// How players read a value: "116m", "8.5%", "1,240.5". The rules count in units of their own.
struct FigureFormat {
    float factor = 1;
    /// What follows the number, or, where that is a word, the key of a text with {0} for the number.
    const char* unit = "";
    /// Larger numbers are whole; those up to here have one decimal, when there is any. Halves go to the even neighbour.
    float decimalsUpTo = std::numeric_limits<float>::infinity();
    float most = std::numeric_limits<float>::infinity();

    std::string text(float value) const;
    /// The number in the text.
    float shown(float value) const;
};

/// How players read a statistic of a ship.
const FigureFormat& formatOf(ShipStat stat);
