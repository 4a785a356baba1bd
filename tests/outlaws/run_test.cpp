#include "battle/battle_end_service.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/turret.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/outlaws/outlaws_new_game_ui_controller.h"
#include "outlaws/map/outlaws_map_ui_controller.h"
#include "outlaws/outlaws_run.h"
#include "outlaws/results/outlaws_result_ui_controller.h"
#include "outlaws/results/reward_select_ui_controller.h"
#include "tests/missions/whole_game_fixture.h"

using Outlaws::Session;

/// A run as a player taps his way through it.
struct OutlawsRunTest : WholeGameTest {
    OutlawsRunTest() { openInterface(); }

    void begin(OutlawsGameMode mode) {
        world.scenes.change("OutlawsMenuScene");
        run(4);
        tap("newRun");
        const auto& cards = the<OutlawsNewGameUIController>().model.cards;
        tap("select", int(std::ranges::find(cards, mode, &RunModeCard::mode) - cards.begin()));
        tap("startRun");
        tap("launch");
        tap("answer", 1);
        await("OutlawsMapScene");
    }
    void await(const std::string& scene) {
        ASSERT_TRUE(world.runUntil([&] { return world.scene().name == scene; }, 30)) << scene;
        run(1);
    }
    /// To the first node ahead; the battle there ends at once.
    void fightNext(bool isWon) {
        const std::string next = OutlawsRun::here(*saved().currentSector).forwardNeighbors.begin()->first;
        tap("node " + next);
        tap("move");
        await("BattleScene");
        ASSERT_TRUE(world.runUntil(
            [&] {
                world.interface->tap("skip");
                return state().gameDidStart();
            },
            60));
        if (!isWon) flagship().setHitPoints(0);
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = isWon, .endImmediately = true});
        if (!mission().skipResults)
            for (const char* button : {"next", "finish"}) tap(button);
        await("OutlawsMapScene");
    }
    static const Session& saved() { return PrefsService::playableOutlawsSession(); }
    static double money() { return PrefsService::playerCurrencies().at(ResourceType::Money); }
    OutlawsMapModel& map() { return the<OutlawsMapUIController>().model; }
};

TEST_F(OutlawsRunTest, TheTutorialIsOverAtItsBossAndPaysOnce) {
    begin(OutlawsGameMode::Tutorial);
    while (!world.interface->tap("choose")) tap("next");  // the first answer is to listen
    for (int step = 1; step <= 13; ++step) tap("read");
    EXPECT_TRUE(map().focused) << "she has shown how";
    while (world.interface->tap("next")) run(1);
    world.interface->tap("node 0-0");
    EXPECT_EQ(map().nodes.size(), 6u);
    EXPECT_FALSE(world.interface->tap("move")) << "nobody has chosen where to";
    world.interface->tap("node 2-0");
    EXPECT_FALSE(map().focused) << "too far";
    double before = 0;
    for (int node = 1; node <= 5; ++node) {
        before = money();
        fightNext(true);
        EXPECT_EQ(saved().missions, node % 5);
    }
    EXPECT_TRUE(PrefsService::didCompleteOutlawsTutorial());
    const auto& results = the<OutlawsResultUIController>().model;
    EXPECT_EQ(results.title, "outlaws_map_result_tutorial_complete");
    EXPECT_TRUE(results.totals.front().isBest);
    EXPECT_TRUE(saved().isEmpty()) << "whoever quits here is paid, and not paid again";
    EXPECT_GE(money(), before + 1 * 10000 + 5 * 3500);
    EXPECT_EQ(PrefsService::playerProfile().outlaws.best.missions, 5);
    for (const char* button : {"next", "finish"}) tap(button);
    await("OutlawsMenuScene");
    EXPECT_FALSE(world.interface->tap("continue"));
}

TEST_F(OutlawsRunTest, AShipThatSinksEndsTheRunAndAnEmptyTankStopsIt) {
    begin(OutlawsGameMode::Normal);
    const std::string sector = saved().currentSector->name;
    PrefsService::updateFuel(-93);
    tap("node " + OutlawsRun::here(*saved().currentSector).forwardNeighbors.begin()->first);
    tap("move");
    run(2);
    EXPECT_EQ(world.scene().name, "OutlawsMapScene") << "7 of fuel, and it takes 8";
    PrefsService::updateFuel(93);

    world.scenes.change("MenuScene");  // he goes, and comes back
    run(1);
    restart();
    world.scenes.change("OutlawsMenuScene");
    run(4);
    tap("continue");
    await("OutlawsMapScene");
    EXPECT_TRUE(map().sector.ends_with(sector));
    fightNext(false);
    EXPECT_EQ(the<OutlawsResultUIController>().model.title, "outlaws_map_result_game_over");
    EXPECT_TRUE(saved().isEmpty());
}

TEST_F(OutlawsRunTest, OfAOneShotRunThePlayerKeepsWhatHeHasChosen) {
    const size_t owned = PrefsService::loadTurretsOwned(false).size();
    const double before = money();
    begin(OutlawsGameMode::OneShot);
    fightNext(false);
    EXPECT_FALSE(saved().isEmpty()) << "it waits until he has chosen, also when the game is closed meanwhile";
    world.scenes.change("OutlawsMapScene");
    run(1);
    tap("next");
    const RewardSelectModel& choice = the<RewardSelectUIController>().model;
    const int64_t all = choice.money;
    tap("loot");
    const int worth = choice.worth;
    ASSERT_GT(worth, 0);
    tap("move");
    EXPECT_EQ(choice.money, all - worth);
    tap("claim");
    tap("answer", 1);
    EXPECT_FALSE(world.interface->tap("claim")) << "once";
    EXPECT_TRUE(saved().isEmpty());
    tap("finish");
    await("OutlawsMenuScene");
    restart();
    EXPECT_EQ(PrefsService::loadTurretsOwned(false).size(), owned + 1);
    EXPECT_EQ(money(), before + double(all - worth));
}

TEST_F(OutlawsRunTest, ASectorThatWasDamagedIsReplaced) {
    Session run = OutlawsRun::begin(OutlawsGameMode::Normal);
    EXPECT_TRUE(OutlawsRun::isWhole(*run.currentSector));
    const std::string boss = run.previousBoss;
    run.currentSector->map[1].mission.reset();
    EXPECT_FALSE(OutlawsRun::isWhole(*run.currentSector));
    PrefsService::updatePlayableOutlawsSession(run);
    world.scenes.change("OutlawsMapScene");
    this->run(1);
    EXPECT_TRUE(OutlawsRun::isWhole(*saved().currentSector));
    EXPECT_NE(saved().previousBoss, boss);
}
