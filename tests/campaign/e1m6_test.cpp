/*
 * Plays mission "e1m6", a fight against a boss whom nobody can sink and which still ends in
 * victory. The tests set his hull to chosen parts to call up each stage: help at a threshold, then
 * the closing cutscene and the last blow. They also sink the flagship early, try to escape, and
 * close the window during the end card. All of these must lead to the same result, which the
 * shared helper checks by waiting for the card and then for the end of the battle.
 */
#include "campaign/e1m6/e1m6_controller.h"

#include "abilities/modules/aimed_turret_fire_ability_controller.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "campaign/e1m6/end_card_ui_controller.h"
#include "combat/cutscene.h"
#include "tests/campaign/campaign_fixture.h"
#include "weapons/turrets/turret_controller.h"

struct E1M6Test : CampaignTest {
    E1M6Controller& script() { return the<E1M6Controller>(); }
    ShipController& boss() { return *Handle<ShipController>(script().boss()); }
    // Sets a share of the maximum, not of what is left: 0.6 of 1000 gives 600, whatever he had
    // before.
    void hurtBossTo(float part) { boss().setHitPoints(boss().ship.getMaxHp() * part); }
    void fight(bool isReader = true) {
        begin("e1m6", isReader);
        // The boss is checked first, because boss() needs him to exist.
        ASSERT_TRUE(waitFor([this] { return script().boss() && boss().behaviorsEnabled(); }));
        EXPECT_EQ(boss().faction(), Faction::Enemy);
        EXPECT_TRUE(script().minefield->active());
    }
    bool isBlowComing() { return the<BattleTimerUIController>().model.isShown; }
    /// Through the last picture.
    void awaitEnd() {
        // The card has to run before the battle is over, so the two waits cannot change places.
        ASSERT_TRUE(waitFor([this] { return the<EndCardUIController>().running(); }, 200));
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 20));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
};

TEST_F(E1M6Test, NobodyWinsItAndItIsNoDefeat) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        fight(isReader);
        // Her own fire would push his hull past the threshold and change the number of enemies
        // being compared.
        flagship().turretsOff.hold(world.scene());
        const size_t before = units().activeEnemyShips().size();
        // Nobody comes at 0.65 and exactly one ship at 0.6, so the threshold lies below the first
        // and not below the second.
        hurtBossTo(0.65f);
        run(2);
        EXPECT_EQ(units().activeEnemyShips().size(), before);
        hurtBossTo(0.6f);
        run(2);
        ASSERT_EQ(units().activeEnemyShips().size(), before + 1) << "somebody comes to help him";
        // Has to be taken while he is the last in the active list; once his hull is at zero he is
        // no longer in it, though he must stay alive.
        const Handle mars(*units().activeEnemyShips().back());
        mars->setHitPoints(0);
        run(1);
        EXPECT_TRUE(mars && !mars->isDeadOrDestroyed()) << "Lily's brother lives";
        EXPECT_EQ(units().activeEnemyShips().size(), before) << "and is out of it";
        hurtBossTo(0);
        EXPECT_FALSE(boss().isDeadOrDestroyed());
        ASSERT_TRUE(waitFor([] { return Cutscene::isActive(); }));
        // Victory is settled as soon as the cutscene starts, before the last blow falls.
        EXPECT_TRUE(BattleEndService::isWon()) << "nothing is left to decide";
        ASSERT_TRUE(waitFor([this] { return isBlowComing(); })) << "the last blow";
        EXPECT_TRUE(the<EscapeTimerUIController>().model.isBarred);
        // The last blow must be able to hurt her, otherwise the damage score below would prove
        // nothing.
        flagship().damageOff.clear();
        awaitEnd();
        EXPECT_GT(state().score().damageScore, 0) << "what the story takes costs no grade";
    }
}

TEST_F(E1M6Test, HisGreatGunTakesNearlyHalfOfAnyHull) {
    fight();
    // Above the 0.6 at which help arrives, so the boss is hurt but no further ship joins him.
    hurtBossTo(0.9f);
    // The ability may take up to 240 seconds to begin, and neither ship may be lost before that.
    for (ShipController* unit : {&flagship(), &boss()}) unit->damageOff.hold(world.scene());
    Handle<AimedTurretFireAbilityController> module =
        boss().object().getInChildren<AimedTurretFireAbilityController>(Which::All);
    ASSERT_TRUE(waitFor(
        [&] {
            // Repeated at every poll, so that she stays 80 straight ahead of him while he moves
            // and turns.
            putFlagship(boss().transform().position() + boss().transform().forward() * 80.f);
            return module->isActive();
        },
        240));
    run(0.1);
    // The lowest damage of the gun times his current buff, as a share of her full hull: 450
    // against 1000 gives 0.45, and 0.40 to 0.50 passes.
    const float shot = module->gun->turret.shipMinDamage * boss().buff(BuffType::TurretDamage);
    EXPECT_NEAR(shot / flagship().ship.getEffectiveMaxHp(), 0.45f, 0.05f) << "friends near him may change a little";
}

TEST_F(E1M6Test, SinkingEarlierIsPartOfTheStory) {
    fight();
    // A reference to the live model, read once before the attempt to escape and once after it.
    const EscapeTimerModel& wayOut = the<EscapeTimerUIController>().model;
    EXPECT_FALSE(wayOut.isBarred);
    ASSERT_TRUE(waitFor([this] { return world.interface->tap("escape"); }));
    // The tap itself goes through, yet a second later the battle must still be running and the way
    // out barred.
    run(1);
    EXPECT_TRUE(state().gameDidStart()) << "he was promised a night";
    EXPECT_TRUE(wayOut.isBarred);
    flagship().damageOff.clear();
    flagship().setHitPoints(0);
    awaitEnd();
}

TEST_F(E1M6Test, WhoClosesTheWindowOverTheLastPictureHasWonWithoutAShip) {
    fight(false);
    flagship().damageOff.clear();
    flagship().setHitPoints(0);
    ASSERT_TRUE(waitFor([this] { return the<EndCardUIController>().running(); }, 200));
    EXPECT_FALSE(units().playerShip());
    // Both values are taken before the window closes, to be compared with what has been saved
    // after the restart.
    const double before = money();
    const std::string path = mission().assetPath;
    // The card is still running and the battle has not been waited out, so reward and progress
    // must already be stored at this point.
    closeWindow();
    restart();
    EXPECT_GE(money(), before + 30000);
    EXPECT_TRUE(PrefsService::findMissionProgress(PrefsService::findEpisode(path), path)->isCompleted);
}
