/*
 * Plays generated missions from their opening to their end and checks waves, paymaster, rewards
 * and what the run keeps. Most tests save a run with atNode(), open its battle and let game time
 * pass in measured steps, so their figures depend on when the clock was started. begin() starts it
 * once the first wave is there and the objectives are shown, while play() starts it soon after the
 * start of play. Some tests change the mission after atNode() has returned it; the battle that is
 * opened has those changes, but the copy in the saved session does not. The tests at the end
 * compare whole families of cases: ways to end a battle, threat levels and maps.
 */
#include <ranges>

#include "battle/field/pickup_bundle_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "engine/data/enum_values.h"
#include "engine/physics/collider.h"
#include "foundation/scenes/scene_loading_service.h"
#include "missions/generated/elimination_mission_controller.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "npc/npc_movement_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/flight/ship_arrival.h"
#include "tests/missions/generated_fixture.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/weapon_disguise_controller.h"

struct GeneratedMissionTest : GeneratedFixture {
    /// Until the fight has begun and the objectives are shown.
    void begin(const Mission& battle, const std::string& scene) {
        open(battle, scene);
        flagship().damageOff.hold(world.scene());
        ASSERT_TRUE(world.runUntil([&] { return waves().currentEnemyWave == 1; }, 30));
        // Tests with a countdown reckon from the end of this wait: with 225 seconds on the clock,
        // 24.6 more leave 200.4.
        run(3.75);
    }
    // Sinks what is there once a second, since further waves come only with time. Gives up after
    // 120 seconds, and the assertion then fails the test.
    void sinkAllWaves() {
        for (int second = 0; second < 120 && !BattleEndService::escapeAsVictory(); ++second) {
            sinkEnemies();
            run(1);
        }
        ASSERT_TRUE(BattleEndService::escapeAsVictory());
    }
    /// The paymaster's money, which lies on top of what the flagship has gathered.
    const Reward* pay() {
        // Searched from the back, so that the newest bonus is found if there are several. The
        // pointer leads into the mission's own list, so ask again after rewards may have been
        // added; null means that nothing was paid.
        auto newestFirst = std::views::reverse(mission().rewards);
        auto found = std::ranges::find(newestFirst, ResourceType::MoneyBonus, &Reward::type);
        return found == newestFirst.end() ? nullptr : &*found;
    }
    EliminationMissionController& script() { return the<EliminationMissionController>(); }
};

TEST_F(GeneratedMissionTest, AnEliminationIsWonWithItsLastWaveAndNoSooner) {
    open(atNode(MissionType::Elimination, OutlawsGameMode::Normal), "BattleScene");
    EXPECT_FALSE(script().object().active()) << "its map waits for the start of play";
    ASSERT_TRUE(reach(BattleState::DidStart));
    run(0.1);
    EXPECT_TRUE(Cutscene::isActive());
    run(10);
    auto& list = the<ObjectiveUIController>();
    EXPECT_EQ(list.data().size(), 1u);
    EXPECT_EQ(list.model.progress, "Wave 1/" + std::to_string(waves().enemyWaves));
    EXPECT_FALSE(the<BattleTimerUIController>().model.isShown);

    sinkAllWaves();
    // The victory must not be granted before the last wave has come.
    EXPECT_EQ(waves().currentEnemyWave, waves().enemyWaves);
    run(15);
    EXPECT_TRUE(state().gameDidStart()) << "he gathers what is left";
    EXPECT_FALSE(list.model.isShown);
    EXPECT_TRUE(mission().rewards.empty());
    // An escape after the last wave counts as a victory, although the main objective is not
    // reported here.
    BattleEndService::checkBattleDidEnd({.didEscape = true, .endImmediately = true});
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
}

