/*
 * Plays mission "e1m2" up to the choice about an escape pod, then follows what comes of fetching
 * it, leaving it or losing it. Every test starts with the same helper, which ends once the pod
 * exists and two objectives are shown. Taking the energy cell opens the way to victory and brings
 * the solar flare, whatever became of the pod. Objectives are checked by number and text, and the
 * minefield by how many mines are still armed.
 */
#include "campaign/e1m2/e1m2_controller.h"

#include "battle/field/pickup_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/field/trap_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/campaign/campaign_fixture.h"
#include "weapons/player_weapon_controller.h"

struct E1M2Test : CampaignTest {
    E1M2Controller& script() { return the<E1M2Controller>(); }
    size_t objectives() { return the<ObjectiveUIController>().data().size(); }
    // Looks through the whole list, since two objectives can be shown at once and their order does
    // not matter here.
    bool isTold(const std::string& id) {
        return std::ranges::any_of(the<ObjectiveUIController>().data(),
                                   [&](auto& it) { return it.text == script().getMissionStringRes(id); });
    }
    /// To the moment in which the player has to decide about the boat.
    void playToTheBoat(bool isReader) {
        begin("e1m2", isReader);
        ASSERT_TRUE(waitFor([this] { return objectives() == 1; }));
        // The burst at the start must cost a quarter of the hull: 0.73 to 0.77 of the maximum
        // passes.
        EXPECT_NEAR(flagship().currentHitPoints() / flagship().ship.getMaxHp(), 0.75f, 0.02f) << "the burst";
        const auto& rooms = *flagship().subsystemsController();
        // Ratios are compared instead of points, so the check holds even if the two rooms differ
        // in their maximum.
        EXPECT_LT(rooms.of(SubsystemType::Operations).ratio(), rooms.of(SubsystemType::Engines).ratio());
        putFlagship(script().freighterTrigger->transform.position());
        ASSERT_TRUE(waitFor([this] { return script().escapePod() && objectives() == 2; })) << "somebody is out there";
        EXPECT_FALSE(script().cutsceneMine) << "it has gone off";
    }
    void takeCell() {
        putFlagship(script().energyPickup->transform.position());
        // The poll itself makes the attempt to leave, so the wait ends with the first attempt that
        // is accepted.
        ASSERT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }, 20));
        EXPECT_TRUE(objectives() == 1 && isTold("objective_3")) << "whoever turns back now burns";
        const auto& fire = the<SolarFlareHazardController>();
        // Has to come right after the cell is taken, before time runs on: the fire may not reach
        // her yet, but must do so within 30 seconds if she stays where she is.
        EXPECT_FALSE(fire.reaches(flagship().transform().position(), 30));
        EXPECT_TRUE(waitFor([&] { return fire.reaches(flagship().transform().position(), 0); }, 30)) << "he has to run";
        // Puts her 150 further along z, so that the rest of a test does not begin at the spot the
        // fire has just reached.
        putFlagship(flagship().transform().position() + Vector3(0, 0, 150));
    }
    /// That is how he has always told his ship what he wants. It fires.
    void clickOnTheBoat() {
        // The position is copied first, so the approach and both shots refer to the same point,
        // with the flagship 60 short of it along z.
        const Vector3 boat = script().escapePod()->transform().position();
        putFlagship(boat + Vector3(0, 0, -60));
        for (int shot = 0; shot < 2; ++shot) {
            EXPECT_TRUE(the<PlayerWeaponController>().fireCurrentWeapon(boat));
            run(0.5);
        }
        // Gives the shots time to take effect before the caller looks at the boat or the
        // objectives.
        run(5);
    }
    int minesAwake() {
        // Counts armed mines only; one that has been put to sleep may still be a child of the
        // minefield.
        return int(std::ranges::count_if(script().minefield->allInChildren<TrapController>(),
                                         [](const TrapController* mine) { return mine->isArmed; }));
    }
};

TEST_F(E1M2Test, WhoFetchesTheBoatFindsHalfOfTheMinesAsleep) {
    playToTheBoat(true);
    EXPECT_EQ(minesAwake(), 8);
    clickOnTheBoat();
    EXPECT_TRUE(isTold("objective_2")) << "the boat is still out there";
    // The same boat that shots did not bring in is fetched by moving the flagship onto it.
    putFlagship(script().escapePod()->transform().position());
    ASSERT_TRUE(waitFor([this] { return objectives() == 1; }));
    ASSERT_TRUE(waitFor([this] { return minesAwake() <= 4; }, 5)) << "of nine, the one that has gone off included";
    ASSERT_TRUE(awaitHelm()) << "after the thanks";
    takeCell();
    ASSERT_TRUE(escape());
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
}

TEST_F(E1M2Test, TheCellIsEnoughToWin) {
    playToTheBoat(false);
    takeCell();
    // The pod is still out there, so the victory that follows cannot come from having fetched it.
    EXPECT_TRUE(script().escapePod());
    ASSERT_TRUE(escape());
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
}

TEST_F(E1M2Test, ABoatThatIsLostIsNotForgotten) {
    playToTheBoat(false);
    script().escapePod()->require<ShipController>().setHitPoints(0);
    auto isLedThere = [this] { return bool(the<ObjectiveUIController>().data().back().target); };
    // No time has run since the hull was set to zero, so the last objective still has its target;
    // it must lose it within 5 seconds.
    EXPECT_TRUE(isLedThere());
    ASSERT_TRUE(waitFor([&] { return !isLedThere(); }, 5));
    // Losing the boat puts no mine to sleep: all 8 that were armed before are still counted.
    EXPECT_EQ(minesAwake(), 8);
    EXPECT_TRUE(isTold("objective_2_lost"));
}

TEST_F(E1M2Test, NoMineLiesSoNearTheBoatsWayThatItsBlastReachesIt) {
    playToTheBoat(false);
    const ShipController& boat = script().escapePod()->require<ShipController>();
    // Reads the boat's position anew at each call, so the distance follows her as she moves.
    auto way = [&](const SceneObject& place) {
        return distance(place.transform.position(), boat.transform().position());
    };
    // Only a start value for the minimum; it has to be larger than the gaps that are to be found.
    float room = 1000;
    ASSERT_TRUE(waitFor(
        [&] {
            // Measures at every poll while the boat is under way and keeps the smallest gap
            // between her centre and the edge of a blast. A mine 20 away with an explosion radius
            // of 8 leaves 12.
            for (const TrapController* mine : script().minefield->allInChildren<TrapController>())
                room = std::min(room, way(mine->object()) - mine->explosionRadius);
            return !boat.movementController()->isMoving();
        },
        60));
    // The wait also ends if the boat never sets off, so this makes sure that she has come to her
    // waypoint and the gap was measured along the way.
    EXPECT_LT(way(*script().podWaypoint), 5);
    EXPECT_GT(room, 2 * boat.radius());
}
