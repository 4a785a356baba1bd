/*
 * Checks the switches that put units to rest. Each switch is held by owners, here `mission` and
 * local `Scope` objects, and a unit wakes when the last of them lets go, by a call or by the end
 * of its scope.
 */
#include "ships/flight/ship_patrol_controller.h"
#include "tests/ships/battle_fixture.h"

using Switches = BattleTest;

TEST_F(Switches, AUnitRestsUntilItsLastOwnerLetsGoAndForgetsItsOrders) {
    auto& unit = enemy(record("enemy_raider"));
    auto& patrol = unit.require<ShipPatrolController>();
    patrol.setup({{0, 0, 300}}, true);
    units->toggleAllNPCs(*mission, false);
    EXPECT_TRUE(patrol.waypoints.empty());
    // Given while the unit rests, this order is ended by the next owner that switches it off.
    unit.movementController()->moveTo({0, 0, 300});
    {
        Scope cutScene;
        unit.toggleAllShipBehaviors(cutScene, false);
        // The mission lets go, but the cut scene still holds the unit.
        units->toggleAllNPCs(*mission, true);
        EXPECT_FALSE(unit.movementController()->isMoving()) << "a single order ends as well";
        // This order comes after the last switch-off, so it is kept: nothing moves for 30 frames,
        // and the unit sets out once `cutScene` ends.
        unit.movementController()->moveTo({0, 0, 300});
        game.runFrames(30);
        EXPECT_EQ(unit.transform().position(), Vector3());
        EXPECT_EQ(hit(unit, {.roll = {100}}), 0);
        EXPECT_TRUE(unit.turretsOff.held());
        EXPECT_FALSE(unit.npcEnabled());
    }
    game.runFrames(30);
    EXPECT_GT(unit.transform().position().z, 0);
    EXPECT_EQ(hit(unit, {.roll = {100}}), 100);
    EXPECT_FALSE(unit.turretsOff.held());
    EXPECT_TRUE(unit.npcEnabled());
}

TEST_F(Switches, WhoComesWhileAllRestRestsToo) {
    // On the heap, so that the owner can end in the middle of the test.
    auto pause = std::make_unique<Scope>();
    units->toggleAllNPCs(*pause, false);
    auto& unit = enemy(record("enemy_raider"));
    EXPECT_FALSE(unit.behaviorsEnabled());
    pause.reset();
    game.runFrames(1);
    EXPECT_TRUE(unit.npcEnabled());
}

TEST_F(Switches, AUnitThatRestsCanBeMadeToBeHurtByWhoLetItRest) {
    auto& unit = enemy(record("enemy_raider"));
    unit.toggleAllShipBehaviors(*mission, false);
    // An owner can take back a single part of its own hold; guns, abilities and grabber stay off.
    unit.damageOff.set(*mission, false);
    EXPECT_EQ(hit(unit, {.roll = {100}}), 100);
    EXPECT_TRUE(unit.turretsOff.held() && unit.abilitiesOff.held() && unit.grabberOff.held());
    Scope other;
    unit.toggleAllShipBehaviors(other, false);
    EXPECT_EQ(hit(unit, {.roll = {100}}), 0) << "another one wants it unharmed";
}

TEST_F(Switches, AFlagshipThatWasStunnedStillObeysThePlayerAlone) {
    auto& flagship = player(record("player_orca"));
    {
        Scope stun;
        flagship.toggleAllShipBehaviors(stun, false);
    }
    flagship.movementController()->moveTo({0, 0, 300});
    // Time enough to come within 10 of the goal, if nothing but the order steers the ship.
    run(40);
    EXPECT_GT(flagship.transform().position().z, 290) << "no pilot thinks that it is stuck";
}
