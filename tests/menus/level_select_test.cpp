/*
 * Tests the level select scene in its two modes: the story, where an episode leads to a page of
 * missions, and the skirmish, where the player puts a battle together himself. LevelSelectTest
 * opens a mode and can replace the missions of an episode; SkirmishTest starts on the skirmish
 * page and reads or changes its model directly. Starting either one leaves a mission in the
 * GameSession and the way back in the scene parameters, and the tests look there.
 * SkirmishBattleTest goes further and fights one battle for each hazard.
 */
#include "menus/level_select/level_select_controller.h"

#include "battle/battle_state_service.h"
#include "devtools/bot/bot_player.h"
#include "engine/data/enum_values.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/level_select/mission_select_ui_controller.h"
#include "menus/level_select/skirmish_creator_ui_controller.h"
#include "tests/menus/menu_fixture.h"

struct LevelSelectTest : MenuTest {
    /// Also runs the game until the scene has changed.
    void openMode(LevelSelectMode mode) {
        LevelSelectController::open(mode);
        menuGame.runFrames(30);
    }
    // T comes from the fallback. Callers pass one that differs from the value they expect, so that
    // a missing entry fails; for a flag expected to be false, missing is as good as false.
    template <class T> T parameter(const std::string& key, T otherwise = {}) {
        return SceneLoadingService::instance()->params.get(key, otherwise);
    }
    /// The scripted skirmishes, with missions that have a battlefield.
    void fillEpisode(std::vector<MissionProgressItem> missions) {
        // A copy is changed and saved, so it has to happen before openMode if the scene is to show
        // it.
        Episode episode = *PrefsService::findEpisode("sk02");
        episode.missionItems = std::move(missions);
        PrefsService::saveEpisodeProgress(episode);
    }
    static constexpr const char* practice = "Levels/Missions/test_mission";
    static constexpr const char* unfinished = "Levels/Missions/empty_mission";
};

TEST_F(LevelSelectTest, AMissionOfTheStoryIsChosenAndLeadsBackHere) {
    fillEpisode({{practice, 1234567, true, true}, {unfinished, 0, true}});
    openMode(LevelSelectMode::Story);
    EXPECT_FALSE(tap("openEpisode", 2)) << "the second is not available, so there are only two to tap";
    // Two taps without a frame between them, as from an impatient player. The page is not there
    // yet, and after 60 frames one tap on start has to work.
    menuGame.interface->tap("openEpisode", 1);
    menuGame.interface->tap("openEpisode", 0);
    EXPECT_EQ(find<MissionSelectUIController>(), nullptr);
    menuGame.runFrames(60);
    menuGame.interface->tap("start");
    menuGame.runFrames(30);
    // 30 frames after the start the change of scene is still under way, and going back must call
    // it off. The 120 frames that follow are long enough for a mission to appear if it were not.
    tap("back");
    menuGame.runFrames(120);
    EXPECT_FALSE(GameSession::instance()->missionOverride) << "he has turned back in time";
    tap("openEpisode", 1);

    // A reference, so the checks below see what each tap has changed.
    const MissionSelectModel& model = the<MissionSelectUIController>().model;
    EXPECT_EQ(model.selectedMission, practice);
    EXPECT_EQ(model.highScore, 1234567);
    EXPECT_TRUE(model.missions.at(1).isLocked) << "it has no battlefield yet";
    tap("Hard");
    tap("choose");
    EXPECT_EQ(model.difficultySelector.selectedDifficulty, MissionDifficulty::Normal) << "each choice begins anew";
    tap("Hard");
    menuGame.interface->tap("start");
    menuGame.runFrames(30);
    // The same tap that reset the difficulty to Normal a moment ago must do nothing once the start
    // is under way. The mission that arrives is therefore Hard.
    menuGame.interface->tap("choose");
    EXPECT_EQ(model.difficultySelector.selectedDifficulty, MissionDifficulty::Hard) << "it is on its way";
    menuGame.runFrames(120);
    EXPECT_EQ(GameSession::instance()->missionOverride->difficulty, MissionDifficulty::Hard);
    // These parameters bring the player back to the story page after the battle, not to the main
    // menu or the skirmish.
    EXPECT_EQ(parameter(SceneParameters::previousScene, -1), Constants::Scene::LevelSelectScene);
    EXPECT_EQ(parameter("levelSelect_mode", LevelSelectMode::Unknown), LevelSelectMode::Story);
    EXPECT_FALSE(parameter(SceneParameters::isInstantAction, false));
}

