/*
 * Plays the fetch mission: a scan shows wrecks, one of them holds the thing that is looked for,
 * and it has to be brought aboard and, for some things, on to a stranded family. A test calls
 * begin for a certain thing, find to sink the right wreck, and take to put a ship on what floats
 * out, in this order. While the thing is in a wreck or aboard a ship, item() is null, which take
 * does not allow for. Tests that read the interface ask for the full battle scene instead of the
 * default one.
 */
#include "abilities/effects/emp_pulse.h"
#include "battle/field/pickup_controller.h"
#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/objective_pointer_controller.h"
#include "engine/drawing/ring_renderer.h"
#include "missions/frame/enemy_waves.h"
#include "missions/generated/fetch_mission_controller.h"
#include "missions/generated/fetch_scan.h"
#include "ships/flight/ship_arrival.h"
#include "tests/missions/generated_fixture.h"
#include "weapons/player_weapon_controller.h"

struct FetchTest : GeneratedFixture {
    void begin(FetchItemType item, const std::string& scene = "BattleServices") {
        // Somebody waits for it at an SOS, and a tip is about a log.
        const bool isLog = item == FetchItemType::Intel;
        // The mission picks its item itself, so battles are started until it is the right one. The
        // modifier has to allow that item, or the loop would not end.
        do
            play(atNode(MissionType::Fetch, OutlawsGameMode::Normal, {isLog ? Modifier::Intel : Modifier::SOS}, 500, 0),
                 scene);
        while (script().fetchItem != item);
        ASSERT_TRUE(waitFor([&] { return scan().isOffered; }));
    }
    FetchMissionController& script() { return the<FetchMissionController>(); }
    FetchScan& scan() { return the<FetchScan>(); }
    PickupController* item() {
        for (auto* pickup : world.scene().all<PickupController>())
            if (pickup->kind == PickupKind::Errand) return pickup;
        return nullptr;
    }
    /// How far from there the nearest ring of this name lies.
    float missOf(const std::string& name, Vector3 there) {
        // Stays infinite if no ring has this name, so a missing ring fails the check instead of
        // passing it.
        float least = INFINITY;
        for (auto* ring : world.scene().all<RingRenderer>())
            if (ring->object().name == name) least = std::min(least, distance(ring->transform().position(), there));
        return least;
    }
    /// Opens the right wreck, and waits until the thing can be taken.
    void find() {
        sink(*scan().wanted);
        ASSERT_TRUE(waitFor([&] { return item(); }, 5));
        run(2);
    }
    // Works for any ship, so a thief can take the thing as well as the player.
    void take(ShipController& unit) {
        unit.transform().jumpTo(item()->transform().position(), {});
        run(0.2);
    }
};

TEST_F(FetchTest, ALogIsWonAsSoonAsItIsAboard) {
    begin(FetchItemType::Intel);
    EXPECT_EQ(script().civilian(), nullptr);
    find();
    EXPECT_FALSE(BattleEndService::escapeAsVictory());
    take(flagship());
    EXPECT_TRUE(waitFor([&] { return BattleEndService::escapeAsVictory(); }, 10));
    EXPECT_TRUE(mission().rewards.empty());
}

TEST_F(FetchTest, APartIsWonWithTheFamilyAndNotBefore) {
    begin(FetchItemType::Engine);
    find();
    take(flagship());
    // Having the part aboard is not enough: ten seconds later the battle is still open, and only
    // the visit to the family wins it.
    run(10);
    EXPECT_FALSE(BattleEndService::escapeAsVictory());
    const Vector3 there = script().civilian()->transform().position();
    EXPECT_NEAR(missOf("destination", there), 0, 0.1f);
    putFlagship(there + Vector3(30, 0, 0));
    EXPECT_TRUE(waitFor([&] { return BattleEndService::escapeAsVictory(); }, 10));
}

TEST_F(FetchTest, APulseMendsNoEngine) {
    begin(FetchItemType::Engine);
    ShipController& family = *script().civilian();
    const Vector3 there = family.transform().position();
    EmpPulse{.position = there, .radius = 40, .disableTime = 3}.strike({&family});
    // The pulse lasts 3 seconds, so the family's ship has long recovered from it. Recovering must
    // not give it back the engine it lacks.
    run(40);
    EXPECT_TRUE(family.behaviorsEnabled());
    EXPECT_NEAR(distance(family.transform().position(), there), 0, 1) << "they are stranded still";
}

TEST_F(FetchTest, WhatAThiefHasTakenLiesInHisWreck) {
    begin(FetchItemType::Intel);
    find();
    ASSERT_TRUE(waitFor([&] { return !units().activeEnemyShips().empty(); }));
    run(20);
    ShipController& thief = *units().activeEnemyShips().at(0);
    take(thief);
    // The thing is out of the field, but a thief's catch does not count as the player's.
    EXPECT_FALSE(item() || script().didPickupObjectiveItem());
    thief.damageOff.clear();
    sink(thief);
    ASSERT_TRUE(waitFor([&] { return item(); }, 5));
    run(2);
    take(flagship());
    EXPECT_TRUE(script().didPickupObjectiveItem());
}

