/*
 * Plays mission "e1m3", in which a recon craft searches wrecks for a recorder while enemies hunt
 * it, and the flagship then holds out against a timer. Whether the craft is searching is read from
 * the number of units the player can command. One display serves both the countdown of a search
 * and that of the fight. The other tests cover selecting the craft, its waypoints around a search,
 * and defeat when it is lost too early.
 */
#include "campaign/e1m3/e1m3_controller.h"

#include "battle/field/pickup_controller.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "npc/npc_movement_controller.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M3Test : CampaignTest {
    E1M3Controller& script() { return the<E1M3Controller>(); }
    size_t wrecks() { return script().wreckageSites->children().size(); }
    // Two units are the flagship and the craft. The craft drops out of the list while it searches,
    // so false after the welcome means that it is busy.
    bool canOrderRecon() { return PlayerCommand::current().units().size() == 2; }
    /// The craft has come, and the player knows what it is for.
    void welcome(bool isReader) {
        begin("e1m3", isReader);
        ASSERT_TRUE(waitFor([this] { return canOrderRecon() && !the<ObjectiveUIController>().data().empty(); }));
        ASSERT_TRUE(awaitHelm());
    }
    void sendReconTo(const std::string& wreck) {
        const SceneObject* site = script().wreckageSites->at(wreck);
        // Sets the craft down on the site at once, which leaves the flight out of the test and
        // makes the wait for the search short.
        script().recon()->transform().jumpTo(site->transform.position(), {});
    }
    float secondsLeft() { return the<BattleTimerUIController>().durationSeconds(); }
};

TEST_F(E1M3Test, TheRecorderIsInTheSecondWreckAndTheDronesStopInTime) {
    struct Case {
        MissionDifficulty difficulty;
        float seconds;
    };
    for (const Case& it : {Case{MissionDifficulty::Normal, 120}, Case{MissionDifficulty::Hard, 180}}) {
        SCOPED_TRACE(it.seconds);
        difficulty = it.difficulty;
        welcome(it.difficulty == MissionDifficulty::Normal);
        putFlagship(script().wreckageSites->at("2")->transform.position());
        // Longer than the 15 seconds a search takes, so the flagship would have finished one if
        // she were able to search.
        run(20);
        EXPECT_EQ(wrecks(), 2u) << "only the craft can search";
        // Takes the flagship off the wreck, so that the searches below are the craft's work alone.
        putFlagship({});
        for (std::string wreck : {"2", "1"}) {
            // Checked before both searches; in the second round it shows that the first wreck did
            // not hold the recorder.
            EXPECT_FALSE(script().recorder());
            ASSERT_TRUE(units().hasActiveEnemyShips()) << "somebody is after the craft";
            EXPECT_EQ(units().activeEnemyShips().front()->require<NPCMovementController>().orders.ship,
                      script().recon());
            sinkEnemies();
            sendReconTo(wreck);
            ASSERT_TRUE(waitFor([this] { return !canOrderRecon(); }, 5)) << "it is busy";
            // A search starts at about 15 seconds, so the limit of 20 for getting the craft back
            // leaves some room.
            EXPECT_NEAR(secondsLeft(), 15, 1);
            ASSERT_TRUE(waitFor([this] { return canOrderRecon(); }, 20));
        }
        ASSERT_TRUE(waitFor([this] { return script().recorder(); }));
        putFlagship(script().recorder()->transform().position());
        ASSERT_TRUE(waitFor([this] { return units().hasActiveEnemyShips(); })) << "the watch wakes up";
        // Far more than a hull should bear: from the time the recorder is fetched, the craft can
        // no longer be lost.
        script().recon()->onPureDamageReceived(9999);
        EXPECT_FALSE(script().recon()->isDeadOrDestroyed()) << "the Commodore flies home through the drones";
        EXPECT_TRUE(isMusicOn());
        EXPECT_EQ(PlayerCommand::current().target(), &units().activeEnemyShips().front()->object()) << "no platform";
        // On Normal 120 - 15 = 105 seconds are expected here and 120 - 30 = 90 after the next
        // arrivals; on Hard it is 165 and 150. The tolerance grows from 2 to 4 as more time passes
        // between the checks.
        EXPECT_NEAR(secondsLeft(), it.seconds - 15, 2) << "the first who come cost time, too";
        sinkEnemies();
        ASSERT_TRUE(waitFor([this] { return units().hasActiveEnemyShips(); }, 5)) << "others take their place";
        EXPECT_NEAR(secondsLeft(), it.seconds - 30, 4);
        // From here on the enemies stay afloat, so the timer has to run down without further
        // losses among them.
        for (ShipController* enemy : units().activeEnemyShips()) enemy->sinkingOff.hold(world.scene());
        ASSERT_TRUE(waitFor([this] { return secondsLeft() <= 1; }, 200));
        // Puts the flagship right on top of an enemy, so the distance of more than 35 during the
        // cutscene has to be made by the mission itself.
        putFlagship(units().activeEnemyShips().front()->transform().position());
        // Placed far off just before the end and never flown to; the mission must still count
        // exactly one reward of this type.
        world.scene().instantiate("pickup_turret", {.position = {300, 0, 0}});
        ASSERT_TRUE(waitFor([] { return Cutscene::isActive(); }, 15));
        for (const ShipController* enemy : units().units(Faction::Enemy)) EXPECT_FALSE(enemy->behaviorsEnabled());
        for (const ShipController* asleep : units().activeEnemyShips())
            EXPECT_GT(distance(asleep->transform().position(), flagship().transform().position()), 35)
                << "it lies across her while Lily speaks";
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 60));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
        EXPECT_EQ(std::ranges::count(mission().rewards, ResourceType::Generic, &Reward::type), 1)
            << "he had no time to fetch the gun";
    }
}

