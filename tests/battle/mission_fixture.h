#pragma once

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "combat/battle_tracking_service.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/game_session.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "tests/engine/recorder.h"

/// The rules of a battle as the game has them, without its screen, for a new player.
struct MissionTest : testing::Test {
    MissionTest() {
        Random::seed(1);
        logSink = [this](LogLevel level, const std::string& line) {
            if (level >= LogLevel::Error) log.push_back(line);
        };
    }
    ~MissionTest() override { EXPECT_EQ(log, std::vector<std::string>{}); }

    /// Begins a battle with `mission`, and runs its first frame.
    void open() {
        GameSession::instance()->missionOverride = mission;
        game.scenes.change("BattleServices");
        game.runFrames(1);
    }
    static BattleStateService& state() { return *BattleStateService::instance(); }
    static ShipInstanceManager& units() { return MissionConfigService::instance()->shipManager(); }

    std::vector<std::string> log;
    Engine game{resources::templateFolders()};
    Mission mission{.skipAllIntro = true, .difficulty = MissionDifficulty::Normal, .spawnEnemiesOnStart = true};
};