TEST_F(FetchTest, AThiefWhoLeavesThrowsItBack) {
    begin(FetchItemType::Intel);
    find();
    ASSERT_TRUE(waitFor([&] { return !units().activeEnemyShips().empty(); }));
    run(20);
    // A handle, because the thief disappears here and the wait below has to notice it.
    Handle<ShipController> thief = units().activeEnemyShips().at(0);
    take(*thief);
    EXPECT_FALSE(item());
    ShipArrival::leaveAtOnce(*thief);
    ASSERT_TRUE(waitFor([&] { return !thief; }, 10));
    run(2);
    ASSERT_TRUE(item());
    take(flagship());
    EXPECT_TRUE(script().didPickupObjectiveItem());
}

TEST_F(FetchTest, WhoWaitedAtTheRightWreckComesDownOnTheThing) {
    begin(FetchItemType::Intel);
    // Set before the wreck is opened, so that the ambush is certain and not left to chance.
    script().ambushChance = 1;
    sink(*scan().wanted);
    run(0.5);
    EXPECT_EQ(units().enemyInstanceCount(), 2) << "one beside it, and one for it";
}

TEST_F(FetchTest, AFamilyWithoutAirPaysForTheSecondsThatAreLeftOrIsLostForGood) {
    for (bool isInTime : {true, false}) {
        begin(FetchItemType::LifeSupport);
        waves().setEnabled(false);  // nobody else shall take it meanwhile
        find();
        if (isInTime) take(flagship());
        else run(300);
        EXPECT_EQ(BattleEndService::escapeAsDefeat(), !isInTime);
        // The thing can still be taken after the defeat, but bringing it to the family no longer
        // wins.
        if (!isInTime) take(flagship());
        mission().rewards.clear();  // of what he has gathered while he waited
        putFlagship(script().civilian()->transform().position() + Vector3(30, 0, 0));
        run(10);
        EXPECT_EQ(BattleEndService::escapeAsVictory(), isInTime);
        // The bool stands for the number of rewards: one in time, none too late.
        ASSERT_EQ(mission().rewards.size(), isInTime);
        // At 100 for each second left, 29500 means 295 of the 300 seconds. The tolerance allows
        // ten seconds either way.
        if (isInTime) EXPECT_NEAR(mission().rewards[0].amount(), 29500, 1000);
    }
}

TEST_F(FetchTest, WhenTheAirIsGoneNothingIsLookedForAnyMore) {
    begin(FetchItemType::LifeSupport, "BattleScene");
    script().ambushChance = 1;
    // Kept from before the defeat, so both wrecks can still be sunk after the search is over.
    const Handle<ShipController> wanted = scan().wanted, trap = scan().trap;
    ASSERT_TRUE(waitFor([] { return BattleEndService::escapeAsDefeat(); }, 320));
    const int enemies = units().enemyInstanceCount();
    // A regular wave would raise the count too, and only the wrecks are to be tested.
    the<EnemyWaves>().canSpawnEnemyWaves = false;
    sink(*wanted);
    sink(*trap);
    run(1);
    EXPECT_FALSE(item());
    EXPECT_TRUE(the<ObjectiveUIController>().data().empty());
    EXPECT_EQ(units().enemyInstanceCount(), enemies);
}

TEST_F(FetchTest, TheTrapAlwaysBringsAnAmbushAndOtherWrecksHoldSupplies) {
    begin(FetchItemType::Intel, "BattleScene");
    auto isWarned = [this] {
        const auto& tasks = the<ObjectiveUIController>().data();
        return tasks.size() == 2 && tasks[1].text.ends_with("The next is a trap");
    };
    EXPECT_TRUE(isWarned());
    for (Handle<ShipController> wreck : scan().wrecks) {
        // Any wreck will do that is neither the right one nor the trap. One is enough, and the
        // break leaves the list before its sinking can matter to the loop.
        if (wreck == scan().wanted || wreck == scan().trap) continue;
        const size_t before = world.scene().all<PickupController>().size();
        sink(*wreck);
        run(0.5);
        EXPECT_EQ(world.scene().all<PickupController>().size(), before + 1);
        EXPECT_EQ(units().enemyInstanceCount(), 0);
        break;
    }
    sink(*scan().trap);
    run(0.5);
    EXPECT_EQ(units().enemyInstanceCount(), 1);
    EXPECT_FALSE(isWarned());
    EXPECT_EQ(the<ObjectiveUIController>().data().size(), 2u) << "the search goes on";
}

