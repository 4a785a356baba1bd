#include "battle/battle_end_service.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/mission_helper_controller.h"
#include "ships/player_ship_unit.h"
#include "ships/ship_movement_controller.h"
#include "tests/missions/whole_game_fixture.h"

/// Opens with a cut-scene of ten seconds, and writes down how far it has come.
class TestMissionController : public MissionHelperController {
public:
    std::string told;
    using MissionHelperController::cancelAndBlockPlayerMovement, MissionHelperController::unblockPlayerMovement;
    using MissionHelperController::enableEscapeAsDefeat;

protected:
    void onBattleWillStart(bool didSkipIntro) override { told += didSkipIntro ? "skipped " : "introduced "; }
    void onBattleDidEnd() override { told += "ended "; }
    Routine story() override {
        {
            Cutscene cutscene;
            co_await announce("elimination_msg_1", 10);
        }
        told += "read ";
        co_await seconds(5);
        told += "waited ";
    }
};
static const RegisterComponent<TestMissionController> registered;

struct MissionFrameTest : WholeGameTest {
    TestMissionController& begin(const std::string& scene) {
        world.templates.add("story", R"({"components": {"TestMissionController": {"playerShipSpawn": "start"}},
                                         "children": {"start": {"position": [30, 0, 40]}}})");
        open(harmless({"story"}), scene);
        EXPECT_TRUE(reach(BattleState::DidStart));
        return the<TestMissionController>();
    }
    /// Nothing of the battle is his.
    bool playerWatches() {
        return Cutscene::isActive() && !isPlayerInputEnabled() && flagship().damageOff.held() && !marksAreShown();
    }
};

TEST_F(MissionFrameTest, AStoryOpensWithACutsceneThatTheStartOfTheBattleDoesNotUndo) {
    for (std::string scene : {"BattleServices", "BattleScene"}) {
        SCOPED_TRACE(scene);
        auto& script = begin(scene);
        EXPECT_NEAR(distance(flagship().transform().position(), Vector3(30, 0, 40)), 0, 1);
        run(9.5);
        EXPECT_TRUE(playerWatches());
        EXPECT_EQ(the<BattleTrackingService>().session.gameTime, 0);
        if (scene == "BattleScene") EXPECT_TRUE(the<ObjectiveUIController>().screen.hidden.held());
        run(2);
        EXPECT_EQ(script.told, "skipped read ");
        EXPECT_TRUE(isPlayerInputEnabled() && !flagship().damageOff.held() && !Cutscene::isActive() && marksAreShown());
        if (scene == "BattleScene") EXPECT_FALSE(the<ObjectiveUIController>().screen.hidden.held());
    }
}

TEST_F(MissionFrameTest, AStoryGoesOnWhenItsAlertIsReplaced) {
    auto& script = begin("BattleScene");
    the<AlertUIController>().presentQuickAlert("title_wave", 60);
    run(0.1);
    EXPECT_EQ(script.told, "skipped read ");
}

TEST_F(MissionFrameTest, ACutsceneEndsWithItsScriptOrItsSceneButNotWithAnotherCutscene) {
    auto& script = begin("BattleServices");
    { Cutscene another; }
    EXPECT_TRUE(playerWatches());
    script.object().destroy();
    run(0.1);
    EXPECT_TRUE(isPlayerInputEnabled());

    begin("BattleScene");
    open(harmless({}), "BattleScene");
    ASSERT_TRUE(reach(BattleState::DidStart));
    EXPECT_TRUE(isPlayerInputEnabled() && !Cutscene::isActive() && marksAreShown());
}

TEST_F(MissionFrameTest, TheEndOfTheBattleStopsTheStoryAndOnlyAVictoryIsASuccess) {
    for (bool isWon : {true, false}) {
        auto& script = begin("BattleServices");
        int successes = 0;
        script.onMissionSuccess.subscribe(script, [&] { ++successes; });
        run(11);
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = isWon});
        run(10);
        EXPECT_EQ(script.told, "skipped read ended ");
        EXPECT_EQ(successes, isWon);
    }
}

