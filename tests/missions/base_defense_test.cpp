/*
 * Plays base defense battles and checks how they are won, lost, supplied and scaled with
 * difficulty. Most cases call begin(), which opens a normal battle and waits until the player has
 * control. They then reach the mission through script() and the waves through the fixture, force
 * an event such as a sinking or a change of target, let time run and look at the outcome. One case
 * builds its own skirmish instead, and the last plays no battle but scales fresh inactive maps and
 * compares the numbers.
 */
#include "battle/field/pickup_controller.h"
#include "combat/player_input.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/generated/base_defense_mission_controller.h"
#include "npc/npc_weapon_controller.h"
#include "ships/conditions/ship_buff_controller.h"
#include "tests/missions/generated_fixture.h"
#include "weapons/player_weapon_controller.h"

struct BaseDefenseTest : GeneratedFixture {
    // An ASSERT leaves only this helper, so a case whose battle never opens still goes on to its
    // own next lines.
    void begin() {
        play(atNode(MissionType::BaseDefense, OutlawsGameMode::Normal));
        ASSERT_TRUE(waitFor([] { return isPlayerInputEnabled(); }));
    }
    BaseDefenseMissionController& script() { return the<BaseDefenseMissionController>(); }
    ShipController& house() { return *Handle<ShipController>(script().defenseStructure()); }
};

TEST_F(BaseDefenseTest, ItIsLostWithTheHouseAndWonWithTheLastWave) {
    for (bool isWon : {true, false}) {
        begin();
        EXPECT_EQ(waves().currentEnemyWave, 1);
        // Three percent of slack, since the battle has already run for a while when control is
        // given.
        EXPECT_GT(house().currentHitPoints(), script().baseStructureMaxHp * 0.97f);
        // Enemies are sunk again each second, because the next wave comes only later. The limit of
        // 200 ends the loop even if no victory ever shows.
        if (isWon)
            for (int second = 0; second < 200 && !BattleEndService::escapeAsVictory(); ++second) {
                sinkEnemies();
                run(1);
            }
        else sink(house());
        run(1);
        EXPECT_EQ(BattleEndService::escapeAsVictory(), isWon);
        EXPECT_EQ(BattleEndService::escapeAsDefeat(), !isWon);
        if (isWon) EXPECT_EQ(waves().currentEnemyWave, waves().enemyWaves);
    }
}

TEST_F(BaseDefenseTest, OfTheHeaviestOneWaitsForThePlayerAndOneComesForTheHouse) {
    Mission skirmish = harmless({"Components/OutlawsMissionController"});
    skirmish.outlawsMission = MissionType::BaseDefense;
    skirmish.spawnEnemiesOnStart = true;
    skirmish.enemies = {*Ship::named("enemy_condor_elite")};
    play(skirmish);
    ASSERT_TRUE(waitFor([] { return isPlayerInputEnabled(); }));
    auto isShip = [](const ShipController* unit) { return unit->unitType == UnitType::Ship; };  // and no gun of theirs
    EXPECT_EQ(std::ranges::count_if(units().units(Faction::Enemy), isShip), 2);
    EXPECT_EQ(waves().currentEnemyWave, waves().enemyWaves);
}

TEST_F(BaseDefenseTest, APlatformFightsForWhoeverHoldsItsBuoyAndTakesThatWithIt) {
    begin();
    // Both are handles because the two objects are expected to disappear; the last line relies on
    // the buoy's handle turning false.
    Handle<ShipController> gun = script().spawnedFriendlyPlatforms().at(0);
    Handle<SceneObject> buoy = script().captureZones->children().at(0);
    EXPECT_TRUE(gun->faction() == Faction::Neutral && !gun->npcEnabled() && gun->turretsOff.held());
    putFlagship(buoy->transform.position() + Vector3(30, 0, 0));
    run(8);
    EXPECT_TRUE(gun->faction() == Faction::Friendly && gun->npcEnabled() && !gun->turretsOff.held());
    sink(*gun);
    run(3);
    EXPECT_FALSE(buoy);
}