TEST_F(E1M3Test, TheCraftTakesOrdersLikeASquadron) {
    welcome(true);
    ASSERT_TRUE(waitFor([this] { return world.interface->tap("UnitRow", 1); }, 1));
    PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    ASSERT_TRUE(unit);
    // The two are different controllers, so they are compared by the scene object they share.
    EXPECT_EQ(&unit->object(), &script().recon()->object());
}

TEST_F(E1M3Test, AfterASearchTheCraftLiesAtTheWreckUntilItIsSentOn) {
    welcome(true);
    PlayerCommand& command = PlayerCommand::current();
    PlayerUnit& craft = *command.units().at(1);
    const Vector3 wreck = script().wreckageSites->at("2")->transform.position();
    const Vector3 next = script().wreckageSites->at("1")->transform.position();
    command.setWaypoint(craft, wreck);
    // With false the second waypoint must not replace the first, since the craft is expected to
    // stop at the wreck. The search then has to drop it.
    command.setWaypoint(craft, next, false);
    // The first round waits until the craft cannot be ordered, the second until it can again;
    // together they span one whole search.
    for (bool isSearching : {true, false})
        ASSERT_TRUE(waitFor(
            [&] {
                // Repeated at every poll, because enemies that arrive later would hunt the craft
                // as well.
                sinkEnemies();
                return canOrderRecon() != isSearching;
            },
            60));
    run(5);
    EXPECT_TRUE(craft.way().empty());
    // Within 1 of the wreck after 5 idle seconds means that it has stayed; the fresh order below
    // must take it more than 10 away in the same time.
    EXPECT_LT(distance(craft.transform().position(), wreck), 1);
    command.setWaypoint(craft, next);
    run(5);
    EXPECT_GT(distance(craft.transform().position(), wreck), 10);
}

TEST_F(E1M3Test, IsLostWithTheCommodoreUntilSheHasLeft) {
    for (bool hasRecorder : {false, true}) {
        SCOPED_TRACE(hasRecorder);
        welcome(true);
        for (std::string wreck : {"1", "2"}) {
            // Without the recorder no wreck is searched and the craft is lost at once. Otherwise
            // both are searched first, but the flagship does not fetch the recorder, so the loss
            // still counts.
            if (!hasRecorder) break;
            sinkEnemies();
            sendReconTo(wreck);
            ASSERT_TRUE(waitFor([this] { return !canOrderRecon(); }, 5));
            ASSERT_TRUE(waitFor([this] { return canOrderRecon(); }, 20));
        }
        script().recon()->setHitPoints(0);
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 30));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    }
}
