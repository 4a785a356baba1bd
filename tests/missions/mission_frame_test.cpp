/*
 * Plays whole missions in a simulated world and compares what the mission frame does with fixed
 * times, texts and counts. The first group of tests opens a map whose script tells a story with a
 * ten-second cutscene; each test then runs the clock to a chosen point of that story and looks at
 * the script, the flagship or the screen. The second group opens a map with enemy waves and
 * changes their settings while the battle runs. Both open a battle first and wait for it to have
 * started, because the components they fetch belong to the scene just opened.
 */
#include "battle/battle_end_service.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/defaults_service.h"
#include "missions/frame/countdown.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/mission_helper_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/player_ship_unit.h"
#include "ships/ship_spawn_service.h"
#include "tests/missions/whole_game_fixture.h"

/// Opens with a cut-scene of ten seconds, and writes down how far it has come.
class TestMissionController : public MissionHelperController {
public:
    // Grows by one word and a space with each callback and each step of the story, so comparing
    // the whole string checks the order, the repeats and what never happened.
    std::string told;

    void onStart() override { told += "here "; }

protected:
    std::string getStringResPrefix() const override { return "e1m1_"; }
    void onBattleWillStart(bool didSkipIntro) override { told += didSkipIntro ? "skipped " : "introduced "; }
    void onBattleDidStart() override { told += "started "; }
    void onBattleDidEnd() override { told += "ended "; }
    Routine story() override {
        {
            // Lives only as long as the inner braces. Without them the cutscene would last through
            // the five-second wait as well, and the player would still be watching when "read " is
            // written.
            Cutscene cutscene;
            co_await announce("1", 10);
        }
        told += "read ";
        // Leaves a gap between about 10 and 15 seconds. Tests that run 11 seconds stop inside it,
        // with the cutscene over and the story not yet finished.
        co_await seconds(5);
        told += "waited ";
    }
};
static const RegisterComponent<TestMissionController> registered;

struct MissionFrameTest : WholeGameTest {
    MissionFrameTest() {
        // The flagship is to appear at the child "start", and the tests compare its position with
        // these same numbers.
        world.templates.add("story", R"({"components": {"TestMissionController": {"playerShipSpawn": "start"}},
                                         "children": {"start": {"position": [30, 0, 40]}}})");
    }
    // Returns a script that belongs to the scene just opened. The extra 0.1 seconds let the story
    // reach its cutscene. Whoever opens another battle must fetch the script again.
    TestMissionController& begin(const std::string& scene) {
        open(harmless({"story"}), scene);
        EXPECT_TRUE(reach(BattleState::DidStart));
        run(0.1);
        return the<TestMissionController>();
    }
    /// Nothing of the battle is his.
    bool playerWatches() {
        // Holds only when the four signs agree. Its opposite proves little, since one sign alone
        // could make it false, so tests of the end of a cutscene check the signs one by one.
        return Cutscene::isActive() && !isPlayerInputEnabled() && flagship().damageOff.held() && !marksAreShown();
    }

    /// Whoever waits for something.
    struct Listener : Scope {
        // Empty while the wait lasts. False is a proper answer too, so the end is recognised by
        // there being a value and not by the value itself.
        std::optional<bool> came;
        // Takes the wait by value, so the coroutine keeps its own copy while it is suspended.
        Routine listen(Wait wait) { came = co_await wait; }
    };
    /// How long a wait takes, and whether it came.
    std::pair<double, bool> take(const Wait& wait) {
        // Measures game time, not real time. A wait that does not end within the limit of 60 fails
        // the test and is reported as not having come, so the caller still gets a pair to compare.
        Listener listener;
        const double began = world.clock.gameSeconds;
        listener.listen(wait);
        EXPECT_TRUE(world.runUntil([&] { return listener.came.has_value(); }, 60)) << "it hangs";
        return {world.clock.gameSeconds - began, listener.came.value_or(false)};
    }
};

