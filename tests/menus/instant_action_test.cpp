/*
 * Plays instant action from the main menu into a battle and back, and checks what is left in the
 * player's profile afterwards. The battle tests go through startBattle, then finishBattle or the
 * pause menu, then expectSaved, which compares the stored profile with the session and rewards
 * noted in fought and earned. The last two tests start no battle: they draw missions from the
 * generator and check that these can be played.
 */
#include "menus/instant_action.h"

#include <set>

#include "devtools/bot/bot_player.h"
#include "engine/data/enum_values.h"
#include "engine/math/random.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/main_menu_ui_controller.h"
#include "missions/frame/enemy_waves.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "tests/missions/whole_game_fixture.h"

/// The game from the menu to a battle and back, by the buttons that a player has.
struct InstantActionTest : WholeGameTest {
    InstantActionTest() {
        openInterface();
        PrefsService::setDidStartE0M0(true);
        PrefsService::setDidSeeHangar(true);
        GameSession::instance()->didShowSplash = false;
        world.scenes.change("MenuScene");
    }

    void startBattle() {
        for (const char* button : {"start", "play", "instantAction"}) tap(button);
        // Of all that it could be, the one that the dice of this test are loaded for.
        GameSession::instance()->missionOverride = InstantAction::generateMission(Outlaws::MissionType::Elimination);
        // The override has to be in place before this tap, or the battle would be the one that the
        // generator drew.
        tap("launch");
        world.runUntil([&] { return world.scene().name == "BattleScene"; }, 5);
        ASSERT_EQ(world.scene().name, "BattleScene");
        tap("skip");
        ASSERT_TRUE(world.runUntil([&] { return the<EnemyWaves>().currentEnemyWave == 1; }, 30));
        EXPECT_EQ(flagship().currentHitPoints(), flagship().ship.getMaxHp());
    }
    /// Reads the results, and taps their last button twice.
    void finishBattle(BattleEndResult expected) {
        ASSERT_TRUE(reach(BattleState::DidEnd, 20 * 60));
        ASSERT_EQ(state().battleEndResult(), expected);
        // Copied while the battle is still there, because expectSaved compares it when the menu
        // has taken its place.
        fought = the<BattleTrackingService>().session;
        for (const Reward& reward : state().finalRewards()) earned += reward.amount();
        tap("next");
        run(10);
        // No frame runs between these two taps. The second one must not change anything, which
        // expectSaved notices by the money and the number of battles.
        EXPECT_TRUE(world.interface->tap("finish"));
        world.interface->tap("finish");
        run(1);
    }
    /// What the files hold in the menu, and that the next battle begins like the first.
    void expectSaved(int battles) {
        ASSERT_EQ(world.scene().name, "MenuScene");
        restart();
        const PlayerStats& stats = PrefsService::playerProfile().stats;
        EXPECT_EQ(money(), moneyBefore + earned);
        // at() throws for a missing key, so an empty map is read as no battles.
        EXPECT_EQ(stats.shipsUsed.empty() ? 0 : stats.shipsUsed.at("player_orca"), battles);
        EXPECT_EQ(stats.enemyShipKills, fought.enemyShipKills);
        EXPECT_NEAR(stats.totalGametime, fought.gameTime, 0.1);
        EXPECT_EQ(PrefsService::playerProfile().outlaws.lifetime.missions, 0) << "it belongs to no run";
        EXPECT_FALSE(SceneLoadingService::instance()->params.has(SceneParameters::isInstantAction));

        startBattle();
        run(10);
        // Had the session of the first battle lived on, its time would be added to these 10
        // seconds.
        EXPECT_NEAR(the<BattleTrackingService>().session.gameTime, 10, 0.1);
        // Whatever held back mouse and keyboard on the way here must have let go of them.
        EXPECT_FALSE(world.input.mouseOff.held() || world.input.keyboardOff.held());
    }

    BattleSession fought;
    // Taken before the constructor's body runs and so before any battle. Without finishBattle,
    // earned stays 0 and the money must be unchanged.
    double moneyBefore = money(), earned = 0;
};

TEST_F(InstantActionTest, APlayerWins) {
    startBattle();
    world.scene().create("player").add<BotPlayer>();
    flagship().damageOff.hold(world.scene());  // the dice of balance are not what is tested here
    finishBattle(BattleEndResult::Victory);
    EXPECT_GE(fought.enemyShipKills, 4);
    EXPECT_GT(fought.projectileHits, 0);
    EXPECT_GT(earned, 24375);
    expectSaved(1);
}

TEST_F(InstantActionTest, APlayerLoses) {
    startBattle();
    // A flagship that cannot shoot back is sure to lose in the time that finishBattle grants.
    flagship().turretsOff.hold(world.scene());
    finishBattle(BattleEndResult::Defeat);
    // A victory pays more than 24375, and a tenth of that is 2437.5.
    EXPECT_TRUE(earned > 2437 && earned < 3190) << "a tenth of the pay, not " << earned;
    expectSaved(1);
}

TEST_F(InstantActionTest, APlayerBeginsAnewAndThenLeavesThroughThePauseMenu) {
    startBattle();
    // After the restart the loop runs another 40 seconds. A clock that went on would show about 80
    // then, so the limit of 41 proves that the session began anew.
    for (const char* way : {"restart", "quit"}) {
        run(40);
        EXPECT_FALSE(mission().isOutlaws());
        EXPECT_LE(the<BattleTrackingService>().session.gameTime, 41);
        tap("pause");
        tap(way);
        tap("answer", 1);
    }
    // Neither battle was finished, so fought is still a default session and the profile has to
    // match its zero kills and time.
    expectSaved(0);
}

TEST_F(InstantActionTest, IsOneOfTheBattlesThatHaveMapsUnderASkyThatShowsSomething) {
    std::set<Outlaws::MissionType> types;
    // Enough draws for each possible type to turn up, since a type that is missing from the set
    // fails below just like one that does not belong there.
    for (int i = 0; i < 80; ++i) {
        Mission battle = InstantAction::generateMission();
        types.insert(battle.outlawsMission.value());
        EXPECT_TRUE(!battle.canEscape && battle.escapeTimerSeconds < 0);
        EXPECT_FALSE(resources::find(battle.skyboxPath + ".json").empty());
        EXPECT_NE(battle.skyboxPath, "Skyboxes/Space_Nebula_DeepBlack");
    }
    for (auto type : valuesOf<Outlaws::MissionType>()) {
        // Checked in both directions: a fight with maps must have been drawn, and a boss fight, a
        // freeport or a type without maps must not.
        const bool isFight = type != Outlaws::MissionType::BossFight && type != Outlaws::MissionType::Freeport;
        EXPECT_EQ(types.contains(type), isFight && !OutlawsMissionsManager::missionMaps(type).empty()) << nameOf(type);
    }
}

TEST_F(InstantActionTest, HasAMapWhateverTheDiceSay) {
    for (double lot : {0.1, 0.4, 0.6, 0.9}) {
        // The parentheses ask for fifty copies of lot, so that each choice of the generator falls
        // in the same part of its range.
        Random::script(std::vector(50, lot));
        EXPECT_FALSE(
            OutlawsMissionsManager::missionMaps(InstantAction::generateMission().outlawsMission.value()).empty())
            << lot;
    }
}
