/*
 * Plays listed missions to their victory with a bot and then closes the window before the last
 * words are over. The fixture starts the mission and helps the bot once a second until the battle
 * is won; the test then checks that the result, the money and the saved progress survive closing
 * and restarting, and that nothing is paid twice.
 */
#include "battle/battle_end_service.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/player_input.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "foundation/saves/prefs_service.h"
#include "missions/generated/fetch_scan.h"
#include "missions/generated/zone_capture_mission_controller.h"
#include "missions/generated/zone_tickets.h"
#include "tests/missions/whole_game_fixture.h"

/// Missions that still tell their end when nothing is left to decide.
struct ToldEnd : WholeGameTest, testing::WithParamInterface<const char*> {
    ToldEnd() { openInterface(); }
    /// How well he fights is another question.
    void playToTheEnd() {
        MissionList::launchOf(GetParam()).start();
        ASSERT_TRUE(world.runUntil([] { return ShipInstanceManager::flagship(); }, 20));
        auto& bot = world.scene().create("bot").add<BotPlayer>();
        bot.skips = true;
        // Heals friends even during cutscenes, so weak play cannot lose the mission. The rest
        // waits until the player has control, so that nothing is sunk while the story is being
        // told.
        every(world.scene(), 1, [this] {
            for (ShipController* unit : world.scene().all<ShipController>())
                if (unit->faction() == Faction::Friendly) unit->setHitPoints(unit->ship.getMaxHp());
            if (!isPlayerInputEnabled()) return;
            // Leaves out enemies that are not fighting yet, such as those still landing.
            for (ShipController* enemy : units().activeEnemyShips())
                if (enemy->npcEnabled()) sink(*enemy);
            // A search is not won by sinking enemies: the wanted ship is sunk, and the flagship is
            // set 40 beside the place of an errand.
            if (auto* search = world.scene().first<FetchScan>()) {
                if (search->wanted) sink(*search->wanted);
                for (const Objective& errand : the<ObjectiveUIController>().data())
                    if (!errand.places.empty()) putFlagship(errand.places.front() + Vector3(40, 0, 0));
            }
            if (auto* zones = world.scene().first<ZoneCaptureMissionController>())
                zones->tickets().take(Faction::Enemy, zones->tickets().left(Faction::Enemy));
        });
        ASSERT_TRUE(world.runUntil([] { return BattleEndService::isWon(); }, 20 * 60));
        bot.destroy();  // else he might skip the last words
    }
};

TEST_P(ToldEnd, WhoClosesTheWindowBeforeTheLastWordHasWonOnce) {
    playToTheEnd();
    ASSERT_FALSE(BattleEndService::escapeAsVictory()) << "the way out opens after the last word";
    // Where losing the flagship does not count, a late hit would prove nothing, so it is left out.
    if (!the<BattleEndService>().flagshipLossOff.held()) {
        flagship().onPureDamageReceived(9999);
        run(0.1);
        ASSERT_TRUE(BattleEndService::isWon()) << "a late hit takes it from him";
    }
    // A copy, because it is still needed after the restart, when the service no longer has to hold
    // this mission.
    const Mission won = mission();
    const double before = money();
    closeWindow();
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    const double after = money();
    EXPECT_EQ(after > before, !won.skipResults);
    // Closes a second time and starts again, the two moments at which a reward could be paid
    // twice.
    closeWindow();
    restart();
    EXPECT_EQ(money(), after);
    // Missions outside an episode have no progress to look up.
    if (const Episode* episode = PrefsService::findEpisode(won.assetPath))
        EXPECT_TRUE(PrefsService::findMissionProgress(episode, won.assetPath)->isCompleted);
}

// The names also become the names of the tests, for which GoogleTest allows only letters, digits
// and underscores.
INSTANTIATE_TEST_SUITE_P(Of, ToldEnd,
                         testing::Values("e0m2", "e1m3", "e1m4", "e1m5", "e1m6", "sk03", "barracuda", "el_trio",
                                         "firebird", "maxim", "ConvoyAttack", "Fetch", "ZoneAssault"),
                         [](auto& mission) { return std::string(mission.param); });
