/*
 * Runs the battle's timers, objective list, pointers and ship marks in a live game and checks the
 * models they leave behind, together with the texts that clocks print. A test sets data on a
 * controller from the<...>(), lets time pass with runFrames() and reads the model, directly or
 * through shown<...>(). Sixty frames make one second, so waits and expected times convert into
 * each other. The escape tests share EscapeTest, whose tap() itself lets frames pass before it
 * presses.
 */
#include "battle_ui/clock_texts.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/marks/map_sign.h"
#include "battle_ui/marks/objective_pointer_controller.h"
#include "battle_ui/marks/ship_marks_ui_controller.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "combat/time_scale_service.h"
#include "engine/interface/widgets/label.h"
#include "tests/battle_ui/displays_fixture.h"

using MissionDisplaysTest = DisplaysTest;

TEST_F(MissionDisplaysTest, ObjectivesComeOneByOneAndGoWithTheBattle) {
    auto& display = the<ObjectiveUIController>();
    const std::vector<Objective> objectives{
        {.text = "one"}, {.text = "two"}, {.type = ObjectiveType::Secondary, .text = "three"}};
    // Sends the same list before every frame, so the counts also show that repeating it does not
    // start the rows anew. The frames add up over the calls: rows are counted after 5, 14, 23 and
    // 53.
    auto rowsAfter = [&](int frames) {
        for (int i = 0; i < frames; ++i) {  // as a mission does that says it all in every frame
            display.setData(objectives);
            display.setUIVisible(true);
            game.runFrames(1);
        }
        return std::ranges::count(display.model.rows, true, &ObjectiveRow::isShown);
    };
    EXPECT_EQ(rowsAfter(5), 0);
    EXPECT_EQ(rowsAfter(9), 1);
    EXPECT_EQ(rowsAfter(9), 2);
    EXPECT_EQ(rowsAfter(30), 3);
    EXPECT_EQ(display.model.rows[0].presentations, 1);

    ASSERT_TRUE(game.interface->tap("fold"));
    EXPECT_FALSE(display.isExpanded());
    // No frame runs between this and the checks, so the list has to be emptied and hidden by the
    // change of state itself.
    BattleStateService::instance()->setBattleState(BattleState::DidEnd);
    EXPECT_TRUE(display.data().empty());
    EXPECT_FALSE(display.model.isShown);
}

TEST_F(MissionDisplaysTest, AllPlacesOfObjectivesArePointedAt) {
    SceneObject& buoy = game.scene().create("buoy", {.position = {0, 0, 400}});
    // The sign stands exactly where the third objective points, which is how that pointer comes by
    // the name B below.
    buoy.add<MapSign>().label = "B";
    the<ObjectiveUIController>().setData({{.text = "talk"},
                                          {.text = "near", .places = {{-60, 0, 0}, {60, 0, 0}}},
                                          {.type = ObjectiveType::Secondary, .text = "far", .places = {{0, 0, 400}}}});
    auto& display = the<ObjectivePointerController>();
    const auto& pointers = shown<ObjectivePointerController>().pointers;
    // An objective without places gets no pointer; two places of the second and one of the third
    // make three, in the order of the list.
    ASSERT_EQ(pointers.size(), 3);
    for (int near : {0, 1}) EXPECT_TRUE(pointers[near].isOnRing && !pointers[near].isAtEdge);
    EXPECT_TRUE(pointers[2].isAtEdge && pointers[2].kind == PointerKind::Secondary);
    EXPECT_EQ(pointers[2].name, "B");

    // Locations set here take the place of the objectives' own. Of the two, the one at 60 gets a
    // ring; the one at 400 gets neither a ring nor a place at the edge until the world indicators
    // are asked for.
    display.objectiveLocations = {{Vector3(0, 0, 60), Vector3(0, 0, 400)}};
    game.runFrames(1);
    EXPECT_TRUE(pointers[0].isOnRing && !pointers[1].isOnRing && !pointers[1].isAtEdge);
    display.alwaysShowWorldIndicators = true;
    game.runFrames(1);
    EXPECT_TRUE(pointers[1].isOnRing);
    // A list that is set but empty means no pointers at all; the places of the objectives do not
    // come back.
    display.objectiveLocations->clear();
    game.runFrames(1);
    EXPECT_TRUE(pointers.empty());
}

