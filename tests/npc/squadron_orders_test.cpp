/*
 * Plays a player's orders to a squadron from the raw input up to what the squadron then does, once
 * with the mouse and once with touch. The helpers hide the difference: a right click stands
 * against a tap or a drawn finger path, so one test body serves both. The squadron is spawned with
 * the fixture, and the orders need it to be selected first.
 */
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "tests/battle_ui/controls_fixture.h"

/// A squadron beside the flagship, for whoever holds the mouse or has fingers.
struct SquadronOrdersTest : ControlsTest, testing::WithParamInterface<bool> {
    SquadronOrdersTest() : ControlsTest(GetParam()) { game.runFrames(60); }

    /// The right button orders everything; a tap only attacks.
    void attackAt(Vector3 place, int framesDown = 1) {
        if (!GetParam()) return click("right", place);
        const Vector2 pixel = pixelOf(place);
        send({.kind = InputEvent::FingerDown, .pixel = pixel}, framesDown);
        send({.kind = InputEvent::FingerUp, .pixel = pixel});
    }
    /// A finger draws its way.
    void sendTo(Vector3 place) {
        if (!GetParam()) return click("right", place);
        const Vector2 from = pixelOf(unit().object().transform.position()), to = pixelOf(place);
        send({.kind = InputEvent::FingerDown, .pixel = from});
        // The finger passes 30, 60 and 100 percent of the way, three frames at each, so that a
        // path is drawn and not a tap.
        for (float part : {0.3f, 0.6f, 1.f}) send({.kind = InputEvent::FingerMove, .pixel = mix(from, to, part)}, 3);
        send({.kind = InputEvent::FingerUp, .pixel = to});
    }
    SquadronUnit& unit() { return swifts.require<SquadronUnit>(); }

    FighterGroupController& swifts =
        FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {-60, 0, 0});
};

TEST_P(SquadronOrdersTest, TwoOfAKindHaveNamesOfTheirOwn) {
    auto& others = FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {60, 0, 0});
    EXPECT_EQ(others.require<SquadronUnit>().shownName(), unit().shownName() + " 2");
}

TEST_P(SquadronOrdersTest, ItIsSelectedSentAndSetOnAnEnemy) {
    ASSERT_TRUE(game.interface->tap("press", 1));
    game.runFrames(3);
    ASSERT_EQ(command.selectedUnit(), &unit());
    for (auto [button, stance] :
         {std::pair{"aggressive", UnitStance::Aggressive}, {"defensive", UnitStance::Defensive}}) {
        ASSERT_TRUE(game.interface->tap(button));
        game.runFrames(2);
        EXPECT_EQ(swifts.currentStance(), stance);
    }
    game.runFrames(90);  // The camera goes there first.
    sendTo({-60, 0, 50});
    game.runFrames(3);
    ASSERT_TRUE(swifts.moveDestinationPos());
    // Multiplying by (1, 0, 1) drops the height, since the squadron may choose its own above the
    // plane.
    EXPECT_LT(distance(*swifts.moveDestinationPos() * Vector3(1, 0, 1), {-60, 0, 50}), 3);
    game.runUntil([&] { return !swifts.moveDestinationPos(); }, 20);
    EXPECT_LT(distance(swifts.middle(), {-60, 0, 50}), 10);

    ShipController& prey = raider({60, 0, 40});
    game.runFrames(60);
    attackAt({60, 0, 40});
    game.runFrames(3);
    EXPECT_EQ(swifts.focusTarget(), &prey.object());
    EXPECT_EQ(swifts.currentStance(), UnitStance::Aggressive);
    EXPECT_EQ(shots(), 0) << "the flagship has nothing to do with it";
    swifts.orderStance(UnitStance::Defensive);
    game.runFrames(31);
    EXPECT_EQ(swifts.currentStance(), UnitStance::Aggressive) << "they have orders to attack";
}

/// To choose a squadron turns the picture, before the hand has reached the enemy.
TEST_P(SquadronOrdersTest, AHastyOrderIsForWhomThePlayerHasSeenThereUnlessSomebodyIsThereNow) {
    auto& swallows = FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {-250, 0, 0});
    ShipController& prey = raider({60, 0, 40});
    // The first pass finds nobody at the place, so the order goes to the raider seen there before;
    // the second puts a new raider there, and that one is meant.
    for (bool isAnotherThere : {false, true}) {
        list->pressRow(0);
        game.runFrames(4 * 60);
        const Vector2 seen = pixelOf(prey.transform().position());
        list->pressRow(2);
        game.runFrames(15);
        // The picture has turned since the pixel was noted, so the same pixel now lies over
        // another place in the world.
        const Vector3 now = *BattlePointer::project(game, seen);
        ASSERT_FALSE(swallows.targetOfOrder(now));
        const ShipController& meant = isAnotherThere ? raider(now) : prey;
        // The longer press of 12 frames matters to touch alone, as the mouse branch of attackAt
        // ignores it.
        attackAt(now, isAnotherThere ? 1 : 12);
        game.runFrames(3);
        EXPECT_EQ(swallows.focusTarget(), &meant.object());
    }
}

INSTANTIATE_TEST_SUITE_P(By, SquadronOrdersTest, testing::Bool(),
                         [](auto& by) { return by.param ? "Touch" : "Mouse"; });
