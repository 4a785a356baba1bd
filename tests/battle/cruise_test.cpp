/*
 * Checks when units start and stop cruising, a boost to forward speed on long journeys. Each test
 * sends the flagship or a squadron to a point, steps the clock, and compares isCruising with the
 * speed buff. The two are watched separately because a cruise can go on while its boost is
 * withheld. Distance, engine damage and nearby fighting decide whether it begins or lasts.
 */
#include "battle/cruise_service.h"

#include "battle/battle_intensity_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/player_ship_unit.h"
#include "tests/battle/mission_fixture.h"

/// The flagship alone on the ice.
struct CruiseTest : MissionTest {
    // The battle opens here, so changes to `mission` in a test body come too late for it.
    CruiseTest() {
        open();
        flagship = units().playerShip();
        game.runFrames(60);
    }
    PlayerUnit& unit() { return PlayerShipUnit::of(*flagship); }
    void send(Vector3 point) { flagship->movementController()->moveTo(point); }
    // The total of the buff, whatever contributes to it, so tests compare it with a value taken
    // beforehand.
    float haste() { return flagship->buffController()->getValue(BuffType::ForwardSpeed); }
    static CruiseService& cruise() { return *CruiseService::instance(); }

    ShipController* flagship;
};

TEST_F(CruiseTest, BeginsOnALongWayAndEndsBeforeItsEnd) {
    const float before = haste();
    send({0, 0, 400});
    // Starting takes 3.5 seconds. At 3.4 it is not yet cruising; the 12 frames below add 0.2 and
    // pass the mark.
    game.runFrames(int(3.4 * 60));
    EXPECT_FALSE(cruise().isCruising(unit()));
    EXPECT_NEAR(cruise().progress(unit()), 3.4 / 3.5, 0.02);
    game.runFrames(12);
    EXPECT_TRUE(cruise().isCruising(unit()));
    EXPECT_NEAR(haste(), before + 2.75f, 0.001f);
    ASSERT_TRUE(game.runUntil([&] { return !cruise().isCruising(unit()); }, 60));
    // The cruise ends 75 units short of the goal, which leaves room to slow down.
    EXPECT_NEAR(flagship->movementController()->distanceToDestination(), 75, 2);
    EXPECT_EQ(haste(), before);

    // 60 units are less than those 75, so no cruise begins, however long one waits.
    send(flagship->transform().position() + Vector3(0, 0, 60));
    game.runFrames(5 * 60);
    EXPECT_FALSE(cruise().isCruising(unit()));
}

TEST_F(CruiseTest, NeitherInAFightNorWithBrokenEnginesNorWhereAMissionForbidsIt) {
    const float before = haste();
    // Six seconds cover the 3.5 of a fresh start with time to spare.
    auto startsAnew = [&] {
        send({0, 0, -400});
        return game.runUntil([&] { return cruise().isCruising(unit()); }, 6);
    };
    ASSERT_TRUE(startsAnew());
    // Switching off takes the boost away but not the cruise: one frame after switching on it is
    // back, without another 3.5 seconds.
    cruise().setEnabled(false);
    game.runFrames(1);
    EXPECT_EQ(haste(), before);
    cruise().setEnabled(true);
    game.runFrames(1);
    EXPECT_TRUE(cruise().isCruising(unit()));
    {
        // The cutscene lasts as long as this block, and the boost is gone while it does.
        const Cutscene story;
        game.runFrames(1);
        EXPECT_EQ(haste(), before);
    }
    ASSERT_TRUE(startsAnew());

    auto& pirate = ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named("enemy_raider"),
                                               {.position = flagship->transform().position() + Vector3(100, 0, 0)}, {});
    // The pirate is there to raise the intensity, not to do damage that could stop the cruise for
    // another reason.
    pirate.turretsOff.hold(pirate);
    ASSERT_TRUE(
        game.runUntil([&] { return BattleIntensityService::instance()->intensity() != BattleIntensity::Low; }, 6));
    game.runFrames(1);
    EXPECT_FALSE(cruise().isCruising(unit()));
    EXPECT_EQ(haste(), before);
    // With the pirate still near, only this lets a cruise begin, so the engines are the one cause
    // left for the stop below.
    cruise().ignoreIntensity = true;
    EXPECT_TRUE(startsAnew());
    auto& rooms = *flagship->subsystemsController();
    rooms.applySubsystemDamages({{SubsystemType::Engines, rooms.of(SubsystemType::Engines).max * 0.5f}});
    game.runFrames(1);
    EXPECT_FALSE(cruise().isCruising(unit()));
}

TEST_F(CruiseTest, SquadronsCruiseToFarPointsButNotToTheirPrey) {
    auto& swifts = FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {-100, 0, -400});
    const SquadronUnit& squadron = swifts.require<SquadronUnit>();
    // Looks at each craft's own buff, since the squadron may be cruising while its craft are not
    // sped up.
    auto isFast = [](const FighterController* craft) { return craft->unit().buff(BuffType::ForwardSpeed) > 3; };
    const Vector3 goal{-100, 0, 400};
    swifts.moveTo(goal);
    game.runFrames(int(3.4 * 60));
    EXPECT_FALSE(cruise().isCruising(squadron));
    game.runFrames(12);
    EXPECT_TRUE(cruise().isCruising(squadron));
    EXPECT_TRUE(std::ranges::all_of(swifts.fighters(), isFast));
    ASSERT_TRUE(game.runUntil([&] { return !cruise().isCruising(squadron); }, 15));
    EXPECT_NEAR(distance(swifts.transform().position(), goal), 75, 2);
    EXPECT_TRUE(std::ranges::none_of(swifts.fighters(), isFast));
    float farthest = 0;
    ASSERT_TRUE(game.runUntil(
        [&] {
            // Records the farthest point reached until the order is done, so overshooting shows
            // even if the squadron turns back.
            farthest = std::max(farthest, swifts.middle().z);
            return !swifts.moveDestinationPos();
        },
        20));
    EXPECT_LT(farthest, goal.z + 10) << "it stops where it was sent";

    cruise().ignoreIntensity = true;
    swifts.moveTo({-100, 0, -400});
    ASSERT_TRUE(game.runUntil([&] { return cruise().isCruising(squadron); }, 6));
    // Placed 20 units beside the first craft's goal, close enough to draw the squadron into a
    // dogfight.
    auto& pirate = ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named("enemy_raider"),
                                               {.position = swifts.flock.craft.front().goal + Vector3(20, 0, 0)}, {});
    pirate.turretsOff.hold(pirate);
    ASSERT_TRUE(game.runUntil([&] { return swifts.dogfightTarget(); }, 2));
    game.runFrames(1);
    EXPECT_TRUE(cruise().isCruising(squadron));
    EXPECT_TRUE(std::ranges::none_of(swifts.fighters(), isFast)) << "in a dogfight";
    swifts.attack(pirate.object());
    // Four seconds exceed the starting time, so a cruise towards the prey would have begun by now.
    game.runFrames(4 * 60);
    EXPECT_FALSE(cruise().isCruising(squadron));
}