TEST_F(MissionDisplaysTest, WhoIsSeenHasANameAndWhomAnObjectiveIsAboutASign) {
    ShipController& other = raider({0, 0, 50});
    const Ship wreck = record("enemy_raider");
    // The same record under a name of its own. The neutral ship spawned last keeps the record's
    // name and stands at -50, and it appears in none of the maps below.
    Ship named = wreck;
    named.display.name = "Cradle";
    auto& leaving = ShipSpawnService::spawnUnit(Faction::Neutral, named, {}, {});
    ShipInstanceManager::instance()->withdraw(leaving);
    ShipSpawnService::spawnUnit(Faction::Neutral, wreck, {{0, 0, -50}, {}}, {});
    // Maps each marked ship to whether it has the sign, so that one comparison finds missing
    // ships, surplus ships and wrong signs. A withdrawn ship still counts.
    auto marked = [&] {
        std::map<const SceneObject*, bool> marked;
        for (const ShipMark& mark : shown<ShipMarksUIController>().marks) marked[mark.ship.get()] = mark.isObjective;
        return marked;
    };
    using Marked = std::map<const SceneObject*, bool>;
    EXPECT_EQ(marked(), (Marked{{&other.object(), false}, {&leaving.object(), false}}));
    the<ObjectiveUIController>().setData({{.text = "guard", .target = leaving.object()}});
    EXPECT_EQ(marked(), (Marked{{&other.object(), false}, {&leaving.object(), true}}));
    the<ObjectiveUIController>().setData({{.text = "hunt", .target = other.object()}});
    EXPECT_EQ(marked(), (Marked{{&other.object(), true}, {&leaving.object(), false}}));
}

TEST(Clocks, GoOnAfterAnHourAndSayNothingIsLeftOnlyAtTheEnd) {
    struct {
        // Worked for 3725.5 seconds, which are 62 minutes and 5.5 seconds: the plain text rounds
        // down to 62:05, the time left rounds up to 62:06, the fine one adds 50 hundredths, and
        // the brief one drops the minutes. Rounding up carries into the minutes, as 59.99 becomes
        // 01:00.
        float seconds;
        const char *plain, *left, *fine, *brief;
    } cases[]{{75.05f, "01:15", "01:16", "01:15:05", "15:05"},
              {3725.5f, "62:05", "62:06", "62:05:50", "05:50"},
              {59.99f, "00:59", "01:00", "00:59:99", "59:99"},
              {0, "00:00", "00:00", "00:00:00", "00:00"}};
    for (auto [seconds, plain, left, fine, brief] : cases) {
        EXPECT_EQ(ClockTexts::formatSecondsToDisplay(seconds), plain);
        EXPECT_EQ(ClockTexts::formatSecondsLeft(seconds), left);
        EXPECT_EQ(ClockTexts::formatSecondsWithHundredths(seconds), fine);
        EXPECT_EQ(ClockTexts::formatHundredths(seconds), brief);
    }
}

TEST_F(MissionDisplaysTest, TheCountdownShowsItsChanges) {
    auto& timer = the<BattleTimerUIController>();
    timer.setDurationSeconds(120);
    EXPECT_EQ(timer.model.delta, "+02:00<size=0.6em>s</size>");
    game.runFrames(120);
    EXPECT_EQ(timer.model.delta, "");
    timer.setDurationSeconds(timer.durationSeconds() - 15);
    EXPECT_EQ(timer.model.delta, "−15<size=0.6em>s</size>");
    EXPECT_FALSE(timer.model.isGain);
    // About 103 of the first 120 seconds are left, a share of 0.86, yet the value is 1: a changed
    // duration counts as full again.
    EXPECT_NEAR(shown<BattleTimerUIController>().left, 1, 0.001f);
}

