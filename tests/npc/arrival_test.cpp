/*
 * Exercises ShipArrival: the drop of a unit from high up to its landing point, its departure, and
 * the search for free places to land. The fixture's one enemy raider is spawned while the fixture
 * is built, and the two callbacks raise counters that tell whether and how often an end was
 * reported. Tests start a sequence, step game time with runFor and look just before and just after
 * a deadline, so the order and the sum of the waits are part of what is tested.
 */
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_arrival.h"
#include "tests/npc/npc_fixture.h"

struct ArrivalTest : NpcTest {
    ShipController& unit = crewed(Faction::Enemy, record("enemy_raider"), {.minRotation = 999}, {-300, 0, 0});
    const Vector3 point{0, 0, 200};
    int arrivals = 0, exits = 0;
    std::function<void()> arrived = [this] { ++arrivals; }, exited = [this] { ++exits; };
};

TEST_F(ArrivalTest, DropsFromAboveTheEdgeUnharmedAndOnTime) {
    // The drop ends 2 + 10 = 12 seconds after this call. The looks below come at 1.9, 2.9, 11.9,
    // 12.1 and 17.1 seconds, so the waits depend on each other: changing one shifts those after
    // it.
    ShipArrival::animateShipSpawn(unit, point, {.duration = 10, .delay = 2}, arrived);
    runFor(1.9);
    // Still within the delay, the unit already waits at its starting place, 250 further out along
    // z than the point.
    EXPECT_NEAR(unit.transform().position().z, 450, 0.1);
    EXPECT_GE(unit.transform().position().y, 350);
    runFor(1);
    // In flight the nose points at the landing place, within five degrees.
    EXPECT_LT(angleBetween(unit.transform().forward(), point - unit.transform().position()), 5);
    runFor(9);
    EXPECT_TRUE(unit.damageOff.held());
    EXPECT_EQ(arrivals, 0);
    runFor(0.2);
    EXPECT_LT(distance(unit.transform().position(), point), 17.4);
    // One expression for three holds: it is false just when damage, boundary and steering have all
    // been given back.
    EXPECT_FALSE(unit.damageOff.held() || unit.boundaryOff.held() || unit.steeringOff.held());
    runFor(5);
    EXPECT_EQ(arrivals, 1);
}

TEST_F(ArrivalTest, LiesLevelAlsoWhenAStoryHoldsItsPilot) {
    // The vertical part of the forward vector is the sine of the pitch: 0.3 is about 17 degrees,
    // 0.05 about 3.
    auto tilt = [this] { return std::abs(unit.transform().forward().y); };
    for (bool isHeld : {true, false}) {
        SCOPED_TRACE(isHeld);
        unit.toggleAllShipBehaviors(unit, !isHeld);
        ShipArrival::animateShipSpawn(unit, point, {.duration = 4, .delay = 0});
        // A tenth of a second before the end of the drop the nose is still tilted. Levelling out
        // may take until 7.9 seconds, so it has to go on after the landing, with the behaviours
        // switched off as well as on.
        runFor(3.9);
        EXPECT_GT(tilt(), 0.3);
        runFor(4);
        EXPECT_LT(tilt(), 0.05);
    }
}

TEST_F(ArrivalTest, ComesDownBesideThoseWhoLieThereOrComeDownThereToo) {
    auto &there = enemy(record("enemy_raider"), point), &other = enemy(record("enemy_raider"), {300, 0, 0});
    // With their crews at work the two could steer off by themselves, and the distances below
    // would no longer tell where the arrival put them.
    for (ShipController* one : {&unit, &other}) one->setNpcEnabled(*mission, false);
    auto touch = [](ShipController& one, ShipController& two) {
        return one.require<Collider>().touches(two.require<Collider>());
    };
    // Both units are sent to the same occupied point ten times over. From the second round on they
    // start from where the round before left them.
    for (int drop = 0; drop < 10; ++drop) {
        for (ShipController* one : {&unit, &other})
            ShipArrival::animateShipSpawn(*one, point, {.duration = 6, .delay = 0});
        runFor(4.5);
        EXPECT_GT(unit.transform().position().y, 5) << "from here on one sees whom they would land on";
        // These 240 frames run from 4.5 to 8.5 seconds and so cover the landing at 6. Looking
        // after every frame catches a brief touch that a look at the end would miss, and the
        // assertion stops at the first one.
        for (int frame = 0; frame < 4 * 60; ++frame) {
            game.runFrames(1);
            ASSERT_FALSE(touch(unit, other) || touch(unit, there) || touch(other, there)) << drop << ": " << frame;
        }
        // Compared exactly: the ship that was there first must not be pushed aside even a little.
        EXPECT_EQ(there.transform().position(), point);
        for (ShipController* one : {&unit, &other}) EXPECT_LT(distance(one->transform().position(), point), 50);
    }
}

TEST_F(ArrivalTest, ASecondArrivalEndsTheFirst) {
    // This callback fails the test if it runs at all. The second drop begins at 4 seconds, while
    // the first, with its duration of 8, is still going on, and must silence it.
    ShipArrival::animateShipSpawn(unit, -point, {.duration = 8}, [] { ADD_FAILURE(); });
    runFor(4);
    ShipArrival::animateShipSpawn(unit, point, {.duration = 1, .delay = 0}, arrived);
    runFor(10);
    EXPECT_EQ(arrivals, 1);
    EXPECT_LT(distance(unit.transform().position(), point), 17.4);
}

