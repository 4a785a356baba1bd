/*
 * Sends ships to places and checks how they turn, speed up, brake, go round what is in the way and
 * give up when there is no way through. A test spawns a ship, gives its movement controller an
 * order with moveTo, and runs frames until isMoving turns false or a time limit is reached.
 * Conditions given to runUntil often also record the worst moment of the voyage, such as the
 * smallest distance or steepest pitch. An order can end before the ship is at rest, so some tests
 * wait for the speed as well. Tests that loop over cases destroy their ships and obstacles, so
 * that the next voyage has a clear field.
 */
#include "engine/physics/collider.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_thruster_controller.h"
#include "tests/ships/battle_fixture.h"

TEST_F(BattleTest, FliesWhereItIsSentAndCoastsToAStop) {
    auto& unit = enemy(record("enemy_raider"));
    auto& pilot = *unit.movementController();
    int started = 0, arrived = 0;
    pilot.onMoveStart.subscribe(unit, [&] { ++started; });
    pilot.onMoveEnd.subscribe(unit, [&] { ++arrived; });
    // Four units away is within the arrival distance of five, so the order starts no voyage and
    // raises no event.
    pilot.moveTo({0, 0, 4});
    EXPECT_EQ(started, 0) << "it is there";
    pilot.moveTo({40, 0, 60});
    game.runFrames(60);
    // A third of 10 is 3.33, and one second of acceleration by 5 makes 8.33, within the tolerance
    // of 8.
    EXPECT_NEAR(pilot.currentSpeed(), 8, 0.5f) << "with far to go it starts at a third of its speed";
    EXPECT_GT(unit.transform().forward().x, 0.05f) << "the nose comes round to the right";
    EXPECT_TRUE(game.runUntil([&] { return arrived == 1; }, 30));
    EXPECT_LE(pilot.distanceToDestination(), 5);
    // The order ends on coming within five units while the ship is still moving. It comes to rest
    // only afterwards, which the six seconds below allow for.
    EXPECT_GT(pilot.currentSpeed(), 3);
    game.runFrames(60 * 6);
    EXPECT_EQ(pilot.currentSpeed(), 0);
    EXPECT_EQ(started, 1);
}

/// Worked out apart from the game, for 10 units a second, 5 of acceleration and half a radian a second.
TEST_F(BattleTest, TurnsOvershootsAndBrakesAlongItsPath) {
    struct Moment {
        float x, z, heading, speed;
    };
    auto& unit = enemy(record("enemy_raider"));
    unit.movementController()->moveTo({70, 0, 10});
    for (auto [x, z, heading, speed] : {Moment{5.34f, 13.72f, 43.2f, 9.94f},
                                        {23.18f, 19.79f, 100.5f, 8.91f},
                                        {42.58f, 15.74f, 101.8f, 10},
                                        {62.16f, 11.64f, 101.8f, 10},
                                        {76.59f, 8.62f, 101.8f, 3.44f},
                                        {79.49f, 8.01f, 101.8f, 0.44f},
                                        {79.78f, 7.95f, 101.8f, 0}}) {
        game.runFrames(120);
        EXPECT_LT(distance(unit.transform().position(), {x, 0, z}), 0.1f) << x;
        EXPECT_NEAR(toAngles(unit.transform().rotation()).y, heading, 0.2f) << x;
        EXPECT_NEAR(unit.movementController()->currentSpeed(), speed, 0.05f) << x;
    }
}

TEST_F(BattleTest, TheFlagshipComesAboutOnTheIceInsteadOfDiving) {
    auto& unit = player(*Ship::named("player_orca"));
    for (Vector3 point : {Vector3{0, 0, -20}, {1, 0, -40}, {0, 0, 1}, {8, 0, -3}}) {
        // Puts the same ship back at its start, ten units up and facing ahead, before each order.
        unit.transform().jumpTo({0, 10, 0}, {});
        unit.movementController()->moveTo(point);
        float steepest = 0;
        // The condition doubles as a probe that keeps the steepest pitch of the voyage. For the
        // point one unit ahead, a nose aimed straight at it would dip by about 84 degrees.
        auto hasArrived = [&] {
            steepest = std::max(steepest, std::abs(toAngles(unit.transform().rotation()).x));
            return !unit.movementController()->isMoving();
        };
        EXPECT_TRUE(game.runUntil(hasArrived, 40)) << point.z;
        EXPECT_LT(steepest, 30) << point.z;
    }
}