TEST_F(GeneratedMissionTest, ARepairKitMendsAsMuchWhenTheBattleEndsRightAfterIt) {
    // A kit gives 150 points but no more than the whole hull of 1000, so 950 gains only 50. After
    // half a second the kit is still at work, after 12 it is done; the run must save the same hull
    // in both cases.
    for (auto [hull, mended] : {std::pair{500.f, 650.f}, {950.f, 1000.f}})
        for (float later : {0.5f, 12.f}) {
            SCOPED_TRACE(std::to_string(hull) + " " + std::to_string(later));
            play(atNode(MissionType::Elimination, OutlawsGameMode::Normal, {}, hull), "BattleScene");
            // The kit is laid out only after the opening scene, so that the time in "later" is
            // time in which it can work.
            ASSERT_TRUE(waitFor([] { return !Cutscene::isActive(); }));
            world.scene().instantiate("pickup_health", {.position = flagship().transform().position()});
            run(later);
            BattleEndService::escape();
            EXPECT_EQ(PrefsService::playableOutlawsSession().currentShipHp, mended);
            // The saved hull is complete at once, while the flagship is given time to catch up
            // with it.
            run(12);
            EXPECT_EQ(flagship().currentHitPoints(), mended);
        }
}

TEST_F(GeneratedMissionTest, NoFireDrivesAwayWhoGathersAfterHisVictory) {
    Mission battle = atNode(MissionType::Elimination, OutlawsGameMode::Normal);
    battle.mapPaths.emplace_back("Maps/Hazard/SolarFlare/flare_wall_map");
    begin(battle, "BattleScene");
    // Brings the flare to the middle of the map, so that its hazard is in force before the victory
    // and its end can be seen.
    the<SolarFlareHazardController>().transform().jumpTo({}, {});
    run(0.5);
    EXPECT_TRUE(BattleView::current().hazards.held());
    // Makes the wave now fighting the last one, which spares the test the others.
    waves().enemyWaves = waves().currentEnemyWave;
    sinkAllWaves();
    // play() and begin() keep the flagship from harm; without clearing that hold, an unchanged
    // hull would prove nothing about the flare.
    flagship().damageOff.clear();
    const float before = flagship().currentHitPoints();
    run(10);
    EXPECT_EQ(flagship().currentHitPoints(), before);
    EXPECT_FALSE(BattleView::current().hazards.held() || world.drawing.looks["flare_heat"].held());
}

TEST_F(GeneratedMissionTest, WhoWaitsForThePlayerHoldsHisFireUntilTheStoryIsTold) {
    for (MissionType type : {MissionType::Elimination, MissionType::ZoneAssault, MissionType::BaseDefense}) {
        SCOPED_TRACE(nameOf(type));
        // Made without atNode(): the enemy is part of the mission itself and is there as soon as
        // the scene is open.
        Mission skirmish = harmless({"Components/OutlawsMissionController"});
        skirmish.outlawsMission = type;
        skirmish.spawnEnemiesOnStart = true;
        skirmish.enemies = {*Ship::named("enemy_drone_carrier")};
        open(skirmish, "BattleScene");
        ShipController& enemy = *units().units(Faction::Enemy).at(0);
        ASSERT_TRUE(reach(BattleState::DidStart));
        run(0.5);
        ASSERT_TRUE(Cutscene::isActive());
        // Neither side may act while the story is told, or one would be shot at without being able
        // to answer.
        EXPECT_FALSE(enemy.behaviorsEnabled() || flagship().behaviorsEnabled());
        EXPECT_TRUE(waitFor([] { return !Cutscene::isActive(); }));
        // Checked right when the scene ends; fighters sent during the story would already be in a
        // group here. The last check of the loop shows that they do come later.
        EXPECT_TRUE(FighterGroups::current().of(Faction::Enemy).empty()) << "nor does he send anybody";
        EXPECT_TRUE(enemy.behaviorsEnabled() && flagship().behaviorsEnabled());
        if (type == MissionType::Elimination)
            EXPECT_TRUE(the<ObjectiveUIController>().model.progress.starts_with("Wave 1/")) << "he is the first wave";
        EXPECT_TRUE(waitFor([] { return !FighterGroups::current().of(Faction::Enemy).empty(); }));
    }
}

