/*
 * Plays the two skirmishes "sk02" and "sk03", which turn on bargains and mercy more than on
 * sinking ships. In the first, an answer in a dialogue decides whether the player may leave at
 * once or has to fight a band of three. In the second, breaking a ship's engines makes her crew
 * give up, and the mission keeps count of those who were sunk instead. Both end when the player
 * takes the way out, so the tests check when it is open.
 */
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "campaign/sk02/sk02_controller.h"
#include "campaign/sk03/sk03_controller.h"
#include "ships/hull/damage.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/campaign/campaign_fixture.h"

struct SK02Test : CampaignTest {
    SK02Controller& script() { return the<SK02Controller>(); }
    ShipController& maestro() { return *Handle<ShipController>(script().enemyLeader()); }
    /// "Admire the stars", "Aim at the guitar" or "Ask for two thirds".
    void answer(int choice) {
        ASSERT_TRUE(world.runUntil(
            [&] {
                // Tries the answer first and otherwise moves the dialogue on by one step, until
                // the choices are on screen and the tap succeeds.
                if (world.interface->tap("choose", choice)) return true;
                world.interface->tap("next");
                return false;
            },
            120));
        run(0.5);
        // Only the first answer wins by itself; the other two leave the victory open.
        EXPECT_EQ(BattleEndService::isWon(), choice == 0) << "the rest is only told";
        ASSERT_TRUE(awaitHelm());
    }
    int band() { return int(units().activeEnemyShips().size()); }
};

TEST_F(SK02Test, WhoLooksAtTheStarsMayGoButNotWhoFiresThen) {
    begin("sk02");
    answer(0);
    EXPECT_TRUE(BattleEndService::escapeAsVictory());
    // The flagship is left to herself for 10 seconds; were she to open fire, the band would turn
    // hostile.
    run(10);
    EXPECT_EQ(band(), 0) << "no gun breaks the bargain by itself";
    ASSERT_TRUE(waitFor([this] {
        // Checked before the blow, so the leader is not struck again once all three are hostile.
        // Until then he must survive 9999 points at every poll.
        if (band() == 3) return true;
        maestro().onPureDamageReceived(9999);
        return false;
    })) << "he has his say, however hard he is hit";
    EXPECT_TRUE(BattleEndService::escapeAsVictory()) << "the way stays open";
}

TEST_F(SK02Test, WhoAsksForMoreHasToFight) {
    for (int choice : {1, 2}) {
        SCOPED_TRACE(choice);
        begin("sk02");
        answer(choice);
        run(1);
        EXPECT_EQ(band(), 3);
        EXPECT_FALSE(BattleEndService::escapeAsVictory());
        sinkEnemies();
        // With the whole band sunk the battle still does not end by itself; it takes the escape
        // below.
        run(20);
        EXPECT_TRUE(state().gameDidStart()) << "he gathers what they have left";
        ASSERT_TRUE(escape());
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

struct SK03Test : CampaignTest {
    SK03Controller& script() { return the<SK03Controller>(); }
    // Damages the engine room directly instead of the hull, so the ship is disabled and not sunk.
    void breakRoom(ShipController& ship) {
        OrderedMap<SubsystemType, float> damage;
        damage[SubsystemType::Engines] = 9999;
        ship.subsystemsController()->applySubsystemDamages(damage);
    }
};

TEST_F(SK03Test, CrewsLeaveAtTheFirstBrokenRoomAndTheLastOneBreaksFree) {
    for (bool isSaved : {true, false}) {
        SCOPED_TRACE(isSaved);
        begin("sk03", isSaved);
        ASSERT_TRUE(awaitHelm());
        // A copy of the list, so the indexes below still mean the same ships when some of them
        // leave it.
        auto pickets = units().activeEnemyShips();
        ASSERT_EQ(pickets.size(), 4u);
        Handle first(*pickets[0]), second(*pickets[1]);
        breakRoom(*first);
        // One ship gives up in both rounds; the second either does the same or is sunk, which
        // decides the objective's text and the count of 0 or 1 at the end.
        isSaved ? breakRoom(*second) : second->setHitPoints(0);
        run(1);
        EXPECT_EQ(the<ObjectiveUIController>().data().back().text,
                  script().getMissionStringRes(isSaved ? "objective_2" : "objective_2_lost"));
        EXPECT_TRUE(first->faction() == Faction::Neutral && !first->npcEnabled());
        EXPECT_FALSE(std::ranges::count(units().units(Faction::Neutral), first.get())) << "she is off the chart";
        // Four pickets less the two who are out of it, plus the leader who breaks free, make 3.
        ASSERT_TRUE(waitFor([this] { return units().activeEnemyShips().size() == 3 && isPlayerInputEnabled(); }));
        EXPECT_TRUE(script().enemyLeader()->npcEnabled());
        for (ShipController* boat : units().units(Faction::Neutral)) {
            // Other neutral ships are passed over; only the boats with the crews have to withstand
            // the blow.
            if (boat->unitType != UnitType::EscapePod) continue;
            boat->onPureDamageReceived(9999);
            EXPECT_FALSE(boat->isDeadOrDestroyed()) << "no stray missile costs a life";
        }
        // The rest are disabled and not sunk, so the count below depends on the second picket
        // alone.
        for (ShipController* ship : units().activeEnemyShips()) breakRoom(*ship);
        ASSERT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }));
        EXPECT_EQ(script().sunk(), isSaved ? 0 : 1);
        ASSERT_TRUE(awaitHelm());
        run(6);
        // Leaves through the interface, first the button and then the answer, where other tests
        // call the service directly.
        tap("escape");
        tap("answer", 1);
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}
