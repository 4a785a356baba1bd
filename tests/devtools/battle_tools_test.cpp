/*
 * Uses the developers' tools in a running battle through the same buttons and keys as they do: the
 * god mode, the mission editor, the demonstration flight and the switches that hide parts of the
 * screen. The fixture turns the debug flag on, builds the interface and waits until a harmless
 * battle has started. The editor can be opened only while the game is paused; it holds the mission
 * as text, which its switches rewrite and which "apply" plays as a new battle. A test therefore
 * changes the text, applies it and then looks at the mission that is really being played.
 */
#include "battle/battle_launch.h"
#include "devtools/battle_debug_ui_controller.h"
#include "devtools/cheats_controller.h"
#include "devtools/ship_demo.h"
#include "engine/interface/interface.h"
#include "foundation/interface_texts.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "outlaws/outlaws_run.h"
#include "ships/ship_spawn_service.h"
#include "tests/missions/whole_game_fixture.h"

/// What developers have in a battle, used as they do.
struct BattleToolsTest : WholeGameTest {
    BattleToolsTest() {
        // Set before the battle is opened, because the tools are present or absent from the
        // loading of the scene on.
        Constants::isEditorOrDebug = true;
        world.interface = std::make_unique<ui::Interface>(world);
        InterfaceTexts::provide(*world.interface);
        open(harmless({}), "BattleScene");
        EXPECT_TRUE(reach(BattleState::DidStart, 30));
    }
    // Tells whether the tap was accepted, and runs 40 frames so that its effects are there when
    // the caller looks.
    bool tap(const std::string& widget) {
        bool isDone = world.interface->tap(widget);
        world.runFrames(40);
        return isDone;
    }
    BattleDebugModel& editor() { return the<BattleDebugUIController>().model; }
    // The game has to be running when this is called: the first tap must be refused, and "pause"
    // must still be there to be tapped.
    void openEditor() {
        EXPECT_FALSE(tap("open")) << "only while the game is paused";
        EXPECT_TRUE(tap("pause") && tap("open"));
    }
};

TEST_F(BattleToolsTest, AreNotThereForPlayers) {
    Constants::isEditorOrDebug = false;
    // The scene the fixture opened has the tools already, so it is loaded once more without the
    // flag.
    world.scenes.change("BattleScene");
    world.runFrames(2);
    EXPECT_EQ(world.scene().first<BattleDebugUIController>(Which::All), nullptr);
    EXPECT_EQ(world.scene().first<CheatsController>(Which::All), nullptr);
}

TEST_F(BattleToolsTest, FiveQuickTapsOnTheArmourMakeAGodAndFiveMoreAMortal) {
    run(3);  // the displays come one after the other
    // Taken before the god mode, as the measure for both directions: five times the turret damage
    // with it, and the old values after it.
    const auto mortal = buffsOf(flagship());
    flagship().setHitPoints(100);
    auto tapOnce = [&] {
        EXPECT_TRUE(world.interface->tap("onContainerPressed"));
        world.runFrames(10);
    };
    for (int i = 0; i < 4; ++i) tapOnce();
    run(1.5);
    // The pause of 1.5 seconds ends the first series, so this tap counts as one and not as the
    // fifth. The four that follow complete the new series.
    tapOnce();
    EXPECT_FALSE(the<CheatsController>().isGodMode()) << "he has paused";
    for (int i = 0; i < 4; ++i) tapOnce();
    EXPECT_TRUE(the<CheatsController>().isGodMode());
    EXPECT_EQ(flagship().currentHitPoints(), flagship().ship.getMaxHp());
    EXPECT_FLOAT_EQ(flagship().buff(BuffType::TurretDamage), mortal[BuffType::TurretDamage] * 5);
    for (int i = 0; i < 5; ++i) tapOnce();
    // Compared with a tolerance, since multiplying a float and undoing it need not give back the
    // very same bits.
    for (BuffType type : valuesOf<BuffType>()) EXPECT_NEAR(flagship().buff(type), mortal[type], 1e-4) << nameOf(type);
}

TEST_F(BattleToolsTest, TheEditorsSwitchesWriteIntoTheText) {
    openEditor();
    EXPECT_FALSE(editor().isUnsaved);
    struct Case {
        const char* control;
        std::function<bool(const Mission&)> isOn;
    };
    for (const Case& c : std::vector<Case>{
             {"With obstacles", [](auto& m) { return m.obstacle.has_value(); }},
             {"With pickups", [](auto& m) { return m.pickup.has_value(); }},
             {"With a way out", [](auto& m) { return m.canEscape && m.escapeTimerSeconds == 5; }},
             {"With a reward", [](auto& m) { return !m.rewards.empty() && m.rewards[0].minAmount == 1000; }},
             {"Enemies at the start", [](auto& m) { return m.spawnEnemiesOnStart; }}}) {
        // Parsed anew from the editor's text at each call, so the checks see what was written and
        // not what the switch displays.
        auto written = [&] { return Mission::fromJsonString(editor().missionConfig); };
        EXPECT_FALSE(c.isOn(written())) << c.control;
        EXPECT_TRUE(tap(c.control));
        EXPECT_TRUE(c.isOn(written())) << c.control;
        EXPECT_TRUE(editor().isUnsaved);
        // The second tap has to take the entry out again, which also gives the next switch a text
        // without it.
        tap(c.control);
        EXPECT_FALSE(c.isOn(written())) << c.control;
    }
}