TEST_F(BattleTest, AnOrderToAPointEndsAChaseAndNoKeelIsNoTurn) {
    Ship ship = record("enemy_raider");
    ship.rotateSpeed = 0;
    auto& pilot = *enemy(ship).movementController();
    // The prey lies far to the side. If the chase went on, it would replace the destination point
    // given next.
    pilot.moveTo(game.scene().create("prey", {.position = {-90, 0, 0}}));
    pilot.moveTo({50, 0, 200});
    game.runFrames(60);
    EXPECT_EQ(pilot.destinationPoint(), Vector3(50, 0, 200));
    EXPECT_NEAR(pilot.transform().forward().z, 1, 0.001f);
    // A ship that cannot turn would never reach the angle, so the routine has to end by itself
    // instead of waiting for it.
    Routine turn = pilot.rotateYByAmount(0, 90);
    game.runFrames(2);
    EXPECT_FALSE(turn.running());
}

// The nose swings from 30 degrees before the heading to 45 beyond it, and so crosses 0 or 180,
// where an angle can jump from one end of its range to the other. Such a jump must not look like a
// sharp turn that costs the speed.
TEST_F(BattleTest, AShipThatTurnsThroughNorthOrSouthKeepsItsSpeed) {
    for (float heading : {0.f, 180.f}) {
        // The heading also serves as the x position, which keeps the second ship 180 units away
        // from the first.
        auto& unit = enemy(record("enemy_raider"), {heading, 0, 0});
        unit.transform().setRotation(fromAngles({0, heading - 30, 0}));
        auto& pilot = *unit.movementController();
        pilot.moveTo(unit.transform().position() + fromAngles({0, heading + 45, 0}) * forward * 250.f);
        float slowest = 100;
        // Lets the ship gather speed first, since the slow start would otherwise be taken for the
        // slowest moment.
        game.runFrames(70);
        for (int i = 0; i < 120; ++i) {
            game.runFrames(1);
            slowest = std::min(slowest, pilot.currentSpeed());
        }
        EXPECT_GT(slowest, 6) << "a turn costs a little, but not all: " << heading;
    }
}

TEST_F(BattleTest, AShipThatLiesLowKeepsItsSpeedWhenAnotherOneLeansOnIt) {
    Ship ship = record("enemy_trader_escort_5");
    ship.maxForwardSpeed = 3.6f;
    ship.forwardAcceleration = 1.4f;
    ship.rotateSpeed = 0.32f;
    // Eight units below the height of its target, so it has to rise as well as go forward.
    auto& pilot = *enemy(ship, {0, -8, 0}).movementController();
    pilot.moveTo({0, 0, 300});
    for (int step = 0; step < 100 * 60 && pilot.distanceToDestination() > 30; ++step) game.runFrames(1);
    // The last 30 units take a little over eight seconds at 3.6 a second. Fifteen leave room for
    // braking, but not for a ship that creeps.
    for (int step = 0; step < 15 * 60 && pilot.isMoving(); ++step) {
        // Stands in for the other ship: a push to the side of 1.2 units a second, applied before
        // each frame.
        pilot.transform().move({0.02f, 0, 0});
        game.runFrames(1);
    }
    EXPECT_FALSE(pilot.isMoving()) << pilot.distanceToDestination() << " away, it creeps at " << pilot.currentSpeed();
}

// Starts just outside the field and 40 units up. It is brought back inside within two frames,
// while the height is given time to sink to its limit.
TEST_F(BattleTest, IsKeptOnTheIceAndInTheField) {
    auto& unit = enemy(record("enemy_raider"), {552, 40, 0});
    game.runFrames(2);
    EXPECT_LE(length(unit.transform().position()), 551);
    game.runFrames(60 * 8);
    EXPECT_NEAR(unit.transform().position().y, ShipMovementController::absElevationMax(), 0.1f);
}

TEST_F(BattleTest, ShipsDoNotPassThroughEachOther) {
    auto &unit = enemy(record("enemy_raider")), &other = enemy(record("enemy_hawk"), {1, 0, 40});
    unit.movementController()->moveTo({0, 0, 120});
    float nearest = 99;
    game.runUntil(
        [&] {
            nearest = std::min(nearest, distance(unit.transform().position(), other.transform().position()));
            return !unit.movementController()->isMoving();
        },
        60);
    // Not moving is not enough here, as a ship that gives up does not move either.
    EXPECT_TRUE(unit.movementController()->hasReachedTarget()) << "it slides past";
    EXPECT_GT(nearest, other.extent().x);
}

