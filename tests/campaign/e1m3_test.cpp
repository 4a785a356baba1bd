#include "campaign/e1m3/e1m3_controller.h"

#include "battle/field/pickup_controller.h"
#include "combat/player_command.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M3Test : CampaignTest {
    E1M3Controller& script() { return the<E1M3Controller>(); }
    size_t wrecks() { return script().wreckageSites->children().size(); }
    /// The craft has come and is the player's.
    void welcome(bool isReader) {
        begin("e1m3", isReader);
        ASSERT_TRUE(waitFor([this] { return script().recon() && PlayerCommand::current().units().size() == 2; }));
        ASSERT_TRUE(awaitHelm());
    }
    void sendReconTo(const std::string& wreck) {
        const SceneObject* site = script().wreckageSites->at(wreck);
        script().recon()->transform().jumpTo(site->transform.position(), {});
    }
};

TEST_F(E1M3Test, TheRecorderIsInTheSecondWreckAndTheDronesStopInTime) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        welcome(isReader);
        putFlagship(script().wreckageSites->at("2")->transform.position());
        run(20);
        EXPECT_EQ(wrecks(), 2u) << "only the craft can search";
        putFlagship({});
        for (std::string wreck : {"2", "1"}) {
            EXPECT_FALSE(script().recorder());
            sendReconTo(wreck);
            ASSERT_TRUE(waitFor([this, left = wrecks()] { return wrecks() < left; }, 30));
        }
        ASSERT_TRUE(waitFor([this] { return script().recorder(); }));
        putFlagship(script().recorder()->transform().position());
        ASSERT_TRUE(waitFor([this] { return units().hasActiveEnemyShips(); })) << "the watch wakes up";
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 400));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E1M3Test, IsLostWithTheCommodore) {
    welcome(true);
    script().recon()->setHitPoints(0);
    ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 30));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
}