TEST_F(GeneratedMissionTest, NothingMoreIsToldOrSentWhereverInItsOpeningTheBattleIsLost) {
    // Seconds of play: in the silence, in each line of the briefing, and in the red alert.
    for (double moment : {1, 3, 5, 8, 11}) {
        SCOPED_TRACE(moment);
        open(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal), "BattleScene");
        // Counts from the start of play and not from play(), which would add half a second to each
        // moment.
        ASSERT_TRUE(reach(BattleState::DidStart));
        run(moment);
        // Taken before the defeat and compared 15 seconds later, to show that the waves have
        // stopped.
        const int enemies = units().enemyInstanceCount();
        flagship().setHitPoints(0);
        BattleEndService::checkBattleDidEnd({.endImmediately = true});
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
        // One frame is enough for the displays to clear; they may not wait for a line to finish.
        game.runFrames(1);
        const AlertModel& alerts = the<AlertUIController>().model;
        EXPECT_FALSE(alerts.isSpeaking || alerts.isQuickShown || alerts.isRedShown);
        EXPECT_FALSE(the<ObjectiveUIController>().model.isShown);
        run(15);
        EXPECT_EQ(units().enemyInstanceCount(), enemies);
        EXPECT_FALSE(Cutscene::isActive() || marksAreShown() || the<BattleTimerUIController>().model.isShown);
    }
}

TEST_F(GeneratedMissionTest, AFlagshipThatSinksWithTheLastWaveHasWonNothing) {
    begin(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal), "BattleServices");
    waves().enemyWaves = 1;
    run(15);
    // The test lets no time pass between the two losses, so both the defeat and the victory are
    // due. The defeat must win, and with it go the rewards and the leave to escape.
    flagship().setHitPoints(0);
    sinkEnemies();
    ASSERT_TRUE(reach(BattleState::DidEnd));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    EXPECT_TRUE(mission().rewards.empty() && !mission().canEscape);
}

TEST_F(GeneratedMissionTest, WavesLandAroundThePlayerWhereverHeGoes) {
    begin(atNode(MissionType::Elimination, OutlawsGameMode::Normal), "BattleServices");
    putFlagship({0, 0, 440});
    run(0.1);
    // Asked for directly, so the test knows which ships belong to this wave and need not wait for
    // the interval.
    const EnemyWaves::Ships wave = waves().spawnEnemyWave();
    ASSERT_FALSE(wave.empty());
    run(10);
    // Each position is drawn 5% towards the origin before the check: a ship 105 away is tested as
    // if it were at 99.75.
    constexpr float nearly = 0.95f;  // some have come down just beyond the edge, and sail in
    for (const ShipController* ship : wave) {
        EXPECT_LT(distance(ship->transform().position(), flagship().transform().position()), 150);
        EXPECT_TRUE(NPCMovementController::isPointInNPCBoundary(nearly * ship->transform().position(), nullptr));
    }
}