TEST_F(MissionFrameTest, AStoryOpensWithACutsceneThatTheStartOfTheBattleDoesNotUndo) {
    // Runs once with the services alone and once with the full screen. The objective display is
    // looked up only in the second, where it exists.
    for (std::string scene : {"BattleServices", "BattleScene"}) {
        SCOPED_TRACE(scene);
        auto& script = begin(scene);
        EXPECT_NEAR(distance(flagship().transform().position(), Vector3(30, 0, 40)), 0, 1);
        // Together with the 0.1 seconds of begin this is 9.6, just before the cutscene ends. The
        // battle's own time must still be zero, although the battle has started.
        run(9.5);
        EXPECT_TRUE(playerWatches());
        EXPECT_EQ(the<BattleTrackingService>().session.gameTime, 0);
        if (scene == "BattleScene") EXPECT_TRUE(the<ObjectiveUIController>().screen.hidden.held());
        // Now 11.6 seconds have passed: "read " has been written at about 10, and "waited " is not
        // due before 15.
        run(2);
        EXPECT_EQ(script.told, "here skipped started read ");
        EXPECT_TRUE(isPlayerInputEnabled() && !flagship().damageOff.held() && !Cutscene::isActive() && marksAreShown());
        if (scene == "BattleScene") EXPECT_FALSE(the<ObjectiveUIController>().screen.hidden.held());
    }
}

TEST_F(MissionFrameTest, NothingIsToldBeforeTheScriptAndThePlayersShipAreThere) {
    // In a map, in the scene itself, and in a map that comes in the middle of the battle.
    world.templates.add("scene with a story",
                        R"({"children": {"script": {"extends": "story"}, "services": {"extends": "BattleServices"}}})");
    // Both rounds expect "skipped ", so for a map with this story the setting makes no difference
    // to what the script is told.
    for (bool skipsIntro : {false, true}) {
        Mission battle = harmless({"story"});
        battle.skipAllIntro = skipsIntro;
        open(battle);
        ASSERT_TRUE(reach(BattleState::DidStart));
        run(0.1);
        EXPECT_EQ(the<TestMissionController>().told, "here skipped started ");

        // The scene brings its own script as a child. With the map still listed there would be a
        // second one.
        battle.mapPaths.clear();
        open(battle, "scene with a story");
        EXPECT_NEAR(distance(flagship().transform().position(), Vector3(30, 0, 40)), 0, 1);
        ASSERT_TRUE(reach(BattleState::DidStart));
        run(0.1);
        EXPECT_EQ(the<TestMissionController>().told, "here skipped started ");
        EXPECT_TRUE(playerWatches());
    }
    open(harmless({}));
    ASSERT_TRUE(reach(BattleState::DidStart));
    run(1);
    // The battle has been running for a second, so this script hears neither that it will start
    // nor that it did. Its story is told all the same, and is past the cutscene after 11 seconds.
    world.scene().instantiate("story");
    run(11);
    EXPECT_EQ(the<TestMissionController>().told, "here read ");
}

TEST_F(MissionFrameTest, AStoryGoesOnWhenItsAlertIsReplaced) {
    auto& script = begin("BattleScene");
    // Takes the place of the ten-second announcement right at its beginning. The story must read
    // on within 0.1 seconds: it waits for its own alert to go, not for the ten seconds.
    the<AlertUIController>().presentQuickAlert("title_wave", 60);
    run(0.1);
    EXPECT_EQ(script.told, "here skipped started read ");
}

TEST_F(MissionFrameTest, WordsTakeTheSameTimeWithoutAScreen) {
    for (std::string scene : {"BattleServices", "BattleScene"}) {
        SCOPED_TRACE(scene);
        auto& script = begin(scene);
        // Lets the story's own announcement pass, so that it does not share the alert display with
        // the lines measured below.
        run(11);
        // Without a given time this line takes three seconds, while the next two take the two
        // seconds they ask for. The times must agree in both scenes, or a story would run
        // differently without a display.
        EXPECT_NEAR(take(script.say("6")).first, 3, 0.1);
        EXPECT_NEAR(take(script.say({.text = "7", .shown = LineShown::Quick, .seconds = 2})).first, 2, 0.2);
        EXPECT_NEAR(take(script.announce("objective_1", 2)).first, 2, 0.2);
        EXPECT_NEAR(take(script.presentRedAlert()).first, 3.75, 0.1);
    }
}