TEST_F(MissionDisplaysTest, WhatAMissionSetsIsTrueInTheFirstPicture) {
    auto& timer = the<BattleTimerUIController>();
    auto& list = the<ObjectiveUIController>();
    ShipController& friendly = raider({0, 0, 50});
    after(game.scene(), 0.1, [&] {  // as a story does: after the displays have had their turn
        timer.setDurationSeconds(30);
        list.setData({{.text = "guard", .target = friendly.object()}});
    });
    while (!timer.isUIVisible()) game.runFrames(1);
    // The loop stops at the first frame in which the timer is visible, so that frame must already
    // show all 30 seconds, a full share and the hull of the target.
    EXPECT_EQ(timer.model.time, "00:30<size=0.6em>:00</size>");
    EXPECT_EQ(timer.model.left, 1);
    EXPECT_FALSE(timer.isAlert());
    EXPECT_TRUE(list.model.rows.at(0).hasHull);
}

TEST_F(MissionDisplaysTest, ACountdownThatIsCutToNothingHasRunOut) {
    auto& timer = the<BattleTimerUIController>();
    EXPECT_FALSE(timer.isUIVisible());
    int ends = 0;
    timer.onTimerEnd.subscribe(game.scene(), [&] { ++ends; });
    timer.setDurationSeconds(5);
    EXPECT_TRUE(timer.isUIVisible());
    // 5 less 15 would be -10. The timer takes that as run out: it stands at 0, hides and raises
    // its end once in the ten frames that follow.
    timer.setDurationSeconds(timer.durationSeconds() - 15);
    game.runFrames(10);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(timer.durationSeconds(), 0);
    EXPECT_FALSE(timer.isUIVisible());
    timer.setDurationSeconds(5);
    timer.reset();
    game.runFrames(10);
    EXPECT_EQ(ends, 1);
}

TEST_F(MissionDisplaysTest, TheCountdownEndsOnceAlsoUnseenButNotWhileStopped) {
    auto& timer = the<BattleTimerUIController>();
    int ends = 0;
    timer.onTimerEnd.subscribe(game.scene(), [&] { ++ends; });
    timer.setDurationSeconds(12);
    timer.setUIVisible(false);
    timer.isRunning = false;
    game.runFrames(60);
    EXPECT_EQ(timer.durationSeconds(), 12);
    EXPECT_FALSE(timer.isAlert());
    timer.isRunning = true;
    game.runFrames(3 * 60);
    EXPECT_TRUE(timer.isAlert());
    EXPECT_EQ(ends, 0);
    // Two seconds longer than what is left, so an end raised again at zero would be counted.
    game.runFrames(11 * 60);
    EXPECT_EQ(timer.durationSeconds(), 0);
    EXPECT_EQ(ends, 1);
}

struct EscapeTest : DisplaysTest {
    void allow(float seconds) {
        mission->missionConfig.canEscape = true;
        escape.setDurationSeconds(seconds);
        escape.setUIVisible(true);
    }
    /// When what moves has come to rest.
    bool tap(const std::string& what, int number = 0) {
        // The wait costs escape time as well: 70 frames are about 1.17 seconds, so one tap leaves
        // 0.83 of 2 seconds and the next finds them used up.
        game.runFrames(70);
        return game.interface->tap(what, number);
    }
    EscapeTimerUIController& escape = the<EscapeTimerUIController>();
};

TEST_F(EscapeTest, TheButtonComesWhenTheKeelIsWarmAndTheMissionAllowsIt) {
    escape.setUIVisible(true);
    EXPECT_FALSE(tap("escape"));
    allow(2);
    EXPECT_FALSE(tap("escape"));
    EXPECT_NEAR(tracking->session.escapeTimerRemainingDuration, 2 - 70 / 60.f, 0.01f);
    int presses = 0;
    escape.overrideEscapeButton(game.scene(), [&] { ++presses; });
    EXPECT_TRUE(tap("escape"));
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(escape.isPopupVisible());
    mission->missionConfig.canEscape = false;
    EXPECT_FALSE(tap("escape"));
    allow(0);
    EXPECT_TRUE(tap("escape"));
    units->playerShip()->setHitPoints(0);
    EXPECT_FALSE(tap("escape")) << "it burns";
}