TEST_F(BaseDefenseTest, MissilesAreThrownToAPlayerWhoHasFew) {
    begin();
    auto supplies = [&] {
        return std::ranges::count(world.scene().all<PickupController>(), PickupKind::Ammo, &PickupController::kind);
    };
    // Wrecks leave some, too.
    for (ShipController* armed : {&flagship(), &house()}) armed->turretsOff.hold(world.scene());
    // Just over the normal interval of 30 seconds, so one supply would have come if full magazines
    // allowed it.
    run(31);
    EXPECT_EQ(supplies(), 0);
    // A fifth of a full magazine is 0.2, under the normal threshold of 0.25.
    for (WeaponMagazine& magazine : PlayerWeaponController::current().magazines) magazine.currentAmmoCount /= 5;
    EXPECT_TRUE(world.runUntil([&] { return supplies() == 1; }, 31)) << "until an enemy takes it";
    // Makes the present wave the last one, so that sinking it wins the battle at once.
    waves().enemyWaves = waves().currentEnemyWave;
    sinkEnemies();
    ASSERT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }));
    // What lies about already would be counted too, so the field is emptied before a new supply is
    // awaited.
    for (PickupController* left : world.scene().all<PickupController>()) left->object().destroy();
    EXPECT_TRUE(world.runUntil([&] { return supplies() == 1; }, 31)) << "until he leaves";
}

TEST_F(BaseDefenseTest, AGunnerAimsFartherAtTheHouseAndNeverLearnsTooMuch) {
    begin();
    ShipController& unit = *units().activeEnemyShips().at(0);
    auto& gunner = *unit.get<NPCWeaponController>();
    gunner.onTargetChanged.raise(&flagship());
    const float reload = unit.buff(BuffType::WeaponReload), range = gunner.npcBehavior().rangeMultiplier;
    // Three rounds there and back show that the bonus is taken off again and does not pile up.
    for (int i = 0; i < 3; ++i) {
        gunner.onTargetChanged.raise(&house());
        EXPECT_LT(unit.buff(BuffType::WeaponReload), reload - 0.05f);
        EXPECT_EQ(gunner.npcBehavior().rangeMultiplier, range * 2);
        gunner.onTargetChanged.raise(&flagship());
        EXPECT_NEAR(unit.buff(BuffType::WeaponReload), reload, 0.001);
        EXPECT_EQ(gunner.npcBehavior().rangeMultiplier, range);
    }
}

TEST_F(BaseDefenseTest, DangerCostsGunsSuppliesAndTime) {
    struct {
        OutlawsMissionControllerData run;
        float threshold, interval, aggression;
        int guns;
        /// Against what the map has: a factor, and what is added.
        float sooner;
        int waves, sizeMin, concurrent;
    } cases[]{{{}, 0.25f, 30, 0.1f, 5, 1, 0, 0, 0},
              {{OutlawsGameMode::Normal, 7, {Modifier::HighRisk}}, 0.15f, 45, 0.7f, 3, 0.5f, 1, 0, 2},
              {{OutlawsGameMode::OneShot, 2, {}}, 0.25f, 30, 0.2f, 5, 1, 1, 1, 1}};
    // The names bind by position and must keep the order of the struct's members.
    for (auto& [run, threshold, interval, aggression, guns, sooner, waves, sizeMin, concurrent] : cases) {
        auto& map = world.scene().instantiate("base_defense_map", {.active = false});
        auto& script = map.require<BaseDefenseMissionController>();
        auto& w = map.require<EnemyWaves>();
        w.maxConcurrentEnemies = 3;
        // Worked out before the scaling, which overwrites the same fields. In the second case the
        // wave interval is halved, one wave is added and 3 concurrent enemies become 5.
        const std::tuple expected(threshold, interval, aggression, guns, w.waveIntervalMin * sooner,
                                  w.enemyWaves + waves, w.waveSizeMin + sizeMin, w.maxConcurrentEnemies + concurrent);
        script.applyDifficultyScaling(run);
        EXPECT_EQ(std::tuple(script.resupplyThreshold, script.resupplyInterval, script.enemyAggression,
                             script.maxStructureWeapons, w.waveIntervalMin, w.enemyWaves, w.waveSizeMin,
                             w.maxConcurrentEnemies),
                  expected);
    }
}