TEST_F(MissionFrameTest, ALineHasTheSpeakerTheTimeAndTheAnswerOfTheCampaignsScript) {
    auto& script = begin("BattleScene");
    // Refers to the controller's own model, so each check below sees its present state without
    // fetching it again.
    const AlertModel& shown = the<AlertUIController>().model;
    // Not measured with take, because this line stays until the player answers and would run into
    // the limit there.
    script.say("2");
    run(60);
    EXPECT_TRUE(shown.isSpeaking && shown.waitsForPlayer) << "he has all the time that he needs";
    EXPECT_EQ(shown.speech.portrait, "Characters/avatar_lily_uniform");
    // Replaces the line that was still waiting. It is read after 1 second and must be gone after
    // 3.1, so it ends by itself.
    script.say("9");
    run(1);
    EXPECT_FALSE(shown.waitsForPlayer) << "one speaks at a time";
    EXPECT_EQ(shown.speech.text, script.getMissionStringRes("9"));
    run(2.1);
    EXPECT_FALSE(shown.isSpeaking);

    // There is no text under this key. The wait still lasts the usual three seconds, and the slip
    // leaves exactly one entry in the log, which the exchange takes out as it counts.
    EXPECT_NEAR(take(script.say("objective_99")).first, 3, 0.1) << "a slip does not end the story";
    EXPECT_EQ(std::exchange(log, {}).size(), 1u);
}

TEST_F(MissionFrameTest, AWaitForSomebodyEndsWhateverBecomesOfHim) {
    auto& script = begin("BattleServices");
    run(11);
    ShipController& flagship = this->flagship();
    // The place is drawn around the ship's present position, so the answer comes before any game
    // time has passed.
    EXPECT_EQ(take(script.playerEnters({flagship.transform().position(), 5})).first, 0) << "it is there already";
    world.templates.add("gate", R"({"components": {"SphereCollider": {"radius": 10, "isTrigger": true}}})");
    // The sphere has a radius of 10 and so begins at z 80, and the course to z 140 leads right
    // through it. The gate is created inactive, and the wait for it is answered nevertheless.
    SceneObject& gate = world.scene().instantiate("gate", {.position = {30, 0, 90}, .active = false});
    flagship.movementController()->moveTo({30, 0, 140});
    EXPECT_TRUE(take(script.playerEnters(gate)).second);
    // The distance between the two centres when the answer comes. The sphere accounts for 10 of it
    // and the ship's own length for more: with her centre at z 70 it would be 20.
    const float away = 90 - flagship.transform().position().z;
    EXPECT_GT(away, 5) << "its bow is there first";
    EXPECT_LT(away, 30);

    // Gives handles instead of references, because one of these ships is destroyed during a wait
    // and its handle is used again afterwards.
    auto raider = [&] {
        return Handle(ShipSpawnService::spawnUnit(Faction::Neutral, *Ship::named("enemy_raider"),
                                                  {.position = {-200, 0, 0}}, {}));
    };
    Handle<ShipController> quick = raider(), slow = raider(), lost = raider();
    // Sixty units within a limit of 30 can be done, 400 within a limit of 2 cannot. The second
    // wait has to end with false instead of going on until the ship arrives.
    EXPECT_TRUE(take(script.sendTo(quick, {-200, 0, 60}, 30)).second);
    EXPECT_EQ(take(script.sendTo(slow, {-200, 0, -400}, 2)).second, false);
    // The ship vanishes in the middle of the next wait, is already gone in the one after, and
    // never existed in the last. Each must answer false, or the story would hang.
    lost->object().destroyAfter(1);
    EXPECT_EQ(take(script.enters(lost, gate)).second, false);
    EXPECT_EQ(take(script.sendTo(lost, {}, 30)).second, false) << "it is gone already";
    EXPECT_EQ(take(script.enters({}, gate)).second, false);
}

TEST_F(MissionFrameTest, ACutsceneEndsWithItsScriptOrItsSceneButNotWithAnotherCutscene) {
    auto& script = begin("BattleServices");
    { Cutscene another; }
    // The cutscene above has come and gone within the story's own. Its end must not hand the
    // battle back while the older one lasts.
    EXPECT_TRUE(playerWatches());
    // Destroys the script in mid-story. Its routine owns the cutscene, so the player must get his
    // controls back although the block in the story was never left normally.
    script.object().destroy();
    run(0.1);
    EXPECT_TRUE(isPlayerInputEnabled());

    begin("BattleScene");
    // Changes the scene while the story's cutscene is still on. The new battle has no script, so
    // anything still held back there would come from the old one.
    open(harmless({}), "BattleScene");
    ASSERT_TRUE(reach(BattleState::DidStart));
    EXPECT_TRUE(isPlayerInputEnabled() && !Cutscene::isActive() && marksAreShown());
}