TEST_F(EscapeTest, TheKeelWarmsUpFromTheFirstShotOn) {
    BattleStateService::instance()->setBattleState(BattleState::Idle);
    allow(2);
    game.runFrames(60);
    EXPECT_EQ(escape.remainingTimeSeconds(), 2);
    BattleStateService::instance()->setBattleState(BattleState::DidStart);
    game.runFrames(60);
    EXPECT_NEAR(escape.remainingTimeSeconds(), 1, 0.02f);
}

TEST_F(EscapeTest, AWayOpenedLateTakesFiveSecondsAtMost) {
    // One second passes before the way is opened: 90 is down to 89 and is cut to 5, 4 is down to 3
    // and stays as it is, and 1 is used up, so the escape is ready.
    for (auto [before, after] : {std::pair{90.f, 5.f}, {4.f, 3.f}, {1.f, 0.f}, {0.f, 0.f}}) {
        allow(before);
        game.runFrames(60);
        escape.enableEscape();
        EXPECT_NEAR(escape.remainingTimeSeconds(), after, 0.02f);
        EXPECT_EQ(shown<EscapeTimerUIController>().isReady, after == 0);
        EXPECT_EQ(shown<EscapeTimerUIController>().charge == 1, after == 0);
    }
}

TEST_F(EscapeTest, AfterAVictoryItSaysWhatIsLeftToDo) {
    BattleEndService::enableEscapeAsVictory();
    allow(0);
    // Opens the question, keeps its text and closes it with answer 0, by which the battle goes on.
    // It returns a value, so it uses EXPECT: ASSERT would need a function that returns nothing.
    auto asked = [&] {
        EXPECT_TRUE(tap("escape"));
        game.runFrames(1);
        const std::string text = dynamic_cast<ui::Label&>(*game.interface->find("Text")).text;
        EXPECT_TRUE(tap("answer", 0));
        return text;
    };
    EXPECT_EQ(shown<EscapeTimerUIController>().wonAdvice, "msg_escape_as_victory_empty");
    EXPECT_EQ(asked(), "msg_finish_battle");
    game.scene().instantiate("pickup_energy", {.position = {0, 0, 200}});
    EXPECT_EQ(shown<EscapeTimerUIController>().wonAdvice, "msg_escape_as_victory");
    EXPECT_EQ(asked(), "msg_finish_battle_and_loot");
    // A stunned flagship alone changes nothing; the raider 400 units away does.
    ShipInstanceManager::flagship()->stun(game.scene());
    EXPECT_EQ(shown<EscapeTimerUIController>().wonAdvice, "msg_escape_as_victory");
    raider({0, 0, 400});
    EXPECT_EQ(shown<EscapeTimerUIController>().wonAdvice, "msg_escape_as_victory_under_fire");
}

TEST_F(EscapeTest, ABattleThatEndsByItselfLeavesNoTimeToGatherAnything) {
    mission->missionConfig.objective = MissionObjective::DestroyShipsOnly;
    raider({0, 0, 400}).setHitPoints(0);
    EXPECT_TRUE(BattleEndService::escapeAsVictory());
    ASSERT_TRUE(BattleStateService::instance()->gameWillEnd());
    EXPECT_FALSE(shown<EscapeTimerUIController>().isShown);
}

TEST_F(EscapeTest, OnlyAConfirmationEndsTheBattle) {
    allow(0);
    raider({0, 0, 400});
    EXPECT_EQ(shown<EnemyShipPointerController>().pointers.size(), 1);
    ASSERT_TRUE(tap("escape"));
    EXPECT_EQ(TimeScaleService::timeScale(), 0) << "nobody is sunk while he reads the question";
    // Frames go on while time stands still, so the wait inside tap() can end. Answer 0 returns to
    // the battle at full speed, answer 1 ends it.
    ASSERT_TRUE(tap("answer", 0));
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
    EXPECT_FALSE(escape.isPopupVisible());
    EXPECT_TRUE(BattleStateService::instance()->gameDidStart());
    ASSERT_TRUE(tap("escape"));
    ASSERT_TRUE(tap("answer", 1));
    EXPECT_TRUE(BattleStateService::instance()->gameDidEnd());
    EXPECT_TRUE(shown<EnemyShipPointerController>().pointers.empty());
    EXPECT_FALSE(tap("escape"));
}