TEST_F(GeneratedMissionTest, HighRiskAndOneShotMakeMoreOfAMap) {
    // Fixed wave figures of its own keep the expected values below independent of the real map.
    // The map stays inactive, so no wave starts while it is measured.
    world.templates.add(
        "plain", R"({"extends": "elimination_map", "active": false, "components": {"EnemyWaves": {"enemyWaves": 5,
        "waveSizeMin": 1, "waveSizeMax": 3, "waveIntervalMin": 40, "waveIntervalMax": 60, "maxConcurrentEnemies": 5}}})");
    using Figures = std::vector<float>;
    // Figures in order: time limit, bonus per second, waves, smallest and largest wave, shortest
    // and longest interval, enemies at once. The first case leaves them as they are. High risk
    // takes a quarter off the time, adds a quarter to the bonus, halves the intervals and adds one
    // ship to a wave and three at once. One shot adds a wave, one ship to each and two at once.
    // Together they add up: 5 + 3 + 2 makes 10 at once.
    const std::pair<OutlawsMissionControllerData, Figures> cases[]{
        {{OutlawsGameMode::Hard, 9, {Modifier::Hazard}}, {300, 100, 5, 1, 3, 40, 60, 5}},
        {{OutlawsGameMode::Normal, 0, {Modifier::HighRisk}}, {225, 125, 5, 2, 4, 20, 30, 8}},
        {{OutlawsGameMode::OneShot, 0, {}}, {300, 100, 6, 2, 4, 40, 60, 7}},
        {{OutlawsGameMode::OneShot, 0, {Modifier::HighRisk}}, {225, 125, 6, 3, 5, 20, 30, 10}}};
    for (auto& [run, expected] : cases) {
        SceneObject& map = world.scene().instantiate("plain", {.active = false});
        auto& script = map.require<EliminationMissionController>();
        script.applyDifficultyScaling(run);
        auto& w = map.require<EnemyWaves>();
        EXPECT_EQ((Figures{script.timerLimitSeconds, script.bonusPerSecond, float(w.enemyWaves), float(w.waveSizeMin),
                           float(w.waveSizeMax), w.waveIntervalMin, w.waveIntervalMax, float(w.maxConcurrentEnemies)}),
                  expected);
    }
}

TEST_F(GeneratedMissionTest, OfHeavyShipsNoMoreComeThanThePlayerCanFightAndARunLeavesThemAsMany) {
    using enum MissionDifficulty;
    // For a raider neither the difficulty nor ten sectors behind him change the counts; only the
    // heavier buzzard lowers them, to one wave of one ship.
    for (auto [difficulty, kind, sectors, most, atOnce] : {std::tuple{Normal, "enemy_raider", 0, 4, 2},
                                                           {Hard, "enemy_raider", 0, 4, 2},
                                                           {Hard, "enemy_raider", 10, 4, 2},
                                                           {Normal, "enemy_buzzard", 0, 1, 1}}) {
        Mission choice = harmless({"Components/OutlawsMissionController"});
        choice.outlawsMission = MissionType::Elimination;
        choice.spawnEnemiesOnStart = true;
        choice.difficulty = difficulty;
        choice.enemies = {*Ship::named(kind)};
        // The threat is applied before the battle opens, so the mission sees a ship that is
        // already strengthened and must still arrive at the same counts.
        MissionDifficultyService::applyThreat(choice.enemies[0],
                                              {.gameMode = OutlawsGameMode::Hard, .totalSectors = sectors});
        open(choice);
        EXPECT_EQ(waves().currentEnemyWave, 1) << "he waits";
        EXPECT_EQ(waves().enemyWaves, most);
        EXPECT_EQ(waves().maxConcurrentEnemies, atOnce);
    }
}

TEST_F(GeneratedMissionTest, HighRiskAddsAShipToEachWaveOfHeavyOnes) {
    std::vector<int> sizes;
    for (std::vector<Modifier> modifiers : {std::vector<Modifier>(), {Modifier::HighRisk}}) {
        Mission battle = atNode(MissionType::Elimination, OutlawsGameMode::Normal, modifiers);
        battle.enemies = {*Ship::named("enemy_buzzard")};
        open(battle);
        // Only the difference between the two runs is checked, so the usual size of such a wave
        // may change without breaking this test.
        sizes.push_back(waves().waveSizeMin);
    }
    EXPECT_EQ(sizes[1], sizes[0] + 1);
}