TEST_F(MissionFrameTest, OfSeveralCutscenesTheNewestTurnsTheCamera) {
    begin("BattleScene");
    run(11);
    // Runs a moment so that the camera follows the latest change, then gives its turn about the
    // vertical axis, rounded so that it can be compared exactly with the second number of
    // lookFrom.
    auto seenFrom = [&] {
        run(0.1);
        return rounded(toAngles(the<BattleCameraService>().cutsceneVCam->transform().rotation()).y);
    };
    Cutscene outer;
    outer.show({{flagship().object(), 10}});
    outer.lookFrom({20, 150, 0});
    {
        Cutscene inner;
        inner.show({{flagship().object(), 10}});
        inner.lookFrom({20, 30, 0});
        EXPECT_EQ(seenFrom(), 30);
    }
    // The inner cutscene ended with its braces, and the outer one gets the camera back without
    // calling lookFrom again.
    EXPECT_EQ(seenFrom(), 150);
}

TEST_F(MissionFrameTest, ATimelineInACutsceneIsPlayedSkippedOrGivenUpButNeverLeftRunning) {
    begin("BattleServices");
    run(11);
    world.templates.add("film", R"({"components": {"TimelineDirector": {"length": 4}}})");
    auto& film = world.scene().instantiate("film").require<TimelineDirector>();
    BattleView& view = the<BattleView>();
    // Held by pointer so that it can be ended in the middle of a film, as the second round below
    // does.
    auto cutscene = std::make_unique<Cutscene>();
    EXPECT_NEAR(take(cutscene->play(film, false)).first, 4, 0.1);
    // The order matters: the round without skipping destroys the cutscene, so it has to be the
    // last. Either way the film is stopped after one of its four seconds and cannot have ended by
    // itself.
    for (bool skips : {true, false}) {
        Routine playing = cutscene->play(film);
        run(1);
        EXPECT_TRUE(film.playing() && view.letterBox.held() && view.skipOffers.held());
        if (skips) view.skip();
        else cutscene.reset();
        EXPECT_FALSE(film.playing() || playing.running() || view.skipOffers.held());
    }
    EXPECT_FALSE(view.letterBox.held());
}

TEST_F(MissionFrameTest, TextsHaveTheNamesOfThisBattle) {
    begin("BattleServices");
    auto& script = world.scene().create("defence").add<MissionHelperController>();
    // Fills the gap of that name in the mission's texts, as the next line shows in the finished
    // sentence.
    script.names["StructureName"] = "Low Lantern";
    EXPECT_EQ(script.primary("base_defense_objective_1").text, "Defend Low Lantern");
    EXPECT_TRUE(DefaultsService::isDefaultString(script.oneOf("elimination_msg_vip_escape")));
    EXPECT_EQ(script.oneOf("title_wave"), "title_wave");
}

TEST_F(MissionFrameTest, NobodySaysTheSameTwiceInARow) {
    begin("BattleServices");
    auto& script = world.scene().create("house").add<MissionHelperController>();
    std::set<std::string> said;
    std::string last;
    // Sixty draws give each of the three lines ample chance to come up. With only a few, the count
    // below could fail by bad luck.
    for (int i = 0; i < 60; ++i) {
        const std::string line = script.oneOf("base_defense_turret_activate");
        EXPECT_NE(line, last);
        said.insert(last = line);
    }
    EXPECT_EQ(said.size(), 3u);
}

TEST_F(MissionFrameTest, TheStoryMayGoOnWithoutTheFlagship) {
    for (bool isNeeded : {true, false}) {
        auto& script = begin("BattleServices");
        run(11);
        BattleEndService& verdict = the<BattleEndService>();
        // While this is held, losing the flagship does not decide the battle, so the story reaches
        // "waited " instead of being told that the battle has ended.
        if (!isNeeded) verdict.flagshipLossOff.hold(world.scene());
        flagship().setHitPoints(0);
        run(15);
        EXPECT_EQ(script.told, std::string("here skipped started read ") + (isNeeded ? "ended " : "waited "));
        EXPECT_EQ(state().gameDidEnd(), isNeeded);
        // Asks for a victory in both rounds. Where the loss has already decided the battle, the
        // defeat stands; where nothing was decided, the victory counts.
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
        EXPECT_EQ(state().battleEndResult(), isNeeded ? BattleEndResult::Defeat : BattleEndResult::Victory);
    }
}