TEST_F(LevelSelectTest, EnterGoesOnWithTheStory) {
    openMode(LevelSelectMode::Story);
    // Sent as a key and not as a tap, so it tests what the page does with enter when no button is
    // named.
    menuGame.interface->handle({.kind = InputEvent::KeyDown, .key = "enter"});
    menuGame.runFrames(60);
    EXPECT_NE(find<MissionSelectUIController>(), nullptr);
}

TEST_F(LevelSelectTest, WhoIsGivenAShipDoesNotFitOutHisOwnFirst) {
    fillEpisode({{"Levels/Missions/e0m1/e0m1", 0, true}});
    openMode(LevelSelectMode::Story);
    tap("openEpisode", 1);
    menuGame.runFrames(60);
    tap("start");
    // Nobody taps launch here. A stop in the hangar would last until the time is up and fail the
    // test.
    EXPECT_TRUE(menuGame.runUntil([&] { return menuGame.scene().name == "BattleScene"; }, 10));
}

TEST_F(LevelSelectTest, WithoutAMissionThereIsNothingToStart) {
    fillEpisode({{unfinished, 0, true}});
    openMode(LevelSelectMode::Story);
    tap("openEpisode", 0);
    EXPECT_TRUE(tap("back"));
    tap("openEpisode", 1);
    // The only mission is locked, so none is selected and start cannot be tapped. The way out
    // still works: the first back closes the missions, the second leaves for the menu.
    EXPECT_EQ(the<MissionSelectUIController>().model.selectedMission, "");
    EXPECT_FALSE(tap("start"));
    EXPECT_TRUE(tap("back"));
    EXPECT_TRUE(tap("back"));
    EXPECT_EQ(menuGame.scene().name, "MenuScene");
}

struct SkirmishTest : LevelSelectTest {
    SkirmishTest() {
        PrefsService::setDidSeeHangar(true);
        openMode(LevelSelectMode::Skirmish);
    }
    SkirmishCreatorUIController& creator() { return the<SkirmishCreatorUIController>(); }
    SkirmishModel& model() { return creator().model; }
    void playToTheEnd() {
        // The condition does the tapping: it is tried again until the hangar has its button, and
        // the first success ends the wait.
        ASSERT_TRUE(menuGame.runUntil([&] { return menuGame.interface->tap("launch"); }, 10)) << "from the hangar";
        ASSERT_TRUE(menuGame.runUntil([&] { return menuGame.scene().name == "BattleScene"; }, 10));
        menuGame.scene().create("player").add<BotPlayer>();
        // The bot has up to 20 minutes of game time to bring the battle to an end, won or lost.
        ASSERT_TRUE(menuGame.runUntil([] { return BattleStateService::instance()->gameDidEnd(); }, 20 * 60));
        for (const char* button : {"next", "finish"})
            ASSERT_TRUE(menuGame.runUntil([&] { return menuGame.interface->tap(button); }, 30)) << button;
        menuGame.runFrames(60);
    }
};