TEST_F(GeneratedMissionTest, EachSecondLeftWhenThePaymasterSinksIsPaidAtTheEnd) {
    for (std::string scene : {"BattleServices", "BattleScene"}) {
        SCOPED_TRACE(scene);
        begin(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal, {Modifier::HighRisk}), scene);
        // Keeps what the sunk ships leave behind out of the test.
        flagship().grabberOff.hold(world.scene());
        run(24.6);
        // High risk cuts 300 seconds to 225, and 24.6 have passed. Only the full scene has the
        // display to read this from.
        if (scene == "BattleScene") EXPECT_NEAR(the<BattleTimerUIController>().durationSeconds(), 200.4, 0.1);
        script().vip()->setHitPoints(0);
        run(1);
        // The sum is settled when he sinks but is paid only with the victory, so nothing may be
        // found yet.
        EXPECT_FALSE(pay());
        if (scene == "BattleScene") EXPECT_FALSE(the<BattleTimerUIController>().model.isShown);
        sinkAllWaves();
        ASSERT_TRUE(pay());
        // The seconds are those left when he sank, not when the last wave did: 200.4 times 125 is
        // 25,050. A tenth of a second either way allows 12.5.
        EXPECT_NEAR(pay()->amount(), 200.4 * 125, 0.1 * 125);
    }
}

TEST_F(GeneratedMissionTest, ThePaymasterComesAsFreightAndShowsHisGunsOnTheWay) {
    open(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal));
    ASSERT_TRUE(world.runUntil([&] { return script().vip(); }, 30));
    const ShipController& paymaster = *script().vip();
    const SceneObject& crates = *paymaster.require<WeaponDisguiseController>().disguisedParts;
    // Both waits count from the frame in which he appears: at 1.5 seconds the three crates still
    // hide his guns, at 2.5 they are gone and he may fire.
    run(1.5);
    EXPECT_TRUE(crates.children().size() == 3 && paymaster.weaponsOff.held());
    run(1);
    EXPECT_TRUE(crates.children().empty() && !paymaster.weaponsOff.held());
}

TEST_F(GeneratedMissionTest, ThePaymasterLandsWhereThereIsNoRock) {
    open(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal));
    ASSERT_TRUE(reach(BattleState::DidStart));
    run(1);
    // A copy, so that taking the free place out of it leaves the script's own places alone.
    std::vector<Pose> places = script().placesIn(script().enemyShipSpawns);
    const Vector3 free = places.back().position;
    places.pop_back();
    for (const Pose& place : places) world.scene().instantiate("obstacle_rock_2", {.position = place.position});
    // He must exist before his landing can be asked for, hence the order of the two conditions.
    ASSERT_TRUE(world.runUntil([&] { return script().vip() && script().vip()->require<ShipArrival>().landings; }, 60));
    EXPECT_LT(distance(script().vip()->transform().position(), free), 25);
}

TEST_F(GeneratedMissionTest, ThePaymasterIsPaidForAlsoWhenHeSinksLast) {
    begin(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal), "BattleServices");
    waves().enemyWaves = 1;
    // He is not sunk separately before the waves here, so his pay must be there even if the
    // victory comes with him.
    sinkAllWaves();
    EXPECT_TRUE(pay());
}

TEST_F(GeneratedMissionTest, ThePaymasterWarnsAndThenFleesWithHisMoney) {
    open(atNode(MissionType::TimedElimination, OutlawsGameMode::Normal), "BattleScene");
    // Set before the countdown begins, which takes its length from here. The two checks below then
    // fall at 29 and 31 seconds, just before and just after its end.
    script().timerLimitSeconds = 30;
    waves().enemyWaves = 1;
    flagship().damageOff.hold(world.scene());
    auto& countdown = the<BattleTimerUIController>();
    auto& alerts = the<AlertUIController>().model;
    ASSERT_TRUE(world.runUntil([&] { return countdown.model.isShown; }, 30));
    EXPECT_EQ(the<ObjectiveUIController>().data().size(), 2u);
    const int alertsBefore = alerts.quickAlerts;
    run(29);
    EXPECT_EQ(alerts.quickAlerts, alertsBefore + 1);
    run(2);
    EXPECT_EQ(alerts.quickText, "The paymaster is leaving.");
    EXPECT_EQ(the<ObjectiveUIController>().data().size(), 1u);
    // With the others gone he is the last enemy, and the battle can be decided only by his
    // leaving.
    for (ShipController* enemy : units().activeEnemyShips()) {
        if (enemy == script().vip()) continue;
        enemy->require<ShipLootDropController>().setup({});  // what he gathers on his way would count, too
        enemy->setHitPoints(0);
    }

    // He is gone without having been sunk, so there is no pay. The victory itself must stand all
    // the same.
    ASSERT_TRUE(world.runUntil([&] { return !script().vip(); }, 200));
    EXPECT_FALSE(pay());
    run(60);
    auto& wayOut = the<EscapeTimerUIController>().model;
    EXPECT_TRUE(wayOut.isShown && wayOut.isWon && wayOut.isReady)
        << "the player is told that he has won for as long as he takes";
}

