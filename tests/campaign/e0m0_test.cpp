#include "battle_ui/results/results_ui_controller.h"
#include "campaign/e0m0/e0m0_controller.h"
#include "campaign/e0m0/long_gun_ui_controller.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "engine/math/random.h"
#include "foundation/saves/prefs_service.h"
#include "tests/missions/whole_game_fixture.h"

struct PrologueTest : WholeGameTest {
    PrologueTest() { openInterface(); }
    void begin() {
        Random::seed(7);
        MissionList::launchOf("e0m0").start();
        ASSERT_TRUE(world.runUntil([&] { return world.scene().first<E0M0Controller>() != nullptr; }, 20));
    }
    E0M0Controller& script() { return the<E0M0Controller>(); }
};

/// Only with the hands of a player, who reads what he is told, or skips it.
TEST_F(PrologueTest, ItCanBePlayedToItsVictory) {
    for (bool skips : {true, false}) {
        SCOPED_TRACE(skips);
        begin();
        world.scene().create("bot").add<BotPlayer>().skips = skips;
        EXPECT_TRUE(reach(BattleState::DidEnd, 1200)) << "it hangs";
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
        EXPECT_EQ(the<ResultsUIController>().victoryTitleText, "title_mission_over");
        EXPECT_GT(the<LongGunUIController>().model.currentLockCount, 0);
    }
}
