#pragma once

#include <string>
#include <vector>

class ShipController;

/// What comes of a support power, for all who try it out.
struct SupportPowerCase {
    std::string id;
    /// Seconds after the call at which nothing has come yet.
    double before;
    /// Seconds after the call at which it has come.
    double after;
    /// What has come of it, seen from the enemy that it was called to.
    float (*measure)(const ShipController& target);
    /// What `measure` gives in the end lies between these.
    float least, most;

    /// One for each power of the catalogue.
    static const std::vector<SupportPowerCase>& all();
};