TEST_F(MissionFrameTest, TheEndOfTheBattleStopsTheStoryAndOnlyAVictoryIsASuccess) {
    for (bool isWon : {true, false}) {
        auto& script = begin("BattleServices");
        int successes = 0;
        script.onMissionSuccess.subscribe(script, [&] { ++successes; });
        run(11);
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = isWon});
        // Runs to about 21 seconds, well past the 15 at which "waited " would be due. Its absence
        // shows that the story was stopped and not merely late.
        run(10);
        EXPECT_EQ(script.told, "here skipped started read ended ");
        // The flag counts as 1 or 0 here: one success for a victory, none for a defeat.
        EXPECT_EQ(successes, isWon);
    }
}

TEST_F(MissionFrameTest, AScriptStopsTheFlagshipAndKeepsOrdersAway) {
    auto& script = begin("BattleScene");
    run(11);
    // Gives a fresh order and allows a second for it to take effect. It serves as a check and also
    // to set the ship moving before each case.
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
    // Stopping comes second because nothing here switches it off again. The check expects movement
    // to differ from the flag: she sails on in the first round and lies still in the second.
    for (bool stops : {false, true}) {
        if (stops) script.stopInCutscenes();
        ASSERT_TRUE(fliesAfterOrder());
        const Cutscene cutscene;
        run(1);
        EXPECT_NE(flagship().movementController()->isMoving(), stops) << "otherwise she keeps her course";
    }
    // The last cutscene ended with the loop, and the course interrupted by it is taken up again
    // without a new order.
    run(1);
    EXPECT_TRUE(flagship().movementController()->isMoving()) << "she goes on";

    script.stopForStory();
    ASSERT_TRUE(fliesAfterOrder());
    // Gives up the course before the cutscene begins, so there must be nothing left to resume when
    // it ends.
    script.cancelPlayerMovement();
    {
        const Cutscene cutscene;
        run(1);
    }
    run(1);
    EXPECT_FALSE(flagship().movementController()->isMoving()) << "he has ordered something else since";
}

TEST_F(MissionFrameTest, ShipsLandWhereNothingLiesInTheirWay) {
    begin("BattleScene");
    world.scene().instantiate("obstacle_ice", {.position = {0, 0, 320}});
    run(0.1);
    // Both places lie 150 from the centre, but the ice stands farther out in line with the first.
    // They are about 212 apart, so a ship within 60 of one cannot be mistaken for a ship at the
    // other.
    const Pose blocked{{0, 0, 150}, {}}, open{{150, 0, 0}, {}};
    constexpr float near = 60;  // once it has landed, the ship begins to sail
    auto landed = [&](std::vector<Pose> places) {
        const ShipController* ship = MissionHelperController::land(Faction::Enemy, mission().enemies, places).front();
        run(15);
        return ship->transform().position();
    };
    EXPECT_LT(distance(landed({blocked, open}), open.position), near);
    // With no other choice the ship still comes, but far from the place she was given.
    EXPECT_GT(distance(landed({blocked}), blocked.position), 100) << "in front of what is in the way";
}

TEST_F(MissionFrameTest, ThePlayerHearsThatHeHasFailedAndThenThatHeMayGo) {
    auto& script = begin("BattleScene");
    run(11);
    script.enableEscapeAsDefeat(true);
    EXPECT_TRUE(BattleEndService::escapeAsDefeat());
    // Both messages must still appear in turn, so they may not depend on the script that caused
    // them.
    script.object().destroy();  // as a trader does
    for (const char* key : {"title_mission_objectives_failed", "msg_escape_enabled"}) {
        EXPECT_EQ(the<AlertUIController>().model.quickText, key);
        run(2.5);
    }
}

