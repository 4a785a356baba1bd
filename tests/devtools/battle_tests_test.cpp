/*
 * Runs the battle tests that are built into the game inside a real battle and asks afterwards what
 * went wrong. Each suite becomes a case of its own, which opens a battle, starts the suite by its
 * title and waits until it is over. Two more tests check that an error from elsewhere ends a
 * running suite and that the player's saves come out unchanged.
 */
#include "devtools/battle_tests/battle_tests.h"

#include <unistd.h>

#include "engine/data/json.h"
#include "foundation/records/player_profile.h"
#include "tests/missions/whole_game_fixture.h"

// GoogleTest finds this by the type of the argument and names the suite in its messages.
static void PrintTo(const BattleTestSuite& suite, std::ostream* out) { *out << suite.title; }

/// The tests that developers watch in a battle.
struct BattleTestsTest : WholeGameTest {
    void play(const std::string& suite, const std::string& scene = "BattleScene") {
        Constants::isEditorOrDebug = true;
        openInterface();
        open(harmless({}), scene);
        ASSERT_TRUE(reach(BattleState::DidStart, 30));
        the<BattleTests>().run(suite);
    }
    void playToTheEnd(const std::string& suite) {
        play(suite);
        ASSERT_TRUE(world.runUntil([&] { return !the<BattleTests>().isRunning(); }, 60 * 60));
    }
};

struct BattleTestSuiteTest : BattleTestsTest, testing::WithParamInterface<BattleTestSuite> {};

TEST_P(BattleTestSuiteTest, Passes) {
    playToTheEnd(GetParam().title);
    EXPECT_EQ(the<BattleTests>().whatIsWrong(), "");
}

INSTANTIATE_TEST_SUITE_P(, BattleTestSuiteTest, testing::ValuesIn(BattleTestSuite::all()),
                         [](auto& suite) { return suite.param.title; });

TEST_F(BattleTestsTest, WhateverFailsMeanwhileEndsThem) {
    play("Guns");
    run(20);
    ASSERT_TRUE(the<BattleTests>().isRunning());
    guarded([] { return "the pump"; }, [] { throw std::runtime_error("leaks"); });
    run(10);
    EXPECT_FALSE(the<BattleTests>().isRunning());
    EXPECT_EQ(the<BattleTests>().whatIsWrong(), "the pump: leaks");
    EXPECT_EQ(takeLog().size(), 1u);
}

TEST_F(BattleTestsTest, LeaveThePlayersSavesAlone) {
    // The process number keeps test runs that go on side by side out of each other's folders.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("orvik_battle_tests_" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    useFolder(folder);
    Constants::isEditorOrDebug = true;
    PrefsService::updateCurrency(ResourceType::Money, 1234);
    const std::string ships = toJson(PrefsService::playableShips()), profile = toJson(PrefsService::playerProfile());
    playToTheEnd("Units");
    state().notifyGameDidEnd(BattleEndReason::PlayerObjectiveFail);
    run(1);
    // Without a change here, finding the old profile again below would prove nothing.
    EXPECT_NE(toJson(PrefsService::playerProfile()), profile) << "the battle itself has counted";
    world.scenes.change("MenuScene");
    run(1);
    // The first pass looks at what the game holds after leaving the battle, the second at what it
    // has after a restart.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(toJson(PrefsService::playableShips()), ships);
        EXPECT_EQ(toJson(PrefsService::playerProfile()), profile);
        restart();
    }
    useFolder({});
    std::filesystem::remove_all(folder);
}