TEST_F(BattleToolsTest, AChangedMissionIsPlayed) {
    openEditor();
    // The mission begins with one enemy; two added and one removed make two, which is what is
    // counted after it is applied.
    tap("addEnemy");
    tap("addEnemy");
    tap("removeEnemy");
    tap("Enemies at the start");
    const std::string text = editor().missionConfig;
    // Without its first character the text cannot be read as a mission.
    editor().missionConfig = text.substr(1);
    for (const char* way : {"apply", "As on a computer"}) {
        // Emptied each time, so that each of the two ways has to report the problem itself.
        editor().problem.clear();
        tap(way);
        EXPECT_NE(editor().problem, "") << "that is no mission";
        EXPECT_EQ(the<MissionConfigService>().missionConfig.enemies.size(), 1u);
    }
    EXPECT_TRUE(Constants::isPC()) << "the old battle goes on as it was";

    // The same text as before it was spoilt. This time it is played, and the computer switch
    // tapped above takes effect with it: until now the battle had gone on as on a computer.
    editor().missionConfig = text;
    tap("apply");
    world.runFrames(30);
    EXPECT_EQ(the<MissionConfigService>().missionConfig.enemies.size(), 2u);
    EXPECT_EQ(units().activeEnemyShips().size(), 2u);
    EXPECT_TRUE(SceneLoadingService::instance()->params.get(SceneParameters::isInstantAction, false));
    EXPECT_FALSE(editor().isUnsaved);
    EXPECT_FALSE(Constants::isPC()) << "as the switch says";
}

TEST_F(BattleToolsTest, WhatIsPastedIsReadAsMissionFilesAre) {
    openEditor();
    editor().missionConfig =
        R"({ "extends": "Levels/Missions/test_mission", "enemies": [{"extends": "enemy_raider", "maxHp": 7}] })";
    // The second pass applies the text as the reopened editor shows it. Values that were inherited
    // or left to their defaults have to survive being written out and read back.
    for (int i = 0; i < 2; ++i) {  // then what the editor has made of it
        tap("apply");
        const Mission& played = the<MissionConfigService>().missionConfig;
        EXPECT_EQ(played.difficulty, MissionDifficulty::Normal) << "as the other one says";
        EXPECT_TRUE(played.applyDifficultyScaling && played.allowSupportPowers) << "as nobody says";
        EXPECT_EQ(played.enemies.at(0).turretLoadout.size(), 1u);
        ASSERT_TRUE(reach(BattleState::DidStart, 30));
        openEditor();
    }
}

TEST_F(BattleToolsTest, AChangedBattleOfARunLeadsBackIntoTheRun) {
    PrefsService::updatePlayableOutlawsSession(OutlawsRun::begin(OutlawsGameMode::OneShot));
    BattleLaunch{.mission = harmless({}), .from = Constants::Scene::OutlawsMapScene}.start();
    // The battle of the fixture has the same scene name but has already started. Asking for one
    // that has not started makes sure that the new one is meant.
    auto isIn = [&](const char* scene) { return world.scene().name == scene && !state().gameDidStart(); };
    ASSERT_TRUE(world.runUntil([&] { return isIn("BattleScene"); }, 20));
    ASSERT_TRUE(reach(BattleState::DidStart, 30));
    openEditor();
    tap("apply");
    state().quit();
    // The changed battle still has to know where it was launched from, or quitting would not lead
    // back to the map.
    ASSERT_TRUE(world.runUntil([&] { return world.scene().name == "OutlawsMapScene"; }, 20));
    EXPECT_TRUE(PrefsService::isOneShotContext()) << "with its own purse";
}

TEST_F(BattleToolsTest, TheTestMissionIsFlownOutsideOfARunWithThePlayersOwnShip) {
    PrefsService::updatePlayableOutlawsSession(OutlawsRun::begin(OutlawsGameMode::Normal));
    GameSession::instance()->didShowSplash = true;
    world.scenes.change("MenuScene");
    world.runFrames(1);
    // A copy, so that unlocking it does not touch the record it comes from.
    Ship own = *Ship::named("player_talon");
    own.isUnlocked = true;
    PrefsService::setCurrentPlayerShip(own);
    // Named in full because the fixture's own tap(), which goes by widgets and runs 40 frames,
    // hides this one.
    for (const char* button : {"start", "test", "launch"}) WholeGameTest::tap(button);
    ASSERT_TRUE(world.runUntil([&] { return world.scene().name == "BattleScene"; }, 20));
    ASSERT_TRUE(reach(BattleState::DidStart, 30));
    EXPECT_EQ(flagship().ship.prefabName, "player_talon");
    EXPECT_FALSE(PrefsService::isOutlawsContext());
}

