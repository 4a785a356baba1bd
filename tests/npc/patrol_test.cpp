/*
 * Sends patrols along a short way and checks which point they head for, how many remain and when
 * they have finished. The helper runs the game until the current waypoint changes and notes each
 * leg as text, so a whole route is compared as one string. The same route is flown by a ship and
 * by a plain prop; the other tests clear the way, replace it or begin on top of a point.
 */
#include "foundation/motion/transform_mover.h"
#include "foundation/motion/transform_patroller.h"
#include "ships/flight/ship_patrol_controller.h"
#include "tests/npc/npc_fixture.h"

struct PatrolTest : NpcTest {
    /// "point that it heads for / how many remain", for each of the next so many legs.
    std::string legs(Patrol& patrol, int count) {
        std::string seen;
        for (int i = 0; i < count; ++i) {
            auto point = patrol.currentWaypoint();
            // A point that is not in way prints as 3, because find then returns end().
            seen += point ? std::to_string(std::ranges::find(way, *point) - way.begin()) : "none";
            seen += "/" + std::to_string(patrol.remainingWaypoints().size()) + " ";
            if (!point) break;
            game.runUntil([&] { return patrol.currentWaypoint() != point; }, 60);
            // Here point is the waypoint just left, so this proves that it was given up close by
            // and not skipped from afar.
            EXPECT_LT(distance(patrol.transform().position(), *point), 5.01);
        }
        return seen;
    }
    const std::vector<Vector3> way{{0, 0, 80}, {90, 0, 120}, {100, 0, 0}};
    ShipController& unit = flagship();
    ShipPatrolController& patrol = unit.require<ShipPatrolController>();
    ShipMovementController& engines = *unit.movementController();
};

TEST_F(PatrolTest, ShipsAndPropsUseUpTheirWayOrGoRound) {
    SceneObject& prop = marker({});
    prop.add<TransformMover>();
    for (Patrol* one : std::initializer_list<Patrol*>{&patrol, &prop.add<TransformPatroller>()}) {
        one->repeat = false;
        one->setup(way, true);
        EXPECT_EQ(legs(*one, 5), "0/3 1/2 2/1 none/0 ");
        EXPECT_TRUE(one->didFinishWaypoints);
        one->repeat = true;
        one->setup(way, true);
        EXPECT_EQ(legs(*one, 5), "0/3 1/3 2/3 0/3 1/3 ");
        EXPECT_FALSE(one->didFinishWaypoints);
    }
}

TEST_F(PatrolTest, ClearingStopsTheShipOnlyWhenAskedAndSwitchedOn) {
    struct Case {
        bool isOn, cancels, movesOn;
    };
    // Engines stop in the first case alone; the way is emptied in all three.
    for (auto [isOn, cancels, movesOn] : {Case{true, true, false}, {true, false, true}, {false, true, true}}) {
        patrol.setup(way, true);
        runFor(1);
        patrol.setEnabled(isOn);
        patrol.clear(cancels);
        EXPECT_EQ(engines.isMoving(), movesOn) << isOn << cancels;
        EXPECT_TRUE(patrol.remainingWaypoints().empty());
    }
}

TEST_F(PatrolTest, MarkersReplaceTheWayInTheNextFrame) {
    patrol.setup({{-100, 0, 0}}, true);
    patrol.waypointsOverride = {marker(way[0]), marker(way[1])};
    game.runFrames(1);
    EXPECT_EQ(legs(patrol, 3), "0/2 1/1 none/0 ");
}

TEST_F(PatrolTest, APointAtWhichTheShipStandsDoesNotHoldItUp) {
    patrol.setup({{1, 0, 0}, way[0]}, true);
    game.runFrames(2);
    EXPECT_EQ(legs(patrol, 2), "0/1 none/0 ");
}
