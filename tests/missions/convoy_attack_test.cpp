/*
 * Plays the convoy ambush mission in the shared mission fixture and checks what wins or loses it,
 * when help comes and how danger changes its numbers. A test starts a battle with begin, waits in
 * awaitConvoy until the freighter has spawned, and then moves or sinks ships through barge and
 * leader, which look them up anew at each call. Both dereference what they find, so they need the
 * convoy to be there. The scaling test plays no battle and reads the numbers off inactive copies
 * of the map.
 */
#include "battle/field/pickup_bundle_controller.h"
#include "battle/field/trap_controller.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/generated/convoy_attack_mission_controller.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "tests/missions/generated_fixture.h"

struct ConvoyAttackTest : GeneratedFixture {
    // The script's fields are overwritten after play has set up the mission, which works as long
    // as the convoy has not spawned yet.
    void begin(int threat = 0, int smallFreighters = 1) {
        play(atNode(MissionType::ConvoyAttack, OutlawsGameMode::Normal, {}, 500, threat));
        script().convoySpawnDelay = 20;
        script().smallFreightersCount = smallFreighters;
        // Taken by reference, so the script's own list loses its weapons. A copy would leave the
        // escorts armed.
        for (Ship& escort : script().escorts) escort.turretLoadout.clear(), escort.ammoLoadout.clear();
    }
    void awaitConvoy() {
        ASSERT_TRUE(waitFor([&] { return script().freighterInstance(); }));
        run(11);
    }
    ConvoyAttackMissionController& script() { return the<ConvoyAttackMissionController>(); }
    ShipController& barge() { return *Handle<ShipController>(script().freighterInstance()); }
    ShipController& leader() { return *Handle<ShipController>(script().leadEscortInstance()); }
};

TEST_F(ConvoyAttackTest, ABuoyWakesItsMinesForThePlayerAndGoes) {
    begin();
    // Stays below the spawn delay of 20 set in begin, so the mines are looked at before the convoy
    // comes.
    run(15);
    // A handle turns false once its object is gone, and the wait below relies on that.
    Handle<SceneObject> site = script().ambushSites->children().at(0);
    std::vector<Handle<TrapController>> traps;
    for (auto* trap : site->allInChildren<TrapController>(Which::All)) traps.emplace_back(trap);
    ASSERT_EQ(traps.size(), 4u);
    for (auto& trap : traps) EXPECT_FALSE(trap->isArmed);
    sinkEnemies();
    putFlagship(site->transform.position());
    ASSERT_TRUE(waitFor([&] { return !site; }, 25));
    for (auto& trap : traps) EXPECT_TRUE(trap && trap->isArmed && trap->faction() == Faction::Friendly);
    run(5);
    for (auto& trap : traps) EXPECT_TRUE(trap) << "it lets the player pass";
}

TEST_F(ConvoyAttackTest, TheBargeDecidesUnlessNobodyIsLeftToGuardIt) {
    struct {
        std::function<void()> happen;
        bool isWon, leavesCargo = false;
    } cases[]{
        {[&] { sink(barge()); }, false, true},
        {[&] { barge().transform().jumpTo(script().placesIn(script().convoyWaypoints).back().position, {}); }, false},
        {[&] { sinkEnemies(); }, true}};
    for (auto& [happen, isWon, leavesCargo] : cases) {
        begin(0, 0);
        awaitConvoy();
        // Neither outcome may be open yet, or the wait after happen() would pass at once and prove
        // nothing.
        EXPECT_FALSE(BattleEndService::escapeAsVictory() || BattleEndService::escapeAsDefeat());
        EXPECT_TRUE(barge().movementController()->isMoving()) << "also without small freighters";
        EXPECT_TRUE(barge().object().at("barge_marker"));
        happen();
        EXPECT_TRUE(
            waitFor([&] { return BattleEndService::escapeAsVictory() || BattleEndService::escapeAsDefeat(); }, 10));
        // The wait accepts either outcome, so false here means a defeat.
        EXPECT_EQ(BattleEndService::escapeAsVictory(), isWon);
        if (isWon) EXPECT_FALSE(barge().object().at("barge_marker"));
        EXPECT_EQ(world.scene().first<PickupBundleController>() != nullptr, leavesCargo);
    }
}

TEST_F(ConvoyAttackTest, HelpComesUnlessTheLeadEscortSinksFirst) {
    for (bool isSunkFirst : {true, false}) {
        begin(10);
        script().enemyRequest = {5, 10, 1};
        awaitConvoy();
        run(8);
        if (isSunkFirst) {
            sink(leader());
        } else {
            const auto& pilot = leader().require<NPCMovementController>();
            EXPECT_FALSE(pilot.enabled()) << "he is on his way";
            leader().transform().jumpTo(script().reinforcementPoint->transform.position(), {});
            run(1);
            EXPECT_TRUE(pilot.enabled()) << "he does not wait to be sunk";
        }
        run(12);
        // The bool is compared as a number: wave 1 is running if the leader got through, and wave
        // 0 if he sank on his way.
        EXPECT_EQ(waves().currentEnemyWave, !isSunkFirst);
        EXPECT_EQ(waves().canSpawnEnemyWaves, !isSunkFirst);
        sinkEnemies();
        EXPECT_EQ(waitFor([] { return BattleEndService::escapeAsVictory(); }, 10), isSunkFirst)
            << "there is more of it to come";
    }
}

TEST_F(ConvoyAttackTest, TheConvoyKeepsItsOrderToTheEndOfItsWay) {
    begin();
    awaitConvoy();
    const Vector3 exit = script().placesIn(script().convoyWaypoints).back().position;
    const float before = distance(barge().transform().position(), exit);
    // The order is taken from the barge in mid-course. It can only come 60 units nearer to the
    // exit if the mission gives it again.
    barge().movementController()->cancelMove(true);  // by a trap, say
    EXPECT_TRUE(waitFor([&] { return distance(barge().transform().position(), exit) < before - 60; }, 200));
}

TEST_F(ConvoyAttackTest, DangerMakesItRicherAndHarder) {
    struct {
        OutlawsMissionControllerData run;
        float chance, delay, duration, arrival;
        int escorts, freighters, money;
    } cases[]{{{}, 0.1f, 45, 60, 90, 3, 2, 2500},
              {{OutlawsGameMode::Normal, 6, {Modifier::HighRisk}}, 0.6f, 25, 45, 60, 4, 3, 5000},
              {{OutlawsGameMode::OneShot, 0, {}}, 0, 45, 60, 45, 5, 2, 7500}};
    // This run is the mission's data and hides the fixture's run() inside the loop.
    for (auto& [run, chance, delay, duration, arrival, escorts, freighters, money] : cases) {
        auto& map =
            world.scene().instantiate("convoy_attack_map", {.active = false}).require<ConvoyAttackMissionController>();
        map.applyDifficultyScaling(run);
        // Floats are compared exactly. Where a row names the danger, the chance is a tenth of it:
        // 6 gives 0.6 and 0 gives 0.
        EXPECT_EQ(std::tuple(map.enemyRequest.chance, map.enemyRequest.delay, map.enemyRequest.duration,
                             map.convoySpawnDelay, map.escortCount, map.smallFreightersCount, map.moneyDropValue),
                  std::tuple(chance, delay, duration, arrival, escorts, freighters, money));
    }
}
