#include "campaign/e1m5/e1m5_controller.h"

#include "combat/player_command.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M5Test : CampaignTest {
    E1M5Controller& script() { return the<E1M5Controller>(); }
    bool isSeen(ShipController& unit) { return !PlayerCommand::current().isExcluded(unit.object().number()); }
};

TEST_F(E1M5Test, SheIsMendedUnderFireAndNobodySeesWhoFires) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        begin("e1m5", isReader);
        ASSERT_TRUE(waitFor([this] { return script().enemies().size() == 2; })) << "one more on Hard";
        script().vip()->damageOff.hold(world.scene());
        ShipController& leader = *script().enemies().front();
        EXPECT_FALSE(isSeen(leader));
        ASSERT_TRUE(waitFor([&] { return leader.behaviorsEnabled(); }, 300));
        putFlagship(leader.transform().position() + Vector3(0, 0, -60));
        run(1);
        EXPECT_TRUE(isSeen(leader)) << "from near";
        ASSERT_TRUE(waitFor(
            [this] {
                for (auto unit : script().enemies())
                    if (unit) {
                        unit->damageOff.clear();
                        unit->setHitPoints(0);
                    }
                return state().gameDidEnd();
            },
            300));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E1M5Test, IsLostWithHerAtAnyTime) {
    begin("e1m5");
    ASSERT_TRUE(waitFor([this] { return script().vip() && isPlayerInputEnabled(); }));
    script().vip()->setHitPoints(0);
    ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 30));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
}