TEST_F(BattleToolsTest, AGeneratedMissionIsAnEmptyBattlefieldOfItsType) {
    const Mission mission = BattleDebugUIController::generateMission(Outlaws::MissionType::Elimination);
    EXPECT_EQ(mission.outlawsMission, Outlaws::MissionType::Elimination);
    EXPECT_TRUE(mission.enemies.empty() && mission.friendlies.empty());
    EXPECT_FALSE(mission.mapPaths.empty());
}

TEST_F(BattleToolsTest, AnAssassinationWithoutAVictimSaysWhatIsMissing) {
    openEditor();
    // The generated mission has no enemies, so nobody can be the victim. Applying it is refused,
    // the editor stays open with its text, and one added enemy is enough to make it playable.
    Mission mission = BattleDebugUIController::generateMission(Outlaws::MissionType::Assassination);
    editor().missionConfig = toJson(mission, JsonStyle::Brief);
    tap("apply");
    EXPECT_THAT(editor().problem, testing::HasSubstr("needs an enemy"));
    tap("addEnemy");
    tap("apply");
    EXPECT_EQ(editor().problem, "");
}

TEST_F(BattleToolsTest, TheShipShowsItselfAndIsThePlayersAgain) {
    ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named("enemy_raider"), {.position = {0, 0, 150}}, {});
    openEditor();
    tap("flyShip");
    EXPECT_EQ(world.cameras.degreesHigh, 90);
    const Vector3 before = world.cameras.main().transform.position();
    send({.kind = InputEvent::KeyDown, .key = "w"}, 30);
    const Vector3 ahead = world.cameras.main().transform.forward();
    // The heading is remembered before the pointer moves; 100 pixels sideways have to turn the
    // view by about 12 degrees.
    pointAt(world.input.pointer() + Vector2{100, 0});
    EXPECT_NEAR(angleBetween(world.cameras.main().transform.forward(), ahead), 12, 1) << "the mouse steers";
    the<ShipDemo>().model.missileShots = 3;
    send({.kind = InputEvent::KeyDown, .key = "right button"});
    run(20);
    EXPECT_GT(distance(world.cameras.main().transform.position(), before), 10);
    EXPECT_TRUE(world.scene().find("avatar/fly_avatar/jets/forward")->active());
    // Two of the three missiles go with the first volley. The one that remains is too few for a
    // second, so it is still there after 20 seconds.
    EXPECT_EQ(the<ShipDemo>().model.missileShots, 1) << "two for each volley, and none is left for a last one";
    EXPECT_GT(length(flagship().transform().position()), 1) << "it flies by itself";
    press("space");
    run(1);
    EXPECT_FALSE(world.scene().find("avatar"));
    // Whatever the demonstration held has to be let go: the camera, the mouse and the protection
    // of the flagship. One hold left over would reach into the player's battle.
    EXPECT_FALSE(world.cameras.released.held() || world.input.mouseOff.held() || flagship().damageOff.held());
    EXPECT_TRUE(marksAreShown());
}

TEST_F(BattleToolsTest, TheDemonstrationTurnsAroundWhateverItIsTold) {
    const Vector3 faraway{900, 0, 0};
    world.scene().instantiate("lane_buoy", {.position = faraway});
    auto seesIt = [&](const char* what) {
        openEditor();
        the<BattleDebugUIController>().model.demoTarget = what;
        tap("look");
        run(2);
        // The buoy is 900 from the origin, so a camera that circles the flagship is much farther
        // than 200 from it.
        const bool isNear = distance(world.cameras.main().transform.position(), faraway) < 200;
        // Ends the demonstration before the next call, which needs the game running to open the
        // editor again.
        the<ShipDemo>().toggleDemoCamera(false);
        return isNear;
    };
    EXPECT_TRUE(seesIt("lane_buoy"));
    EXPECT_FALSE(seesIt("")) << "the flagship";
}

TEST_F(BattleToolsTest, PartsOfTheScreenCanBeHiddenForAPicture) {
    openEditor();
    for (const char* part : {"Controls and displays", "Signs on the ice", "Names of keys"}) EXPECT_TRUE(tap(part));
    // Each switch is a hold of its own, and all of them have to be released by the second tap.
    EXPECT_TRUE(BattleView::current().displaysOff.held() && world.interface->keyHintsOff.held());
    EXPECT_FALSE(marksAreShown());
    for (const char* part : {"Controls and displays", "Signs on the ice", "Names of keys"}) tap(part);
    EXPECT_FALSE(BattleView::current().displaysOff.held() || world.interface->keyHintsOff.held());
    EXPECT_TRUE(marksAreShown());
}