TEST_F(MissionFrameTest, ACountdownCanBeStretchedAndCutAndTheScreenShowsTheSame) {
    begin("BattleScene");
    Countdown countdown("title_wave", 30);
    const auto& shown = the<BattleTimerUIController>();
    run(5);
    // Lengthening has to come first. Even if the six seconds between count in full, 30 - 6 + 15 -
    // 30 leaves 9. With the cut first nothing would remain, and the sum checked below would not
    // hold.
    for (float change : {15.f, -30.f}) {
        const float before = countdown.secondsLeft();
        countdown.change(change);
        EXPECT_NEAR(countdown.secondsLeft(), before + change, 0.01);
        run(1);
        EXPECT_NEAR(shown.durationSeconds(), countdown.secondsLeft(), 0.05);
    }
    {
        const Cutscene talk;
        const float before = countdown.secondsLeft();
        run(2);
        EXPECT_NEAR(countdown.secondsLeft(), before, 0.05) << "he can do nothing meanwhile";
        EXPECT_NEAR(shown.durationSeconds(), before, 0.05);
    }
    // Takes away more than is left. The rest stops at zero instead of going below it, and a wait
    // for zero is then answered at once.
    countdown.change(-60);
    EXPECT_EQ(countdown.secondsLeft(), 0);
    EXPECT_NEAR(take(countdown.reaches(0)).first, 0, 0.1);
}

struct EnemyWavesTest : WholeGameTest {
    /// Three waves of one ship, a minute apart.
    EnemyWaves& begin() {
        // Smallest and largest values are equal, so chance has no say in size or interval; tests
        // that change one change the other with it. The three places lie 300 from the centre, and
        // each test switches the waves on itself.
        world.templates.add(
            "waves",
            R"({"children": {"landings": {"children": {"N": {"position": [0, 0, 300]}, "E": {"position": [300, 0, 0]},
            "S": {"position": [0, 0, -300]}}}}, "components": {"MissionHelperController": {"enemyShipSpawns": "landings"},
            "EnemyWaves": {"infiniteEnemySpawn": false, "enemyWaves": 3, "waveSizeMin": 1, "waveSizeMax": 1, "waveIntervalMin": 60, "waveIntervalMax": 60}}})");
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
    // The first wave comes soon after the permission and the second a minute later: one after 59
    // seconds, two after 62.
    run(59);
    EXPECT_EQ(waves.currentEnemyWave, 1);
    EXPECT_TRUE(units().activeEnemyShips().at(0)->npcEnabled()) << "it has landed, and fights";
    run(3);
    EXPECT_EQ(waves.currentEnemyWave, 2);
    // The minute for the third wave passes, but two ships are still there and two is the limit, so
    // it is held back.
    run(70);
    EXPECT_EQ(waves.currentEnemyWave, 2) << "two are a crowd";

    // With room for five the overdue third wave comes at once. After the sinking the field is
    // clear, which brings the fourth without its minute.
    waves.maxConcurrentEnemies = 5;
    waves.enemyWaves = 4;
    run(1);
    sinkEnemies();
    run(1);
    EXPECT_EQ(waves.currentEnemyWave, 4) << "the last one does not wait for its minute";
    EXPECT_FALSE(waves.areCleared());
    sinkEnemies();
    // Waits longer than an interval to show that no fifth wave follows.
    run(70);
    EXPECT_TRUE(waves.areCleared());
    EXPECT_EQ(waves.currentEnemyWave, 4);
}

TEST_F(EnemyWavesTest, ShipsLandNearThePlayer) {
    EnemyWaves& waves = begin();
    SceneObject& landings = *waves.require<MissionHelperController>().enemyShipSpawns;
    // Seven more places, at most about 180 from the centre against 300 for those of the template.
    // Four ships find room among them, so a distance under 200 tells the two groups apart.
    for (float aside : {-150.f, -100.f, -50.f, 0.f, 50.f, 100.f, 150.f})
        world.scene().create("near", {.position = {aside, 0, -100}, .parent = &landings});
    waves.canSpawnEnemyWaves = true;
    waves.waveSizeMin = waves.waveSizeMax = 4;
    const EnemyWaves::Ships wave = waves.spawnEnemyWave();
    EXPECT_EQ(wave.size(), 4u);
    run(20);
    for (const ShipController* ship : wave)
        EXPECT_LT(distance(ship->transform().position(), flagship().transform().position()), 200);
}