TEST_F(SkirmishTest, OffersWhatTheResourcesHave) {
    // Lower bounds where more resources may be added, an exact number for the handicaps, which
    // later tests address by place.
    EXPECT_GE(model().maps.size(), 13u);
    EXPECT_GE(model().enemyBehaviors.size(), 10u);
    EXPECT_EQ(model().handicaps.size(), 14u);
    EXPECT_GE(model().enemyTypes.size(), 10u);
    // The first entries matter, since they are what a new skirmish begins with.
    EXPECT_EQ(model().hazards.front(), "title_none");
    EXPECT_EQ(model().gameModes.front(), "game_mode_title_elimination");
    EXPECT_GE(model().gameModes.size(), 3u);
    EXPECT_TRUE(std::ranges::is_sorted(model().enemyTypes));
}

TEST_F(SkirmishTest, EachEnemyIsItsOwn) {
    // Refers to the list and not to one enemy, so it stays good while addEnemy makes the list
    // grow.
    auto& enemies = model().enemies;
    tap("addEnemy");
    EXPECT_EQ(model().handicaps[size_t(enemies[0].handicap)], "0%");
    // Place 0 is the weakest handicap and the last place the strongest. A new enemy must take
    // neither from the one before it but start at 0%.
    enemies[0].handicap = 0;
    tap("addEnemy");
    EXPECT_EQ(model().handicaps[size_t(enemies[1].handicap)], "0%") << "whatever the last one has";
    enemies[1].handicap = int(model().handicaps.size()) - 1;
    enemies[1].enemyBehavior = 9;
    tap("addEnemy");
    // Takes away the third enemy, counted from 0, so the two with settings of their own remain.
    tap("removeEnemy", 2);
    const Mission mission = creator().generateMission();
    ASSERT_EQ(mission.enemies.size(), 2u);
    const Ship& weak = mission.enemies[0];
    const Ship& strong = mission.enemies[1];
    // The weakest handicap leaves 0.4 of the hit points and the strongest gives 3 times as many,
    // so the two ships are 7.5 times apart.
    EXPECT_FLOAT_EQ(strong.maxHitPoints / weak.maxHitPoints, 3 / 0.4f);
    EXPECT_EQ(weak.npcBehaviorType, BehaviorType::Agile);
    EXPECT_EQ(strong.npcBehaviorType, BehaviorType::Rammer);
    EXPECT_FALSE(mission.isScaled) << "the battle does that";

    tap("skirmish_title_unit_count");
    EXPECT_EQ(creator().generateMission().enemies.size(), 12u) << "six of each, from the middle of the slider";
}

TEST_F(SkirmishTest, ABattleNeedsSomebodyToFight) {
    // Without enemies the page says what is missing and stays. After one is added, the same tap
    // has to go through.
    tap("start");
    EXPECT_TRUE(model().isMissingEnemies);
    EXPECT_FALSE(model().difficultySelector.isStarting);
    tap("addEnemy");
    tap("skirmish_title_pickups");
    tap("start");
    menuGame.runFrames(120);
    const Mission& mission = GameSession::instance()->missionOverride.value();
    EXPECT_EQ(mission.outlawsMission, Outlaws::MissionType::Elimination);
    EXPECT_TRUE(mission.pickup && !mission.canEscape && mission.spawnEnemiesOnStart);
    // The battle is told that it is a skirmish, and the mode entry says which page to open
    // afterwards.
    EXPECT_TRUE(parameter(SceneParameters::isInstantAction, false));
    EXPECT_EQ(parameter("levelSelect_mode", LevelSelectMode::Unknown), LevelSelectMode::Skirmish);
}

