#pragma once

#include "tests/battle/game_fixture.h"

/// The rules of a mission, without its screen.
struct MissionTest : GameTest {
    /// Begins a battle with `mission`, and runs its first frame.
    void open() { enter(mission, "BattleServices", 1); }
    static BattleStateService& state() { return *BattleStateService::instance(); }
    static ShipInstanceManager& units() { return MissionConfigService::instance()->shipManager(); }

    Mission mission{.skipAllIntro = true, .difficulty = MissionDifficulty::Normal, .spawnEnemiesOnStart = true};
};
