#include "battle_ui/displays/gauge_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "campaign/e0m0/e0m0_controller.h"
#include "campaign/e0m0/long_gun_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "engine/math/random.h"
#include "foundation/saves/prefs_service.h"
#include "tests/missions/whole_game_fixture.h"
#include "weapons/projectile_controller.h"

struct PrologueTest : WholeGameTest {
    PrologueTest() { openInterface(); }
    void begin() {
        Random::seed(7);
        const Handle<E0M0Controller> former = world.scene().first<E0M0Controller>();
        MissionList::launchOf("e0m0").start();
        ASSERT_TRUE(world.runUntil(
            [&] {
                const auto* script = world.scene().first<E0M0Controller>();
                return script && script->number() != former.number();
            },
            20));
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

TEST_F(PrologueTest, ItIsLostWithTheShipThatThePlayerGuards) {
    for (const char* name : {"friendly_carrier", "clear_bright"}) {
        SCOPED_TRACE(name);
        begin();
        world.scene().create("bot").add<BotPlayer>().skips = true;
        ShipController* ship = nullptr;
        ASSERT_TRUE(world.runUntil(
            [&] {
                ship = script().guardedShip();
                return ship && ship->ship.prefabName == name && !ship->damageOff.held();
            },
            900));
        ship->setHitPoints(0);
        EXPECT_TRUE(reach(BattleState::DidEnd, 5));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    }
}

TEST_F(PrologueTest, HeLearnsToSteerWhileSevenMissilesComeFromStarboard) {
    begin();
    auto& bot = world.scene().create("bot").add<BotPlayer>();
    bot.skips = true;
    ASSERT_TRUE(world.runUntil([this] { return !script().missiles().empty(); }, 60));
    const auto missiles = script().missiles();
    ASSERT_EQ(missiles.size(), 7u);
    for (size_t i = 0; i < missiles.size(); ++i) {
        const Vector3 place = flagship().transform().toLocal(missiles[i]->transform().position());
        EXPECT_LT(distance(place, Vector3(250, 2.5f * float(i), 7.5f * float(i))), 1) << i;
    }
    const GaugeModel& gauge = the<GaugeUIController>().model;
    ASSERT_TRUE(world.runUntil([&] { return gauge.isShown; }, 60));
    const float away = distance(script().missiles().front()->transform().position(), flagship().transform().position());
    EXPECT_TRUE(gauge.text.ends_with(" " + std::to_string(std::lround(5 * away)) + "m")) << gauge.text;
    EXPECT_TRUE(world.input.keyboardOff.held());
    const float crippled = flagship().buff(BuffType::ForwardSpeed);
    ASSERT_TRUE(world.runUntil([&] { return !gauge.isShown; }, 120));
    EXPECT_TRUE(script().missiles().empty());
    EXPECT_NEAR(flagship().buff(BuffType::ForwardSpeed), 10 * crippled, 0.01f);
}

TEST_F(PrologueTest, EachRoundMarksAllEnemiesNearItAndThereAreSix) {
    world.templates.add("gun", R"({"components": {"LongGunUIController": {"enabled": false, "places": "marks"}},
        "children": {"marks": {"children": {"enemy 1": {"position": [0, 0, 100]}, "enemy 2": {"position": [0, 0, -100]},
                                            "enemy 3": {"position": [225, 0, 0]}, "friend": {}}}}})");
    open(harmless({}), "BattleScene");
    ASSERT_TRUE(reach(BattleState::DidStart));
    auto& gun = world.scene().instantiate("gun").require<LongGunUIController>();
    gun.aim();
    run(2);
    struct {
        Vector3 point;
        int locked;
        size_t misses;
    } rounds[]{{{100, 0, 0}, 0, 1}, {{0, 0, 0}, 2, 1}, {{0, 0, 0}, 2, 2}, {{101, 0, 0}, 3, 2}, {{}, 3, 3}, {{}, 3, 4}};
    for (int left = 6; auto& [point, locked, misses] : rounds) {
        EXPECT_EQ(gun.model.currentAmmo, left--);
        EXPECT_TRUE(PlayerCommand::current().pick(point));
        run(0.1);
        EXPECT_EQ(gun.model.currentLockCount, locked) << left;
        EXPECT_EQ(gun.model.misses.size(), misses) << left;
    }
    EXPECT_FALSE(PlayerCommand::current().pick({}));
    EXPECT_TRUE(gun.model.isConfirmed);
    run(4);
    EXPECT_FALSE(gun.running() || BattleView::current().displaysOff.held());
}
