#pragma once

#include <string>
#include <vector>

class ShipController;

/// What comes of a support power, for all who try it out.
struct SupportPowerCase {
    std::string id;
    /// Seconds after the call: nothing has come, and then it has.
    double before, after;
    /// With the enemy that it was called to.
    float (*measure)(const ShipController& target);
    float least, most;

    /// One for each power of the catalogue.
    static const std::vector<SupportPowerCase>& all();
};