TEST_F(FetchTest, MissilesOpenAWreckAndNoGunDoesItUnasked) {
    begin(FetchItemType::Intel);
    const Handle<ShipController> wreck = scan().trap;
    const Vector3 there = wreck->transform().position();
    putFlagship(there + Vector3(30, 0, 0));
    // The guns are free to fire now, and a wreck 30 units away must still be untouched after eight
    // seconds.
    flagship().turretsOff.clear();
    run(8);
    ASSERT_TRUE(wreck);
    EXPECT_EQ(wreck->currentHitPoints(), wreck->ship.getMaxHp());
    EXPECT_TRUE(waitFor(
        [&] {
            // Fires at each check, so as many missiles are spent as the wreck needs within the
            // time limit.
            PlayerWeaponController::current().fireCurrentWeapon(there);
            return !wreck || wreck->isDeadOrDestroyed();
        },
        25));
}

TEST_F(FetchTest, WhoHasNoMissileLeftOpensWrecksWithHisGunsUntilHeHasFoundIt) {
    for (bool isFound : {false, true}) {
        SCOPED_TRACE(isFound);
        begin(FetchItemType::Engine);
        if (isFound) {
            find();
            take(flagship());
        }
        const Handle<ShipController> wreck = scan().trap;
        putFlagship(wreck->transform().position() + Vector3(30, 0, 0));
        flagship().turretsOff.clear();
        for (WeaponMagazine& kind : PlayerWeaponController::current().magazines)
            kind.currentAmmoCount = kind.currentMagazineSize = 0;
        // The wait succeeds only while the thing is not found, so its result has to be the
        // opposite of isFound.
        EXPECT_NE(waitFor([&] { return !wreck || wreck->isDeadOrDestroyed(); }, 60), isFound);
    }
}

TEST_F(FetchTest, AScanPointsForAMomentAndThenGathersPower) {
    begin(FetchItemType::Intel, "BattleScene");
    auto& arrows = the<ObjectivePointerController>();
    auto& modules = the<AbilityUIController>();
    run(0.1);
    ASSERT_TRUE(modules.missionButton && modules.missionButton->canPress);
    EXPECT_FALSE(arrows.objectiveLocations);
    modules.onMissionBtnPressed.raise();
    run(0.1);
    EXPECT_EQ(arrows.objectiveLocations->size(), scan().wrecks.size());
    // The arrows go out within 3.7 seconds of the press. A new scan is refused then, and accepted
    // 6.6 seconds later, 10.3 after the press.
    run(3.6);
    EXPECT_FALSE(arrows.objectiveLocations);
    scan().start();
    run(0.1);
    EXPECT_FALSE(scan().isScanning()) << "it gathers power";
    run(6.5);
    scan().start();
    EXPECT_TRUE(scan().isScanning());
    find();
    EXPECT_TRUE(modules.missionButton) << "the other wrecks have something, too";
    take(flagship());
    EXPECT_FALSE(modules.missionButton || arrows.objectiveLocations);
}

TEST_F(FetchTest, AScanMarksTheWrecksThatAreNear) {
    begin(FetchItemType::Intel);
    const Vector3 wreck = scan().trap->transform().position();
    putFlagship(wreck + Vector3(30, 0, 0));
    scan().start();
    EXPECT_NEAR(missOf("scan_marker", wreck), 0, 0.1f);
}

TEST_F(FetchTest, DangerMakesItHarder) {
    struct {
        OutlawsMissionControllerData run;
        float delay, air, bonus, ambush;
        int most;
    } cases[]{{{}, 20, 300, 100, 0.15f, 2},
              {{OutlawsGameMode::Normal, 7, {}}, 20, 300, 100, 0.7f, 2},
              {{OutlawsGameMode::Hard, 0, {Modifier::HighRisk}}, 10, 240, 125, 0, 3},
              {{OutlawsGameMode::OneShot, 10, {Modifier::HighRisk}}, 5, 240, 125, 1, 4}};
    // This run is the mission's data, not the fixture's run(). High risk shortens the air but
    // raises the bonus, so the full time is worth the same: 300 times 100 and 240 times 125 both
    // make 30000. A danger of 7 gives an ambush chance of 0.7, and 10 makes it certain.
    for (auto& [run, delay, air, bonus, ambush, most] : cases) {
        auto& map = world.scene().instantiate("fetch_map", {.active = false}).require<FetchMissionController>();
        map.applyDifficultyScaling(run);
        EXPECT_EQ(std::tuple(map.initialEnemySpawnDelay, map.fetchLifeSupportTimerSeconds, map.bonusPerSecond,
                             map.ambushChance, map.maxAmbushEnemyCount),
                  std::tuple(delay, air, bonus, ambush, most));
    }
}