TEST_F(SkirmishTest, WhoTurnsBackFindsHisChoices) {
    for (const char* list : {"skirmish_title_game_mode", "skirmish_title_hazard", "skirmish_title_map"}) {
        tap(list);
        tap("choose", 2);
    }
    // Three added and one removed leaves two, so that enemies[1] exists and is the last one, whose
    // hit points chosen() compares.
    for (const char* button : {"addEnemy", "addEnemy", "addEnemy", "removeEnemy", "Hard"}) tap(button);
    model().enemies[1].handicap = 9;
    // Compares the mission that would be made and not the places in the lists, because those
    // places may shift while the choice stays the same.
    auto chosen = [&] {
        const Mission mission = creator().generateMission();
        return std::tuple(mission.outlawsMission, mission.getHazardType(), mission.skyboxPath, mission.difficulty,
                          mission.enemies.size(), mission.enemies.back().maxHitPoints);
    };
    const auto before = chosen();
    tap("start");
    ASSERT_TRUE(menuGame.runUntil([&] { return menuGame.scene().name == "HangarScene"; }, 10));
    tap("back");
    ASSERT_TRUE(find<SkirmishCreatorUIController>());
    EXPECT_EQ(chosen(), before);
    // The third enemy comes and goes again. If the two that were brought back shared their
    // settings with it or with each other, the hit points would differ now.
    tap("addEnemy");
    tap("removeEnemy", 2);
    EXPECT_EQ(chosen(), before) << "each enemy is still its own";
    tap("back");
    // A choice remembered by its place in a sorted list would now mean something else.
    currentLanguage = DisplayLanguage::ChineseSimplified;  // their names come in another order
    openMode(LevelSelectMode::Skirmish);
    EXPECT_EQ(chosen(), before) << "also when he has been in the menu";
    EXPECT_TRUE(tap("start"));
}

TEST_F(SkirmishTest, AnotherModeKeepsTheWeatherThatItHas) {
    for (auto [title, kept] :
         {std::pair{"hazard_title_minefield", "hazard_title_minefield"}, {"hazard_title_solar_flare", "title_none"}}) {
        tap("skirmish_title_game_mode");
        tap("choose", 0);
        // Looked up by title in the list of mode 0. The hazard is set directly, and the change of
        // mode must then decide whether it can stay.
        model().hazard = int(std::ranges::find(model().hazards, title) - model().hazards.begin());
        tap("skirmish_title_game_mode");
        tap("choose", 2);
        // Mode 2 offers the minefield, perhaps in another place, but no solar flare, which falls
        // back to none. Hence the comparison by title.
        EXPECT_EQ(model().hazards[size_t(model().hazard)], kept);
    }
}

/// Each hazard once, and the modes in turn.
struct SkirmishBattleTest : SkirmishTest, testing::WithParamInterface<Outlaws::HazardType> {
    // The option is tapped only if its list could be opened.
    bool choose(const char* list, size_t option) { return tap(list) && tap("choose", int(option)); }
    /// In the next mode that has it.
    void choose(Outlaws::HazardType hazard) {
        const size_t modes = model().gameModes.size();
        for (size_t mode = 0; mode < modes; ++mode) {
            // Begins at the hazard's own number and goes round. With 3 modes, hazard 4 tries mode
            // 1, then 2, then 0, so the battles are spread over the modes and no mode is left out.
            ASSERT_TRUE(choose("skirmish_title_game_mode", (size_t(hazard) + mode) % modes));
            // The size is read anew each time, because the hazards on offer depend on the mode
            // just chosen.
            for (size_t option = 0; option < model().hazards.size(); ++option) {
                ASSERT_TRUE(choose("skirmish_title_hazard", option));
                // Asks the finished mission instead of the title. Returning here leaves mode and
                // hazard as they are, ready for the battle.
                if (creator().generateMission().getHazardType() == hazard) return;
            }
        }
        FAIL() << "no mode offers it";
    }
};

TEST_P(SkirmishBattleTest, IsFoughtToItsEndAndLeadsBack) {
    choose(GetParam());
    for (int i = 0; i < 2; ++i) tap("addEnemy");
    tap("start");
    playToTheEnd();
    // model() looks for the creator in the current scene, so this also shows that the skirmish
    // page is open again.
    EXPECT_EQ(model().enemies.size(), 2u) << "as he has left it";
}

// One test for each value of the enum, so a new hazard is fought without a change here. gtest
// needs names that are unique and made of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Of, SkirmishBattleTest, testing::ValuesIn(valuesOf<Outlaws::HazardType>()),
                         [](const auto& info) { return nameOf(info.param); });