TEST_F(BattleTest, ShipsThatLieInEachOtherPartAlsoWhileTheyRest) {
    auto &one = enemy(record("enemy_hawk")), &other = enemy(record("enemy_hawk"), {2, 0, 5});
    // With their behaviours switched off neither ship steers, so it is not their own flight that
    // parts them.
    for (ShipController* unit : {&one, &other}) unit->toggleAllShipBehaviors(*units, false);
    game.runFrames(2);
    // Makes sure that the hulls do overlap at first; otherwise the check after it would prove
    // nothing.
    EXPECT_TRUE(one.require<Collider>().touches(other.require<Collider>()));
    run(2);
    EXPECT_FALSE(one.require<Collider>().touches(other.require<Collider>()));
}

TEST_F(BattleTest, AShipGoesRoundEveryRockAndStopsAtOneThatItIsSentInto) {
    for (const char* kind : {"obstacle", "obstacle_rock_2", "obstacle_rock_3", "obstacle_ice", "obstacle_ice_2",
                             "obstacle_wreck", "obstacle_bow", "obstacle_house"})
        for (auto [heading, beyond] : {std::pair{340.f, 100.f}, {90, 100}, {180, 100}, {200, 100}, {90, 0}}) {
            SCOPED_TRACE(testing::Message() << kind << ", heading " << heading << ", " << beyond << " beyond it");
            SceneObject& rock = game.scene().instantiate(kind);
            rock.transform.setLocalScale(Vector3(2.5f));
            // Tilted on all three axes, so that the ship does not meet a rock that is neatly lined
            // up with its course.
            rock.transform.setRotation(fromAngles({12, 30, 40}));
            Vector3 way = fromAngles({0, heading, 0}) * forward;
            auto& unit = player(record("player_orca"), way * -80.f);
            unit.transform().setRotation(looking(way));
            auto& pilot = *unit.movementController();
            pilot.moveTo(way * beyond);
            bool wasInside = false;
            EXPECT_TRUE(game.runUntil(
                [&] {
                    // Looked at during the whole voyage, because a ship that went through the rock
                    // would be outside again at the end.
                    wasInside |= rock.require<Collider>().contains(unit.transform().position());
                    return pilot.currentSpeed() == 0 && !pilot.isMoving();
                },
                45));
            EXPECT_FALSE(wasInside);
            // For a target 100 beyond, the ship must get more than 55 past the middle. For one in
            // the middle, it must come within 45 of it from its start at 80.
            EXPECT_GT(dot(unit.transform().position(), way), beyond - 45);
            EXPECT_EQ(unit.currentHitPoints(), 1000) << "what stands still hurts nobody";
            unit.object().destroy();
            rock.destroy();
        }
}

TEST_F(BattleTest, AShipStopsAtAHarbourThatItIsSentIntoAndGoesRoundIt) {
    for (float heading : {0.f, 20.f, 50.f})
        for (float beyond : {-55.f, -30.f, 0.f, 130.f}) {
            SCOPED_TRACE(testing::Message() << "heading " << heading << ", " << beyond << " beyond it");
            auto& harbour = enemy(record("friendly_freeport"));
            harbour.setFaction(Faction::Neutral);
            const Vector3 way = fromAngles({0, heading, 0}) * forward;
            auto& unit = player(record("player_orca"), way * -130.f);
            unit.transform().setRotation(looking(way));
            unit.movementController()->moveTo(way * beyond);
            EXPECT_TRUE(game.runUntil([&] { return !unit.movementController()->isMoving(); }, 90));
            // Waits on after the order has ended, so that damage from a ship still rubbing against
            // the harbour would show in the hit points.
            game.runFrames(60 * 5);
            EXPECT_GT(dot(unit.transform().position(), way), beyond - 45);
            if (std::abs(beyond) > 50) {
                EXPECT_LT(distance(unit.transform().position(), way * beyond), 10);
                EXPECT_EQ(unit.currentHitPoints(), 1000) << "it finds its way";
            } else {
                // Steering into a harbour does cost something, but the ship must keep more than
                // 800 of its 1000.
                EXPECT_LT(unit.currentHitPoints(), 1000) << "it was steered into it";
            }
            EXPECT_GT(unit.currentHitPoints(), 800);
            unit.object().destroy();
            harbour.object().destroy();
        }
}