TEST_F(MissionFrameTest, AScriptStopsTheFlagshipAndKeepsOrdersAway) {
    auto& script = begin("BattleScene");
    run(11);
    auto fliesAfterOrder = [&] {
        PlayerCommand::current().setWaypoint(PlayerShipUnit::of(flagship()), {30, 0, 300});
        run(1);
        return flagship().movementController()->isMoving();
    };
    ASSERT_TRUE(fliesAfterOrder());
    script.cancelAndBlockPlayerMovement();
    EXPECT_FALSE(fliesAfterOrder());
    script.unblockPlayerMovement();
    EXPECT_TRUE(fliesAfterOrder());
}

TEST_F(MissionFrameTest, ThePlayerHearsThatHeHasFailedAndThenThatHeMayGo) {
    auto& script = begin("BattleScene");
    run(11);
    script.enableEscapeAsDefeat(true);
    EXPECT_TRUE(BattleEndService::escapeAsDefeat());
    for (const char* key : {"title_mission_objectives_failed", "msg_escape_enabled"}) {
        EXPECT_EQ(the<AlertUIController>().model.quickText, key);
        run(2.5);
    }
}

struct EnemyWavesTest : WholeGameTest {
    /// Three waves of one ship, a minute apart.
    EnemyWaves& begin() {
        world.templates.add(
            "waves", R"({"components": {"EnemyWaves": {"enemyShipSpawns": [[0, 0, 300], [300, 0, 0], [0, 0, -300]],
            "infiniteEnemySpawn": false, "enemyWaves": 3, "waveSizeMin": 1, "waveSizeMax": 1, "waveIntervalMin": 60, "waveIntervalMax": 60}}})");
        open(harmless({"waves"}));
        EXPECT_TRUE(reach(BattleState::DidStart));
        return the<EnemyWaves>();
    }
};

TEST_F(EnemyWavesTest, ComeByTheClockOrOntoAClearFieldButNeverIntoACrowd) {
    EnemyWaves& waves = begin();
    run(2);
    EXPECT_EQ(waves.currentEnemyWave, 0) << "the mission has not asked for them";
    waves.canSpawnEnemyWaves = true;
    waves.maxConcurrentEnemies = 2;
    run(59);
    EXPECT_EQ(waves.currentEnemyWave, 1);
    EXPECT_TRUE(units().activeEnemyShips().at(0)->npcEnabled()) << "it has landed, and fights";
    run(3);
    EXPECT_EQ(waves.currentEnemyWave, 2);
    run(70);
    EXPECT_EQ(waves.currentEnemyWave, 2) << "two are a crowd";

    waves.maxConcurrentEnemies = 5;
    waves.enemyWaves = 4;
    run(1);
    sinkEnemies();
    run(1);
    EXPECT_EQ(waves.currentEnemyWave, 4) << "the last one does not wait for its minute";
    EXPECT_FALSE(waves.areCleared());
    sinkEnemies();
    run(70);
    EXPECT_TRUE(waves.areCleared());
    EXPECT_EQ(waves.currentEnemyWave, 4);
}

TEST_F(EnemyWavesTest, ShipsWithoutAPlaceStayAwayAndAnEmptyWaveDoesNotCount) {
    EnemyWaves& waves = begin();
    waves.canSpawnEnemyWaves = true;
    waves.waveSizeMin = waves.waveSizeMax = 5;
    waves.enemyShipSpawns = {{0, 0, 70}};
    EXPECT_TRUE(waves.spawnEnemyWave().empty()) << "the flagship is too near";
    EXPECT_EQ(waves.currentEnemyWave, 0);
    waves.enemyShipSpawns.push_back({0, 0, 200});
    EXPECT_EQ(waves.spawnEnemyWave().size(), 1u);
    mission().enemies.clear();
    EXPECT_TRUE(waves.spawnEnemyWave().empty());
    EXPECT_EQ(waves.currentEnemyWave, 1);
}
