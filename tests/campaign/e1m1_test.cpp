#include "campaign/e1m1/e1m1_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M1Test : CampaignTest {
    E1M1Controller& script() { return the<E1M1Controller>(); }
    std::string objective() {
        const auto& list = the<ObjectiveUIController>().data();
        return list.empty() ? "" : list.front().text;
    }
    bool awaitObjective(const std::string& id) {
        return waitFor([&] { return objective() == script().getMissionStringRes(id); });
    }
    /// To the moment in which the guns wake up.
    void playToTheFight() {
        ASSERT_TRUE(awaitObjective("objective_1"));
        putFlagship(script().minersObjective->transform.position());
        ASSERT_TRUE(awaitObjective("objective_2"));
        putFlagship(script().platformsObjective->transform.position());
        ASSERT_TRUE(awaitObjective("objective_4"));
    }
};

TEST_F(E1M1Test, IsWonWhenTheGunsAndThoseWhoWaitedAreSunk) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        begin("e1m1", isReader);
        EXPECT_TRUE(units().activeEnemyShips().empty()) << "the guns sleep, and so does the grey ship";
        Handle greyShip(*Handle<ShipController>(script().specialEnemyShip()));
        playToTheFight();
        EXPECT_EQ(script().platforms().size(), 3u) << "fewer than on Hard";
        ASSERT_TRUE(waitFor([this] { return mission().objective == MissionObjective::DestroyOrCaptureAll; }));
        ASSERT_TRUE(waitFor([&] { return !greyShip; }, 200)) << "she leaves";
        EXPECT_TRUE(state().gameDidStart());
        ASSERT_TRUE(waitFor([this] {
            sinkEnemies();
            return state().gameDidEnd();
        }));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E1M1Test, OnlyThePlayerOpensTheWay) {
    begin("e1m1");
    ASSERT_TRUE(awaitObjective("objective_1"));
    ShipSpawnService::spawnUnit(Faction::Friendly, *Ship::named("friendly_corvette"),
                                {.position = script().minersObjective->transform.position()}, {});
    EXPECT_FALSE(waitFor([&] { return objective() != script().getMissionStringRes("objective_1"); }, 5));
}