TEST_F(EnemyWavesTest, WhoeverIsSlowMeetsAFewLightShipsFirstAndNobodyElseForAWhile) {
    EnemyWaves& waves = begin();
    mission().enemies = {*Ship::named("enemy_hawk"), *Ship::named("enemy_raider"), *Ship::named("enemy_hawk")};
    waves.canSpawnEnemyWaves = true;
    waves.waveSizeMin = waves.waveSizeMax = 3;
    waves.waveIntervalMin = waves.waveIntervalMax = 5;
    waves.firstWaveMax = 2;
    waves.firstInterval = 30;
    // At intervals of 5 several waves would be there by now. The longer first interval of 30 keeps
    // it at one, cut from three ships to two and made up of raiders only. Four seconds later the
    // second wave is due.
    run(28);
    ASSERT_EQ(units().activeEnemyShips().size(), 2u);
    for (const ShipController* first : units().activeEnemyShips()) EXPECT_EQ(first->ship.prefabName, "enemy_raider");
    run(4);
    EXPECT_EQ(waves.currentEnemyWave, 2);
    EXPECT_GT(units().enemyInstanceCount(), 2);
}

TEST_F(EnemyWavesTest, AHeavyShipAmongLightOnesIsAFightOfHerOwn) {
    EnemyWaves& waves = begin();
    mission().enemies = {*Ship::named("enemy_condor"), *Ship::named("enemy_raider"), *Ship::named("enemy_hawk")};
    waves.waveIntervalMin = waves.waveIntervalMax = 5;
    waves.heavyWave = 2;
    // Clears the field so that the next wave need not wait, then gives its first ship. It sinks
    // whatever came before, so a ship from an earlier call must be examined before calling it
    // again.
    auto next = [&] {
        sinkEnemies();
        run(1);
        return units().activeEnemyShips().at(0);
    };
    waves.canSpawnEnemyWaves = true;
    EXPECT_EQ(next()->ship.prefabName, "enemy_raider");
    const ShipController& heavy = *next();
    EXPECT_TRUE(EnemyWaves::isHeavy(heavy.ship));
    EXPECT_LE(heavy.currentHitPoints(), flagship().ship.getMaxHp()) << "she has fought before";
    EXPECT_TRUE(heavy.damageOff.held() && heavy.turretsOff.held()) << "she fires at nobody who cannot fire back";
    // Six intervals of 5 go by and the count stays at 2, so the heavy ship holds back the waves
    // after her. Her own protection and ceasefire end within the same time.
    run(30);
    EXPECT_FALSE(heavy.damageOff.held() || heavy.turretsOff.held());
    EXPECT_EQ(waves.currentEnemyWave, 2) << "nobody disturbs them";
    EXPECT_EQ(next()->ship.prefabName, "enemy_raider");
}

TEST_F(EnemyWavesTest, ShipsWithoutAPlaceStayAwayAndAnEmptyWaveDoesNotCount) {
    EnemyWaves& waves = begin();
    waves.canSpawnEnemyWaves = true;
    waves.waveSizeMin = waves.waveSizeMax = 5;
    // Adds up ships, not calls, and must end at the one ship that found a place.
    int told = 0;
    waves.onWaveSpawned.subscribe(waves, [&](const EnemyWaves::Ships& wave) { told += int(wave.size()); });
    SceneObject& landings = *waves.require<MissionHelperController>().enemyShipSpawns;
    for (SceneObject* place : landings.children()) place->destroy();
    world.scene().create("near", {.position = {0, 0, 70}, .parent = &landings});
    EXPECT_TRUE(waves.spawnEnemyWave().empty()) << "the flagship is too near";
    EXPECT_EQ(waves.currentEnemyWave, 0);
    SceneObject& fire = world.scene().instantiate("flare_wall_map");
    run(0.05);
    // Puts the fire at z 100, in front of the new place at z 200. That place is refused only while
    // it burns: once the fire is gone, one of the five ships lands there.
    fire.transform.jumpTo({0, 0, 100}, looking({0, 0, -1}));
    world.scene().create("far", {.position = {0, 0, 200}, .parent = &landings});
    EXPECT_TRUE(waves.spawnEnemyWave().empty()) << "it burns there";
    fire.destroy();
    EXPECT_EQ(waves.spawnEnemyWave().size(), 1u);
    // Now there is a place but no ship to send. This wave is empty too, and the count stays at 1.
    mission().enemies.clear();
    EXPECT_TRUE(waves.spawnEnemyWave().empty());
    EXPECT_EQ(waves.currentEnemyWave, 1);
    EXPECT_EQ(told, 1);
}
