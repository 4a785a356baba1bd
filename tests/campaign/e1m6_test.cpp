#include "campaign/e1m6/e1m6_controller.h"

#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M6Test : CampaignTest {
    E1M6Controller& script() { return the<E1M6Controller>(); }
    ShipController& boss() { return *Handle<ShipController>(script().boss()); }
    void hurtBossTo(float part) { boss().setHitPoints(boss().ship.getMaxHp() * part); }
};

TEST_F(E1M6Test, NobodyWinsItAndItIsNoDefeat) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        begin("e1m6", isReader);
        ASSERT_TRUE(waitFor([this] { return script().boss() && boss().behaviorsEnabled(); }));
        EXPECT_EQ(boss().faction(), Faction::Enemy);
        for (float part : {0.9f, 0.6f, 0.3f}) {
            hurtBossTo(part);
            run(2);
        }
        EXPECT_TRUE(waitFor([this] { return units().activeEnemyShips().size() >= 2; })) << "somebody comes to help him";
        hurtBossTo(0.2f);
        ASSERT_TRUE(waitFor([this] { return the<BattleTimerUIController>().model.isShown; })) << "the last blow";
        flagship().damageOff.clear();
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 200));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E1M6Test, SinkingEarlierIsPartOfTheStory) {
    begin("e1m6");
    ASSERT_TRUE(waitFor([this] { return script().boss() && boss().behaviorsEnabled(); }));
    world.interface->tap("escape");
    run(1);
    EXPECT_TRUE(state().gameDidStart()) << "he was promised a night";
    flagship().damageOff.clear();
    flagship().setHitPoints(0);
    ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 100));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
}
