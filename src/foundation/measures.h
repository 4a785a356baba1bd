#pragma once

#include <string>

/// How players read the lengths of the world: how far a ship is, and how far a gun reaches.
namespace Measures {

constexpr float metresPerUnit = 15;

/// "750m" or "2.4km".
inline std::string distanceText(float units) {
    constexpr int kilometre = 1000;
    const int metres = int(units * metresPerUnit);
    if (metres < kilometre) return std::to_string(metres) + "m";
    return std::to_string(metres / kilometre) + "." + std::to_string(metres % kilometre / 100) + "km";
}

}  // namespace Measures
