/*
 * Plays mission "e1m1" from its first objective to victory on two difficulties, and checks that a
 * friendly ship cannot set it going. Progress is read from the text of the first objective on
 * display, compared with the mission's own strings. The helper that leads to the fight moves the
 * flagship onto one marker after the other and waits for the matching text before each move. A
 * battle has to be begun before the controller's markers and platforms are used.
 */
#include "campaign/e1m1/e1m1_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M1Test : CampaignTest {
    E1M1Controller& script() { return the<E1M1Controller>(); }
    std::string objective() {
        const auto& list = the<ObjectiveUIController>().data();
        // Polling may start before an objective is shown; the empty string then stands in for
        // front(), which needs at least one entry.
        return list.empty() ? "" : list.front().text;
    }
    bool awaitObjective(const std::string& id) {
        return waitFor([&] { return objective() == script().getMissionStringRes(id); });
    }
    /// To the moment in which the guns wake up.
    void playToTheFight() {
        // ASSERT_TRUE returns from the enclosing function without a value, so a helper that uses
        // it has to return void.
        ASSERT_TRUE(awaitObjective("objective_1"));
        putFlagship(script().minersObjective->transform.position());
        ASSERT_TRUE(awaitObjective("objective_2"));
        putFlagship(script().platformsObjective->transform.position());
        ASSERT_TRUE(awaitObjective("objective_4"));
    }
};

TEST_F(E1M1Test, IsWonWhenTheGunsAndThoseWhoWaitedAreSunk) {
    struct Case {
        MissionDifficulty difficulty;
        size_t guns;
        float hull;
    };
    // Normal expects 3 guns at half hull, Hard expects 5 at full hull; with the tolerance of 0.01,
    // a ratio from 0.49 to 0.51 passes on Normal.
    for (const Case& it : {Case{MissionDifficulty::Normal, 3, 0.5f}, Case{MissionDifficulty::Hard, 5, 1}}) {
        SCOPED_TRACE(it.guns);
        difficulty = it.difficulty;
        begin("e1m1", it.difficulty == MissionDifficulty::Normal);
        EXPECT_TRUE(units().activeEnemyShips().empty()) << "the guns sleep, and so does the grey ship";
        ASSERT_EQ(script().platforms().size(), it.guns);
        for (auto gun : script().platforms())
            EXPECT_NEAR(gun->currentHitPoints() / gun->ship.getMaxHp(), it.hull, 0.01f);
        // Held as a Handle because the ship goes away during the test: the handle then tests
        // false, while a plain pointer would still look set.
        Handle greyShip(*Handle<ShipController>(script().specialEnemyShip()));
        playToTheFight();
        // One ship of the mission's list is left out of the sum: with 3 guns and, say, 4 listed
        // enemies, 3 + 4 - 1 = 6 units are expected.
        EXPECT_EQ(units().units(Faction::Enemy).size(), it.guns + mission().enemies.size() - 1) << "and who has waited";
        ASSERT_TRUE(waitFor([this] { return mission().objective == MissionObjective::DestroyOrCaptureAll; }));
        ASSERT_TRUE(waitFor([&] { return !greyShip; }, 200)) << "she leaves";
        EXPECT_TRUE(state().gameDidStart());
        sinkEnemies();
        EXPECT_FALSE(waitFor([this] { return state().gameDidEnd(); }, 10)) << "the guns count, too";
        // Goes through the units of the faction, as the guns outlast sinkEnemies and the battle
        // must not end before they are gone.
        for (ShipController* gun : units().units(Faction::Enemy)) gun->setHitPoints(0);
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E1M1Test, OnlyThePlayerOpensTheWay) {
    begin("e1m1");
    ASSERT_TRUE(awaitObjective("objective_1"));
    // The corvette appears exactly where the flagship would bring up "objective_2", so position
    // alone must not be enough.
    ShipSpawnService::spawnUnit(Faction::Friendly, *Ship::named("friendly_corvette"),
                                {.position = script().minersObjective->transform.position()}, {});
    EXPECT_FALSE(waitFor([&] { return objective() != script().getMissionStringRes("objective_1"); }, 5));
}
