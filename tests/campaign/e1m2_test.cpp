#include "campaign/e1m2/e1m2_controller.h"

#include "battle/field/pickup_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "ships/ship_subsystems_controller.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M2Test : CampaignTest {
    E1M2Controller& script() { return the<E1M2Controller>(); }
    size_t objectives() { return the<ObjectiveUIController>().data().size(); }
};

TEST_F(E1M2Test, TheCellOpensTheWayOutWithOrWithoutTheBoat) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        begin("e1m2", isReader);
        ASSERT_TRUE(waitFor([this] { return objectives() == 1; }));
        EXPECT_NEAR(flagship().currentHitPoints() / flagship().ship.getMaxHp(), 0.75f, 0.02f) << "the burst";
        const auto& rooms = *flagship().subsystemsController();
        EXPECT_LT(rooms.of(SubsystemType::Operations).ratio(), rooms.of(SubsystemType::Engines).ratio());

        putFlagship(script().freighterTrigger->transform.position());
        ASSERT_TRUE(waitFor([this] { return script().escapePod() && objectives() == 2; })) << "somebody is out there";
        if (isReader) {
            putFlagship(script().escapePod()->transform().position());
            ASSERT_TRUE(waitFor([this] { return !script().escapePod() && objectives() == 1; }));
        }
        putFlagship(script().energyPickup->transform.position());
        ASSERT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }, 20));
        ASSERT_TRUE(escape());
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}