TEST_F(GeneratedMissionTest, ARunBringsItsHullAndItsMoneyButAnInstantActionDoesNot) {
    const float whole = PrefsService::currentPlayerShip().getMaxHp();
    // A run brings its saved hull, but at least one point, so that a saved 0 does not begin as a
    // wreck. An instant action ignores the 500 and starts whole.
    for (auto [isInstant, savedHull, hull] :
         {std::tuple{false, 500.f, 500.f}, {false, 0.f, 1.f}, {true, 500.f, whole}}) {
        SceneLoadingService::instance()->params.set(SceneParameters::isInstantAction, isInstant);
        open(atNode(MissionType::Elimination, OutlawsGameMode::Hard, {Modifier::HighRisk}, savedHull));
        EXPECT_EQ(flagship().currentHitPoints(), hull);
        EXPECT_EQ(mission().isOutlaws(), !isInstant);
        auto& money = world.scene().instantiate("pickup_money").require<PickupController>();
        // Raised by hand, as if a ship had dropped the money; in a run this sets its range anew,
        // in an instant action the range must not become this one.
        the<BattleTrackingService>().onItemDropped.raise(money);
        EXPECT_EQ(money.minAmount == 9375 && money.maxAmount == 28125, !isInstant);
    }
}

TEST_F(GeneratedMissionTest, AVictoryCountsForTheRunAlsoWhenTheMapIsGone) {
    // Replaces the real map, so that the effect on the threat is known: minus 2 turns 5 into 3.
    world.templates.add("elimination_map", R"({"components": {"EnemyWaves": {}, "EliminationMissionController":
                                               {"threatAdjust": -2, "bossRewardAdjust": 1.05}}})");
    SceneParameters& params = SceneLoadingService::instance()->params;
    for (bool isWon : {true, false}) {
        // Saves the run anew with a threat of 5, so the victory of the first turn does not reach
        // into the second.
        open(atNode(MissionType::Elimination, OutlawsGameMode::Normal));
        ASSERT_TRUE(reach(BattleState::DidStart));
        run(1);
        // What the victory is worth must therefore be known outside the map before the battle
        // ends.
        script().object().destroy();
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = isWon, .endImmediately = true});
        state().finish();
        run(0.5);
        EXPECT_EQ(PrefsService::playableOutlawsSession().currentSector->threatLevel, isWon ? 3 : 5);
        EXPECT_EQ(params.get(SceneParameters::didRaiseBounty, false, true), isWon);
    }
}

