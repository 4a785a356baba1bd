#pragma once

#include <string>

/// How much room around its middle a camera leaves for one of the player's ships, at least.
struct ShipOverviewRadius {
    static float getMin(const std::string& prefabName);
    static constexpr float defaultRadius = 15;
};
