#pragma once

#include <functional>
#include <string>
#include <vector>

#include "foundation/constants.h"

/// Tests that play inside a running battle, where a developer can watch them. Whoever writes some puts them into the
/// list, and the mission editor has a button for each entry.
struct BattleTestSuite {
    std::string title;
    /// With this ship as the player's.
    std::function<void(ShipPrefab testableShip)> run;

    static std::vector<BattleTestSuite>& all() {
        static std::vector<BattleTestSuite> suites;
        return suites;
    }
};