TEST_F(GeneratedMissionTest, AVictoryBringsTheSameAlsoWhenTheGameEndsInTheBackground) {
    auto supplies = [&] {
        return std::pair(PlayerWeaponController::instance()->currentTotalAmmoCount(),
                         flagship().apController()->currentAp());
    };
    // Three ways out after a sealed victory: leaving, the game ending in the background, and
    // leaving after a pause. Each must bring the same money.
    const std::function<void()> ends[]{BattleEndService::escape, [&] { endInBackground(); },
                                       [&] {
                                           const auto before = supplies();
                                           world.pausing.raise();  // he comes back
                                           EXPECT_EQ(supplies(), before) << "they are still in the crate";
                                           run(0.1);
                                           BattleEndService::escape();
                                       }};
    // One pays for the fight, one takes from the threat.
    for (auto [type, threat] : {std::pair{MissionType::ZoneAssault, 5}, {MissionType::BaseDefense, 3}}) {
        std::vector<double> worth;
        for (auto& end : ends) {
            play(atNode(type, OutlawsGameMode::Normal));
            the<BattleTrackingService>().session.damageDealt = 50000;
            // Far from the flagship, so that it has not gathered them by the time the battle ends;
            // equal bounds make the money exactly 1000.
            auto& floating = world.scene().instantiate("pickup_money", {.position = {0, 0, 300}});
            floating.require<PickupController>().minAmount = floating.require<PickupController>().maxAmount = 1000;
            auto& crate = world.scene().instantiate("pickup_bundle", {.position = {0, 0, 300}});
            crate.require<PickupBundleController>().setup({{"pickup_ammo"}, {"pickup_energy"}});
            BattleEndService::sealVictory();
            // Money carries over from one ending to the next, so only the gain is compared.
            const double before = money();
            end();
            worth.push_back(money() - before);
            EXPECT_EQ(PrefsService::playableOutlawsSession().currentSector->threatLevel, threat);
        }
        // Both types bring the 1000 that was found, and the zone assault at least as much again
        // for the fight.
        EXPECT_GE(worth[0], type == MissionType::ZoneAssault ? 2000 : 1000);
        EXPECT_EQ(worth, std::vector(3, worth[0]));
    }
}

TEST_F(GeneratedMissionTest, ABossGrowsOnceWithTheThreatThatHisSectorHasLost) {
    // A second controller beside the one that atNode() asks for. If each of them made the boss
    // grow, his hull would be multiplied by 1.21 and not by 1.1.
    world.templates.add("boss", R"({"components": {"OutlawsMissionController": {}}})");
    auto enemyAt = [&](int threat) {
        Mission battle = atNode(MissionType::BossFight, OutlawsGameMode::Normal, {}, 500, threat);
        battle.applyDifficultyScaling = false;
        battle.mapPaths.insert(battle.mapPaths.begin(), "boss");
        open(battle);
        EXPECT_EQ(world.scene().first<EnemyWaves>(Which::All), nullptr);
        // Returned as a copy, so it outlives the mission when the next battle opens.
        return mission().enemies.at(0);
    };
    const Ship& usual = *Ship::named("enemy_raider");
    // The sector began with a threat of 5 and has 3 left; this loss of 2 gives him a tenth more
    // hull. With 5 left nothing is lost, and his moves stay as usual.
    EXPECT_FLOAT_EQ(enemyAt(3).maxHitPoints, usual.maxHitPoints * 1.1f);
    EXPECT_EQ(enemyAt(5).npcBehavior().maxMoveInterval, usual.npcBehavior().maxMoveInterval);
}

TEST_F(GeneratedMissionTest, EveryMapHasRoomForThePlayerAndForWaves) {
    constexpr int fewest = 4;
    for (MissionType type : valuesOf<MissionType>())
        for (const std::string& map : OutlawsMissionsManager::missionMaps(type)) {
            open(harmless({map}));
            auto& script = the<GeneratedMissionController>();
            // A place is free if no obstacle lies within 25 of it.
            auto isFree = [&](const Pose& place) {
                return world.physics.overlap(place.position, 25, {.layers = {"Obstacle"}}).empty();
            };
            // The origin is the player's place. For the waves it is enough that four places are
            // free, so a map may have rocks on some of the others.
            EXPECT_TRUE(isFree({})) << map;
            EXPECT_GE(std::ranges::count_if(script.placesIn(script.enemyShipSpawns), isFree), fewest) << map;
        }
}