TEST_F(BattleTest, WhoeverComesToRestAtAnotherHullIsNotGroundDown) {
    for (float heading = 0; heading < 360; heading += 15) {
        SCOPED_TRACE(heading);
        auto& merchant = enemy(*Ship::named("friendly_merchant"));
        merchant.setFaction(Faction::Neutral);
        const Vector3 way = fromAngles({0, heading, 0}) * forward;
        auto& unit = player(*Ship::named("player_orca"), way * -70.f);
        unit.transform().setRotation(looking(way));
        auto& pilot = *unit.movementController();
        pilot.moveTo({});
        EXPECT_TRUE(game.runUntil([&] { return !pilot.isMoving() && pilot.currentSpeed() == 0; }, 40));
        // Lets the contact settle before the hull is noted. From then on the hit points must stay
        // exactly the same, so even a little damage from resting against the merchant would show.
        run(3);
        const float hull = unit.currentHitPoints();
        run(4);
        EXPECT_EQ(unit.currentHitPoints(), hull);
        unit.object().destroy();
        merchant.object().destroy();
    }
}

TEST_F(BattleTest, AShipThatIsSentCloseBesideAHarbourOnItsFarSideDoesNotGrindAlongIt) {
    for (Vector3 corner : {Vector3{0.9f, 0, 0.9f}, {0.9f, 0, -0.9f}, {-0.9f, 0, 0.9f}}) {
        auto& harbour = enemy(record("friendly_freeport"));
        harbour.setFaction(Faction::Neutral);
        // Multiplies axis by axis, which gives a point near a corner of the box around the
        // harbour. The check that follows confirms that it is outside the hull, so the ship can
        // really get there.
        const Vector3 place = corner * harbour.extent();
        ASSERT_FALSE(harbour.require<Collider>().contains(place));
        // Starts on the opposite side, so that the harbour lies between the ship and its place.
        auto& unit = player(record("player_orca"), normalized(place) * -130.f);
        unit.transform().setRotation(looking(place));
        unit.movementController()->moveTo(place);
        EXPECT_TRUE(game.runUntil([&] { return !unit.movementController()->isMoving(); }, 60));
        EXPECT_GT(unit.currentHitPoints(), 900);
        unit.object().destroy();
        harbour.object().destroy();
    }
}

TEST_F(BattleTest, ShipsOfAnySizeFindTheirWayPastAHarbourAndLeaveItUnhurt) {
    for (const char* kind : {"player_talon", "player_proteus"})
        for (auto [from, bow] : {std::pair{130.f, 0.f}, {60, -90}, {60, 90}}) {
            SCOPED_TRACE(testing::Message() << kind << ", from " << from << ", bow " << bow);
            auto& harbour = enemy(record("friendly_freeport"));
            harbour.setFaction(Faction::Neutral);
            auto& unit = player(*Ship::named(kind), {0, 0, -from});
            unit.transform().setRotation(fromAngles({0, bow, 0}));
            // These ships come from the game's own data with hit points of their own, so the full
            // value is read and not assumed to be 1000.
            const float whole = unit.currentHitPoints();
            unit.movementController()->moveTo({0, 0, 130});
            EXPECT_TRUE(game.runUntil([&] { return !unit.movementController()->isMoving(); }, 120));
            EXPECT_EQ(unit.currentHitPoints(), whole);
            unit.object().destroy();
            harbour.object().destroy();
        }
}

TEST_F(BattleTest, AShipGoesRoundOneThatLiesStillAndStopsBesideItWhenItIsSentThere) {
    for (auto [kind, side] : {std::pair{"enemy_raider", Faction::Friendly},
                              {"enemy_hawk", Faction::Enemy},
                              {"friendly_freighter", Faction::Friendly}})
        for (float heading : {0.f, 90.f})
            for (float beyond : {0.f, 100.f}) {
                SCOPED_TRACE(testing::Message() << kind << ", heading " << heading << ", " << beyond << " beyond it");
                // The idle ship lies away from the origin, so the progress below is measured from
                // its place and not from the middle of the field.
                const Vector3 place{30, 0, 30}, way = fromAngles({0, heading, 0}) * forward;
                auto& idle = ShipSpawnService::spawnUnit(side, record(kind), {.position = place}, {});
                auto& unit = player(record("player_orca"), place - way * 90.f);
                unit.transform().setRotation(looking(way));
                unit.movementController()->moveTo(place + way * beyond + upward * 2.f);
                EXPECT_TRUE(game.runUntil([&] { return !unit.movementController()->isMoving(); }, 45));
                EXPECT_GT(dot(unit.transform().position() - place, way), beyond - 45);
                unit.object().destroy();
                idle.object().destroy();
            }
}

