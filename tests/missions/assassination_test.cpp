/*
 * Plays the assassination mission through its branches: the target is struck first, a guard is
 * struck first, or nobody is hit at all. A test starts a mission, strikes with a chosen source,
 * lets the time run and then reads factions, waves and the way the battle can end. The fixture
 * looks the mission script up at each use, because a test may play several missions in turn. The
 * last tests leave the fight aside and check names, starting places and the scaling by difficulty.
 */
#include "battle/field/pickup_controller.h"
#include "combat/battle_view.h"
#include "combat/player_input.h"
#include "engine/interface/interface.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/generated/assassination_mission_controller.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/damage.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/missions/generated_fixture.h"
#include "weapons/player_weapon_controller.h"

struct AssassinationTest : GeneratedFixture {
    /// Until the player may strike.
    void begin(int threat = 5) {
        play(atNode(MissionType::Assassination, OutlawsGameMode::Normal, {}, 500, threat));
        ASSERT_TRUE(waitFor([] { return isPlayerInputEnabled(); }));
    }
    AssassinationMissionController& script() { return the<AssassinationMissionController>(); }
    // Follows the handle without asking whether he still exists, so it may be used only while he
    // does. A test that outlives him keeps a Handle of its own.
    ShipController& vip() { return *Handle<ShipController>(script().enemyVip()); }
    // Needs a group of at least two, as at() throws otherwise.
    ShipController& guard() { return *script().initialEnemies().at(1); }
    // The source number tells the mission who has struck, and that decides whether the fight
    // begins. The small default damage starts it without sinking anybody.
    void strike(ShipController& unit, const ShipController& by, float damage = 1) {
        unit.receive({.roll = {damage}, .position = unit.transform().position(), .sourceId = by.object().number()});
    }
};

TEST_F(AssassinationTest, AFirstHitOnHimLeavesHimCrippledAndAlone) {
    begin();
    EXPECT_TRUE(vip().faction() == Faction::Neutral && guard().faction() == Faction::Neutral);
    // A hit by one of his own guards comes first, to show that being damaged isn't enough.
    strike(vip(), guard());
    run(1);
    EXPECT_EQ(vip().faction(), Faction::Neutral) << "only the player begins it";
    strike(vip(), flagship());
    run(0.1);
    // Damage of 1 can't bring both rooms below 15%, so it is the mission that cripples him, and
    // does so at once.
    for (SubsystemType room : {SubsystemType::Engines, SubsystemType::Weapons})
        EXPECT_LT(vip().subsystemsController()->of(room).ratio(), 0.15f);
    run(4);
    EXPECT_TRUE(vip().faction() == Faction::Enemy && guard().npcEnabled() && !vip().npcEnabled());
    EXPECT_FALSE(waves().canSpawnEnemyWaves);
    // While damageOff holds entries he takes no damage, so it is emptied before he can be sunk.
    vip().damageOff.clear();
    sink(vip());
    EXPECT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }, 5));
}

TEST_F(AssassinationTest, AFirstHitOnAGuardBringsHelpAndSendsHimAwayForGood) {
    begin();
    strike(guard(), flagship());
    run(8);
    EXPECT_TRUE(waves().canSpawnEnemyWaves);
    EXPECT_GT(vip().movementController()->currentSpeed(), 0);
    // Taken while he is there: the handle turns false when the ship is gone, which vip() couldn't
    // tell.
    Handle runaway(vip());
    // He has to fly all the way out, hence the long limit. Defeat comes first, and the ship itself
    // is removed within the seconds after it.
    EXPECT_TRUE(waitFor([] { return BattleEndService::escapeAsDefeat(); }, 240));
    run(6);
    EXPECT_FALSE(runaway);
}

TEST_F(AssassinationTest, WhoHasMissedWithAllHisMissilesFindsMoreAndCanStillBegin) {
    begin();
    auto& missiles = PlayerWeaponController::current();
    auto supplies = [this] { return world.scene().all<PickupController>(); };
    // With missiles left no supplies may appear, so the ones below come from the empty magazines.
    run(10);
    EXPECT_TRUE(supplies().empty());
    // Done twice, because help that came only once would leave the player stuck the next time.
    // Exactly one pickup after 20 seconds also shows that they don't pile up.
    for (int time = 0; time < 2; ++time) {
        for (WeaponMagazine& magazine : missiles.magazines) magazine.currentAmmoCount = 0;
        run(20);
        ASSERT_EQ(supplies().size(), 1u);
        putFlagship(supplies().front()->transform().position());
        run(3);
        EXPECT_GT(missiles.currentTotalAmmoCount(), 0);
        EXPECT_TRUE(supplies().empty());
    }
}

TEST_F(AssassinationTest, HisHullGrowsWithTheDifficulty) {
    // Starting from 0, the first round asks only for a hull at all. The second wants over a tenth
    // more: after 1000 it would have to be above 1100.
    float before = 0;
    for (MissionDifficulty difficulty : {MissionDifficulty::Normal, MissionDifficulty::Hard}) {
        Mission battle = atNode(MissionType::Assassination, OutlawsGameMode::Normal);
        battle.difficulty = difficulty;
        play(battle);
        EXPECT_GT(vip().ship.getMaxHp(), before * 1.1f);
        before = vip().ship.getMaxHp();
    }
}

TEST_F(AssassinationTest, OneWhoSinksWithTheFirstHitHasNothingMoreToSay) {
    begin();
    // Enough to sink him with the very hit that would otherwise begin the scene between him and
    // the player.
    strike(vip(), flagship(), 10000);
    EXPECT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }, 3));
    // Well beyond the few seconds the opening takes, so a step still waiting from it would have
    // brought the waves by now.
    run(20);
    EXPECT_FALSE(waves().canSpawnEnemyWaves);
}

