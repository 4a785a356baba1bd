#pragma once

#include <optional>

#include "foundation/constants.h"
#include "foundation/records/mission.h"

/// The way into a battle, for every menu and map that starts one. It sets all that the scenes on the way ask for, and
/// nothing that an earlier launch has left is still there.
///
///     BattleLaunch{.mission = *Mission::fromJson(path), .from = Constants::Scene::LevelSelectScene}.start();
struct BattleLaunch {
    Mission mission;
    /// The scene that the player comes back to.
    int from = Constants::Scene::MenuScene;
    /// The battle counts for no run, whatever is saved.
    bool isInstantAction = false;
    /// The player looks at his ship in the hangar first; he launches from there, or turns back.
    bool stopsInHangar = false;

    /// What the battle means for a run on the sector map, if it is fought to its end.
    struct Stakes {
        /// Fuel that the way there costs.
        float fuelSpend = 0;
        /// Where the ship stands afterwards.
        std::string nextNode;
    };
    std::optional<Stakes> stakes;

    void start() const;
    /// From the hangar: what was started goes on to the battle.
    static void goOn();
    /// The player has turned back, or begins something else. The mission is kept for a scene that plays it again.
    static void takeBack();
};