TEST_F(BattleTest, AShipThatIsWedgedBetweenARockAndAStationGivesUpBeforeItSinks) {
    // The ship is sent down the middle of the gap. With 27.5 between the two centres it sails
    // along x 13.75, with the station on one side and the rock on the other.
    for (auto [kind, apart] : {std::pair{"obstacle", 27.5f}, {"obstacle_rock_2", 25}}) {
        SCOPED_TRACE(kind);
        // With so many hit points the station outlasts the grinding and the gap stays closed.
        auto& station = enemy(record("enemy_relay", 100'000));
        station.setFaction(Faction::Neutral);
        SceneObject& rock = game.scene().instantiate(kind, {.position = {apart, 0, 0}});
        rock.transform.setLocalScale(Vector3(3));
        Handle<ShipController> unit = player(record("player_orca"), {apart / 2, 0, -90});
        unit->movementController()->moveTo({apart / 2, 0, 60});
        // The handle comes first, because the ship may sink on the way and must not be asked about
        // its movement after that. The assertion then keeps the lines after it from using a ship
        // that is gone.
        EXPECT_TRUE(game.runUntil([&] { return !unit || !unit->movementController()->isMoving(); }, 60));
        ASSERT_TRUE(unit);
        EXPECT_GT(unit->currentHitPoints(), 700);
        unit->object().destroy();
        rock.destroy();
        station.object().destroy();
    }
}

// Both ships start right beside a neighbour and must turn away before they can make headway. A
// ship that counted this slow turn as being stuck would give up, and then not end within ten units
// of its target.
TEST_F(BattleTest, AShipThatLiesAgainstARockOrAHullHasTheTimeToTurn) {
    struct {
        const char *kind, *other;
        Vector3 from;
        float bow;
        Vector3 to;
    } cases[] = {{"player_proteus", "obstacle", {0, 0, -28}, 0, {0, 0, -150}},
                 {"friendly_freighter", "enemy_relay", {20, 0, 22}, 200, {-103, 0, -20}}};
    for (const auto& [kind, other, from, bow, to] : cases) {
        SCOPED_TRACE(other);
        // Compares the text; two plain character pointers would be compared by address.
        const bool isRock = other == std::string("obstacle");
        SceneObject& neighbour = isRock ? game.scene().instantiate(other) : enemy(record(other, 100'000)).object();
        if (isRock) neighbour.transform.setLocalScale(Vector3(3));
        else ShipController::of(neighbour.require<Collider>())->setFaction(Faction::Neutral);
        auto& unit = player(*Ship::named(kind), from);
        unit.transform().setRotation(fromAngles({0, bow, 0}));
        unit.movementController()->moveTo(to);
        EXPECT_TRUE(game.runUntil([&] { return !unit.movementController()->isMoving(); }, 90));
        EXPECT_LT(distance(unit.transform().position(), to), 10);
        unit.object().destroy();
        neighbour.destroy();
    }
}

TEST_F(BattleTest, ALargerShipSailsOnWhenASmallerOneRunsIntoIt) {
    struct {
        const char* name;
        Vector3 from, to;
    } cases[]{{"head-on", {3, 0, 150}, {3, 0, -100}},
              {"into its side", {70, 0, 40}, {-80, 0, 80}},
              {"across its bow", {60, 0, 75}, {-80, 0, 75}}};
    for (auto [name, from, to] : cases) {
        SCOPED_TRACE(name);
        auto &large = enemy(record("friendly_flagship")), &small = player(record("friendly_watch_cutter"), from);
        small.transform().setRotation(looking(to - from));
        // The limit of 16 seconds allows only one more than the voyage takes alone, so the
        // collision may hardly slow the large ship.
        large.movementController()->moveTo({0, 0, 150});
        small.movementController()->moveTo(to);
        bool haveMet = false;
        EXPECT_TRUE(game.runUntil(
            [&] {
                haveMet |= large.require<Collider>().touches(small.require<Collider>());
                return !large.movementController()->isMoving();
            },
            16))
            << "alone it needs 15 seconds";
        // Without a contact the large ship would be on time anyway, and the test would say
        // nothing.
        EXPECT_TRUE(haveMet);
        large.object().destroy();
        small.object().destroy();
    }
}

TEST_F(BattleTest, ALargeShipDoesNotSweepItsBowThroughOneThatLiesStill) {
    auto &idle = player(record("player_orca")), &large = enemy(*Ship::named("enemy_barracuda"), {0, 0, 23.5f});
    const Collider& hull = idle.require<Collider>();
    // The large ship points away from its target, so its long hull has to swing round right next
    // to the idle one.
    large.transform().setRotation(fromAngles({0, 90, 0}));
    large.movementController()->rotateSpeedFactor = 3;
    large.movementController()->moveTo({-150, 0, 0});
    int deepest = 0;
    EXPECT_TRUE(game.runUntil(
        [&] {
            int deep = 0;
            // Walks along the keel in steps of one unit from end to end and counts the points
            // inside the other hull. They are moved to the height of that hull's centre, so a
            // difference in height cannot hide an overlap.
            for (float spot = -large.extent().z; spot < large.extent().z; ++spot) {
                const Vector3 keel = large.transform().toWorld({0, 0, spot});
                deep += hull.contains({keel.x, hull.bounds().centre().y, keel.z});
            }
            deepest = std::max(deepest, deep);
            return !large.movementController()->isMoving();
        },
        60));
    EXPECT_LT(deepest, 2) << "units of its keel";
}

TEST_F(BattleTest, ShipsThatAreSentToTheSamePlaceDoNotWrestleForIt) {
    for (float apart : {0.f, 8.f, 15.f}) {
        SCOPED_TRACE(apart);
        auto &one = enemy(record("enemy_freighter"), {0, 0, -80}),
             &other = enemy(record("enemy_freighter_small"), {10, 0, 80});
        one.movementController()->moveTo({0, 0, 0});
        other.movementController()->moveTo({0, 0, apart});
        // Both have to be at rest in the same moment. Two ships that kept pushing each other off
        // the place would run into the time limit.
        auto isMoving = [&] { return one.movementController()->isMoving() || other.movementController()->isMoving(); };
        EXPECT_TRUE(game.runUntil([&] { return !isMoving(); }, 60));
        one.object().destroy();
        other.object().destroy();
    }
}

TEST_F(BattleTest, AWreckDoesNotGetAwayAndNothingStopsAShipThatLifts) {
    auto &unlucky = enemy(record("enemy_hawk")), &lucky = enemy(record("enemy_hawk"), {200, 0, 0});
    std::string escaped;
    ShipArrival::moveToExitSequence(unlucky, Vector3{0, 0, 60}, true, [&] { escaped += "the wreck "; });
    ShipArrival::moveToExitSequence(lucky, Vector3{200, 0, 90}, false, [&] { escaped += "the ship"; });
    // Waits until the ship is less than eight units from its exit. A wreck glides on while it
    // burns, so it could still cross the line and be taken for one that got away.
    ASSERT_TRUE(game.runUntil([&] { return unlucky.transform().position().z > 52; }, 20));
    unlucky.setHitPoints(0);
    ASSERT_TRUE(game.runUntil([&] { return lucky.movementController()->isLeaving(); }, 20));
    EXPECT_EQ(escaped, "the ship");
    // Once a ship is leaving, switching off its behaviours must not hold it back; it has to be far
    // past its exit point ten seconds later.
    lucky.toggleAllShipBehaviors(*units, false);
    game.runFrames(60 * 10);
    EXPECT_GT(lucky.transform().position().z, 700);
}

TEST_F(BattleTest, EnginesShowWhatTheShipDoes) {
    using enum ThrustDirection;
    auto& unit = enemy(record("enemy_raider"));
    auto& engines = *unit.thrusterController();
    // Runs the frames first, then keeps the groups that have any power. They stay in the order of
    // this list, so the expected groups must be written in the same order.
    auto burningAfter = [&](int frames) {
        game.runFrames(frames);
        std::vector<ThrustDirection> burning{Front, Back, BackFast, Clockwise, CounterClockwise};
        std::erase_if(burning, [&](ThrustDirection group) { return engines.power(group) == 0; });
        return burning;
    };
    using Groups = std::vector<ThrustDirection>;
    EXPECT_EQ(burningAfter(1), Groups{});
    unit.movementController()->moveTo({100, 0, 0});
    // The extra brackets keep the comma between the groups from splitting the argument of the
    // macro.
    EXPECT_EQ(burningAfter(60), (Groups{Back, Clockwise}));
    unit.movementController()->cancelMove(true);
    // The rear engines still have power half a second after the order was cancelled, while the
    // front ones already brake.
    EXPECT_EQ(burningAfter(30), (Groups{Front, Back}));
    unit.toggleAllShipBehaviors(*units, false);
    engines.playAccelerationEffects();
    EXPECT_EQ(burningAfter(1), Groups{BackFast}) << "a ship that arrives rests, and burns all the same";
    engines.playDecelerationEffects(2);
    EXPECT_EQ(burningAfter(30), (Groups{Front, BackFast}));
    EXPECT_EQ(burningAfter(40), Groups{Front});
    engines.playAccelerationEffects();
    // Two seconds later the front engines must not have come on again from the earlier braking.
    EXPECT_EQ(burningAfter(120), Groups{BackFast}) << "the braking is forgotten";
}

TEST_F(BattleTest, AShoveThrowsAShipAsideAndDiesAwayButMovesNoStation) {
    auto &unit = enemy(record("enemy_raider")), &station = enemy(record("enemy_relay"), {0, 0, 200});
    for (ShipController* shoved : {&unit, &station}) {
        shoved->shove({20, 0, 0}, {0, 90, 0});
        // Shoves add up: 20 and 10 carry the ship 30 units. After one second it has gone 19, which
        // fits a push that fades by a factor of e each second, as 30 * (1 - 1/e) is 18.96.
        shoved->shove({10, 0, 0});
    }
    game.runFrames(60);
    EXPECT_NEAR(unit.transform().position().x, 19, 0.5f) << "still on its way";
    game.runFrames(60 * 12);
    EXPECT_NEAR(unit.transform().position().x, 30, 0.1f);
    EXPECT_NEAR(toAngles(unit.transform().rotation()).y, 90, 0.5f);
    // The drift ends at exactly zero instead of going on in ever smaller amounts.
    EXPECT_EQ(unit.drift(), Vector3());
    EXPECT_EQ(station.transform().position(), Vector3(0, 0, 200));
    EXPECT_EQ(station.transform().rotation(), Quaternion());
    // It has come to rest at x 30 and would be in the way of the next throw.
    unit.object().destroy();
    auto &thrown = enemy(record("enemy_raider")), &wall = enemy(record("enemy_relay"), {40, 0, 0});
    // Alone this would carry the ship 60 units, past the station at 40, so stopping short is the
    // work of the other hull.
    thrown.shove({60, 0, 0});
    game.runFrames(60 * 5);
    EXPECT_LT(thrown.transform().position().x, 40 - wall.extent().x) << "not through another hull";
    EXPECT_EQ(wall.transform().position().x, 40) << "which keeps its place";
}

TEST_F(BattleTest, WhoeverSteersAShipCanLetItTurnFasterStopAtOnceAndBurnItsJets) {
    using enum ThrustDirection;
    auto& unit = enemy(record("enemy_raider"));
    auto& pilot = *unit.movementController();
    auto& engines = *unit.thrusterController();
    pilot.rotateSpeedFactor = 5;
    // The factor multiplies the ship's half radian a second: 5 * 0.5 = 2.5.
    EXPECT_FLOAT_EQ(pilot.turnRate(), 2.5f);
    // With this off, a cancelled move leaves no speed to coast on, and the ship stands still
    // without another frame.
    pilot.smoothResetSpeed = false;
    pilot.moveTo({0, 0, 200});
    game.runFrames(60);
    pilot.cancelMove(false);
    EXPECT_EQ(pilot.currentSpeed(), 0);
    {
        // The jets burn at the given power for as long as this scope lives. When the braces end it
        // the setting is withdrawn, and the next frame finds both groups at zero.
        Scope drift;
        engines.driven(Left).set(drift, true, 1);
        engines.driven(Back).set(drift, true, 0.5f);
        game.runFrames(1);
        EXPECT_EQ(engines.power(Left), 1);
        EXPECT_EQ(engines.power(Back), 0.5f);
    }
    game.runFrames(1);
    EXPECT_EQ(engines.power(Left) + engines.power(Back), 0);
}