TEST_F(AssassinationTest, HisLossIsTheVictoryWhateverIsStillBeingSaid) {
    begin();
    strike(vip(), flagship());
    // Half a second after the first hit the talk is still going on, and that is when he is sunk.
    run(0.5);
    vip().damageOff.clear();
    sink(vip());
    run(0.1);
    EXPECT_TRUE(BattleEndService::isWon());
    // The battle is already won, but the player can't leave yet: the decision and the way out are
    // separate steps.
    EXPECT_FALSE(BattleEndService::escapeAsVictory());
}

TEST_F(AssassinationTest, WhoeverHoldsTheRelayHearsThemOnceAndThenItIsGone) {
    begin();
    Handle site = script().commRelaySite;
    putFlagship(site->transform().position() + Vector3(10, 0, 0));
    // The handle turns false when the relay is removed. The strike afterwards shows that the fight
    // can still begin without it.
    EXPECT_TRUE(waitFor([&] { return !site; }, 10));
    strike(vip(), flagship());
    run(5);
    EXPECT_EQ(vip().faction(), Faction::Enemy);
}

TEST_F(AssassinationTest, WhoeverSpeaksOverTheRelayIsNamedUntilThePlayerStrikes) {
    // The interface has to exist before the scene is played, since the speaker and the taps on
    // "next" depend on it.
    world.interface = std::make_unique<ui::Interface>(world);
    play(atNode(MissionType::Assassination, OutlawsGameMode::Normal), "BattleScene");
    ASSERT_TRUE(waitFor([] { return isPlayerInputEnabled(); }));
    putFlagship(script().commRelaySite->transform().position() + Vector3(10, 0, 0));
    // Each attempt taps "next", so that earlier lines don't hold up the one with a named speaker.
    ASSERT_TRUE(waitFor([this] {
        world.interface->tap("next");
        return bool(BattleView::current().speaker);
    }));
    strike(vip(), flagship());
    run(1);
    EXPECT_FALSE(BattleView::current().speaker);
}

TEST_F(AssassinationTest, EachShipOfTheLargestGroupHasANameOfItsOwn) {
    // The high risk adds a guard, which makes the group as large as it gets.
    play(atNode(MissionType::Assassination, OutlawsGameMode::Normal, {Modifier::HighRisk}));
    std::set<std::string> names;
    for (const Handle<ShipController>& ship : script().initialEnemies()) names.insert(ship->ship.display.name);
    // A set drops doubles, so equal sizes mean that no name occurs twice. A single empty name
    // would pass this, hence the next check.
    EXPECT_EQ(names.size(), script().initialEnemies().size());
    EXPECT_FALSE(names.contains(""));
}

TEST_F(AssassinationTest, NobodyBeginsInARock) {
    constexpr float largestShip = 20;
    for (const std::string& map : OutlawsMissionsManager::missionMaps(MissionType::Assassination)) {
        play(harmless({"Maps/Assassination/" + map}));
        // Every place where a ship may begin is tried, not only those used this time, with room
        // for the largest ship around it.
        for (const Pose& place : script().placesIn(script().initialEnemySpawns))
            EXPECT_TRUE(world.physics.overlap(place.position, largestShip, {.layers = {"Obstacle"}}).empty())
                << map << " at " << place.position.x << ", " << place.position.z;
    }
}

TEST_F(AssassinationTest, HeFleesSoonerTheMoreDangerousTheSectorIs) {
    struct {
        // Each step of the number in the run takes a tenth off the delay: 5 leaves 0.5, 9 leaves
        // 0.1 and 10 nothing, so he flees at once. High risk adds a guard and one to the largest
        // wave, while OneShot raises both wave sizes by one and allows two more enemies at a time.
        OutlawsMissionControllerData run;
        float partOfDelay;
        int moreGuards, sizeMin, sizeMax, moreAtOnce;
    } cases[]{{{}, 0.9f, 0, 1, 3, 0},
              {{OutlawsGameMode::Normal, 5, {}}, 0.5f, 0, 1, 3, 0},
              {{OutlawsGameMode::Normal, 10, {Modifier::HighRisk}}, 0, 1, 1, 4, 0},
              {{OutlawsGameMode::OneShot, 9, {Modifier::HighRisk}}, 0.1f, 1, 2, 5, 2}};
    for (auto& [run, partOfDelay, moreGuards, sizeMin, sizeMax, moreAtOnce] : cases) {
        // A new map for each case, since the scaling changes the values in place and would add up.
        // It stays inactive, so the mission doesn't start while its numbers are compared.
        auto& map = world.scene().instantiate("assassination_map", {.active = false});
        auto& script = map.require<AssassinationMissionController>();
        // The expected values come from the map's own settings and must be worked out before the
        // scaling overwrites them.
        const float delay = script.vipEscapeDelay * partOfDelay;
        const int group = script.initialEnemyCount + moreGuards;
        auto& w = map.require<EnemyWaves>();
        const int concurrent = w.maxConcurrentEnemies + moreAtOnce;
        script.applyDifficultyScaling(run);
        EXPECT_NEAR(script.vipEscapeDelay, delay, 0.001);
        EXPECT_EQ(std::tuple(script.initialEnemyCount, w.waveSizeMin, w.waveSizeMax, w.maxConcurrentEnemies),
                  std::tuple(group, sizeMin, sizeMax, concurrent));
    }
}