TEST_F(ArrivalTest, WhoWaitsForAUnitThatIsGoneGoesOn) {
    ShipArrival::animateShipSpawn(unit, point, {}, arrived);
    runFor(1);
    // The callback is owed to whoever waits for it, so it has to come exactly once although the
    // unit was destroyed before it could land.
    unit.object().destroy();
    runFor(20);
    EXPECT_EQ(arrivals, 1);
}

TEST_F(ArrivalTest, EvenARestingUnitLeavesAndTheTargetPassesOn) {
    flagship();
    enemy(record("enemy_raider"), {-300, 0, 150});
    auto& nearestToPlayer = enemy(record("enemy_raider"), {100, 0, 0});
    // The handle turns false once the unit is destroyed, which the reference unit cannot show.
    // That is why the last checks go through the handle.
    Handle<ShipController> leaver = unit;
    PlayerCommand::current().setTarget(&leaver->object());
    unit.toggleAllShipBehaviors(*mission, false);
    unit.movementController()->moveTo({300, 0, 300});
    ShipArrival::moveToExitSequence(unit, Vector3{-300, 0, 80}, true, exited);
    runFor(3);
    EXPECT_EQ(unit.movementController()->destinationPoint(), Vector3(-300, 0, 80)) << "whatever it was doing";
    // Cancelling the move must not strand the sequence: the exit still has to be reported within
    // 30 seconds.
    unit.movementController()->cancelMove(false);
    ASSERT_TRUE(game.runUntil([&] { return exits > 0; }, 30));
    EXPECT_NEAR(unit.transform().position().z, 80, 5.01);
    // Three enemies were spawned. The leaver is off the count as soon as its exit is reported,
    // though its object lives on for about five more seconds.
    EXPECT_EQ(units->enemyInstanceCount(), 2);
    // Nearest is measured from the flagship at the origin, 100 against about 335. The other raider
    // lies just 70 from the exit point, so measuring from the leaver would pick the wrong one.
    EXPECT_EQ(PlayerTarget::unit(), &nearestToPlayer);
    runFor(4.9);
    EXPECT_TRUE(leaver);
    runFor(0.2);
    EXPECT_FALSE(leaver);
}

TEST_F(ArrivalTest, AnExitEndsTheArrivalAndIsToldOnce) {
    flagship();
    ShipArrival::animateShipSpawn(unit, point, {.duration = 10, .delay = 0}, arrived);
    runFor(1);
    // With false as third argument the unit is kept after its exit: it can still be asked about
    // its movement 200 seconds later.
    ShipArrival::moveToExitSequence(unit, {}, false, exited);
    runFor(1.6);
    EXPECT_NEAR(unit.transform().position().y, 0, 1);
    EXPECT_FALSE(unit.require<NPCMovementController>().enabled());
    ASSERT_TRUE(game.runUntil([&] { return exits > 0; }, 150));
    runFor(200);
    EXPECT_FALSE(unit.movementController()->isMoving()) << "far out, it has arrived once more";
    EXPECT_TRUE(unit.damageOff.held());
    EXPECT_EQ(exits, 1);
    // A drop cut short by an exit does not report its arrival, unlike one whose unit is destroyed.
    EXPECT_EQ(arrivals, 0);
}

TEST_F(ArrivalTest, SafePointsStopShortOfWhatIsInTheWay) {
    box({0, 0, 100}, {20, 20, 20});
    box({0, 0, 400}, {20, 20, 20}).isTrigger = true;
    // Gives the new colliders a frame before the queries. The box at z 100 lies inward of the
    // point and the one at 400 is a trigger, so neither shifts the result.
    game.runFrames(1);
    EXPECT_EQ(ShipArrival::getSafeSpawnPoint(point, 10), point);
    box({0, 0, 300}, {20, 20, 20});
    // The solid box at z 300 stands on the outer side, from where units come in. The answer is
    // therefore a place beyond it, at z 320, and not the point at 200.
    EXPECT_LT(distance(ShipArrival::getSafeSpawnPoint(point, 10), Vector3{0, 10, 320}), 0.5);
    EXPECT_FALSE(ShipArrival::isSafeSpawnPoint(unit.transform().position(), {}, 10));
    // The same point counts as free here, since this query judges the place itself and not the way
    // to it.
    EXPECT_TRUE(ShipArrival::isSafeSpawnPoint(point, {}, 10));
}

TEST_F(ArrivalTest, SeveralKeepApartAndACrowdIsReported) {
    std::vector<std::string> told;
    // The sink refers to a local list and is called from outside this test, so it has to be
    // replaced before the list goes out of scope.
    logSink = [&](LogLevel, const std::string& line) { told.push_back(line); };
    auto points = ShipArrival::getSafeSpawnPoints(point, 3, 30);
    ASSERT_EQ(points.size(), 3u);
    EXPECT_EQ(points[0], point);
    // The modulo closes the ring, so three rounds compare the pairs 0-1, 1-2 and 2-0.
    for (size_t i = 0; i < 3; ++i) EXPECT_GE(distance(points[i], points[(i + 1) % 3]), 30);
    EXPECT_TRUE(told.empty());

    // A box this large covers the whole surroundings, so no try can succeed. The caller still gets
    // the one point it asked for, and the log tells that 0 of 1 were found free.
    box({}, {3000, 3000, 3000});
    EXPECT_EQ(ShipArrival::getSafeSpawnPoints(point, 1, 30).size(), 1u);
    EXPECT_EQ(told, std::vector<std::string>{"getSafeSpawnPoints max attemps reached! (0/1)"});
    logSink = [](LogLevel, const std::string&) {};
}
