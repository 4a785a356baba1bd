/*
 * Checks how a zone changes hands and how a whole battle over such zones is decided. The first
 * fixture puts single ships into one zone and reads its progress, which runs from 1 for the
 * player's side to -1 for the enemy; its owner changes only at the ends. The second plays a
 * generated mission in which held zones use up the other side's tickets. Most checks depend on
 * exact times, so ships are placed by hand and kept alive.
 */
#include "battle_ui/displays/zone_capture_ui_controller.h"
#include "battle_ui/marks/map_sign.h"
#include "combat/battle_news.h"
#include "combat/player_input.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/generated/zone_capture_mission_controller.h"
#include "missions/generated/zone_tickets.h"
#include "npc/npc_movement_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_spawn_service.h"
#include "tests/missions/generated_fixture.h"

// The zone stands alone, with the flagship moved 300 away so that she does not count until a test
// brings her in. Ships made by put can neither be damaged nor fire, so the numbers on each side
// change only when the test changes them.
struct CaptureZoneTest : WholeGameTest {
    CaptureZoneController& begin() {
        open(harmless({}));
        flagship().damageOff.hold(world.scene());
        EXPECT_TRUE(reach(BattleState::DidStart));
        putFlagship({0, 0, -300});
        return world.scene().instantiate("capture_zone").require<CaptureZoneController>();
    }
    /// A ship that stays where it is.
    ShipController& put(Faction side, float x) {
        ShipController& unit =
            ShipSpawnService::spawnUnit(side, *Ship::named("enemy_raider"), {.position = {x, 0, 0}}, {});
        unit.damageOff.hold(world.scene());
        unit.turretsOff.hold(world.scene());
        return unit;
    }
};

TEST_F(CaptureZoneTest, GoesToTheLargerSideAndBackToItsOwnerWhenItIsLeft) {
    auto& zone = begin();
    std::vector<Faction> owners;
    zone.onOwnerChanged.subscribe(zone, [&](Faction owner) { owners.push_back(owner); });
    putFlagship({0, 0, 20});
    // Taking a neutral zone needs between 6 and 7.2 seconds: still contested here, and held after
    // the next 1.2.
    run(6);
    EXPECT_TRUE(zone.isContested() && zone.owner() == Faction::Neutral);
    const auto& sign = zone.require<MapSign>();
    EXPECT_TRUE(sign.isFoughtOver);
    run(1.2);
    EXPECT_TRUE(zone.isHeldBy(Faction::Friendly));
    EXPECT_FALSE(sign.isFoughtOver);

    putFlagship({0, 0, -300});
    ShipController& raider = put(Faction::Enemy, 0);
    // Ten seconds bring the progress from 1 to below 0 but not to -1, so the zone still belongs to
    // its old owner. Once the raider is gone it climbs back to exactly 1.
    run(10);
    EXPECT_LT(zone.progress(), 0);
    EXPECT_EQ(zone.owner(), Faction::Friendly) << "he has not drawn it to his end yet";
    raider.object().destroy();
    run(12);
    EXPECT_EQ(zone.progress(), 1);
    put(Faction::Enemy, 0);
    // From 1 to -1 is twice the way from 0 to 1, so up to 2 x 7.2 = 14.4 seconds are needed.
    run(14.5);
    EXPECT_TRUE(zone.isHeldBy(Faction::Enemy));
    // The raider's first, failed attempt and the return to 1 are not reported as changes of owner.
    EXPECT_EQ(owners, (std::vector{Faction::Friendly, Faction::Enemy}));
}

TEST_F(CaptureZoneTest, ASquadronThatWaitsThereInVainIsToldOnce) {
    auto& zone = begin();
    std::vector<std::string> notices;
    BattleNews::current().onNotice.subscribe(zone, [&](const std::string& text, double) { notices.push_back(text); });
    auto& swifts = FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {0, 0, 150});
    swifts.moveTo({});
    run(1);
    EXPECT_TRUE(notices.empty()) << "it is on its way";
    run(25);
    // After 26 seconds there is exactly one notice, so it is not repeated while the squadron
    // waits. The progress has not moved at all, because fighters do not count.
    EXPECT_EQ(notices, std::vector<std::string>{"msg_zone_refuses_squadrons"});
    EXPECT_EQ(zone.progress(), 0);
}

TEST_F(CaptureZoneTest, ALongShipCountsWhereHerMiddleLies) {
    auto& zone = begin();
    zone.radius = 21;
    ShipController& proteus = ShipSpawnService::spawnPlayerShip({0, 0, 21}, Ship::named("player_proteus"));
    // The far place must come first, since progress made at the near one would remain. At 34 her
    // position is still 13 outside the radius of 21 and she counts, at 38 she does not: what is
    // measured is not the origin of her transform.
    for (auto [away, isThere] : {std::pair{38.f, false}, {34, true}}) {
        proteus.transform().jumpTo({0, 0, away}, {});
        run(1);
        EXPECT_EQ(zone.progress() > 0, isThere) << away;
    }
}

TEST_F(CaptureZoneTest, ThePlayerReadsThatABuoyIsBeingTakenWhenHeDoesNotSeeIt) {
    auto& zone = begin();
    std::vector<std::string> notices;
    BattleNews::current().onNotice.subscribe(zone, [&](const std::string& text, double) { notices.push_back(text); });
    putFlagship({0, 0, 20});
    run(8);
    ASSERT_TRUE(zone.isHeldBy(Faction::Friendly));
    // The notices add up over both rounds, so the silent case has to come first. At z 40 the
    // player is near enough to see for himself; at z -500 he must be told once.
    for (auto [place, expected] : {std::pair{Vector3{0, 0, 40}, 0}, {{0, 0, -500}, 1}}) {
        putFlagship(place);
        put(Faction::Enemy, 0);
        run(3);
        EXPECT_EQ(std::ranges::count(notices, "msg_zone_contested"), expected) << place.z;
    }
}

TEST_F(CaptureZoneTest, StandsStillWhileNobodyHasTheMajority) {
    auto& zone = begin();
    putFlagship({0, 0, 20});
    run(3);
    const float reached = zone.progress();
    ShipController& raider = put(Faction::Enemy, 20);
    // Gives the zone a moment to notice the second ship, and hence the small tolerance. After that
    // the progress must not change at all.
    run(0.3);
    const float now = zone.progress();
    EXPECT_NEAR(now, reached, 0.05);
    run(3);
    EXPECT_EQ(zone.progress(), now);
    EXPECT_TRUE(zone.isEquallyContested());
    raider.object().destroy();
    putFlagship({0, 0, -300});
    // Replaces the flagship by a friend who was given no orders. The progress neither rises nor
    // falls back.
    put(Faction::Friendly, 0);
    run(0.3);
    const float kept = zone.progress();
    run(3);
    EXPECT_EQ(zone.progress(), kept) << "a friend without orders keeps it busy";
}

struct ZoneCaptureTest : GeneratedFixture {
    void begin(OutlawsGameMode mode = OutlawsGameMode::Normal, const std::string& scene = "BattleServices") {
        Mission battle = atNode(MissionType::ZoneAssault, mode);
        battle.difficulty = mode == OutlawsGameMode::Normal ? MissionDifficulty::Normal : MissionDifficulty::Hard;
        battle.friendlies = {*Ship::named("friendly_talon"), *Ship::named("friendly_talon"),
                             *Ship::named("friendly_talon")};
        play(battle, scene);
        // The intro has to be over, or the times measured by the tests would include it.
        ASSERT_TRUE(waitFor([] { return isPlayerInputEnabled(); }));
        waves().waveSizeMin = waves().waveSizeMax = 1;
    }
    ZoneCaptureMissionController& script() { return the<ZoneCaptureMissionController>(); }
    ZoneTickets& tickets() { return the<ZoneTickets>(); }
};

TEST_F(ZoneCaptureTest, EachZoneEatsTheTicketsOfTheOtherSide) {
    // The letters run like the columns of a spreadsheet: 26 names of one letter and 676 of two
    // make 702, so 701 is the last of them, "ZZ".
    EXPECT_EQ(ZoneTickets::indexToLetter(0) + ZoneTickets::indexToLetter(25) + ZoneTickets::indexToLetter(26) +
                  ZoneTickets::indexToLetter(701),
              "AZAAZZ");
    begin(OutlawsGameMode::Hard, "BattleScene");
    const auto zones = world.scene().all<CaptureZoneController>();
    // Each zone adds 350 tickets to a side. In hard mode the player gets 85 percent: with three
    // zones 892.5 against 1050.
    const float full = 350 * float(zones.size());
    EXPECT_NEAR(tickets().left(Faction::Friendly), full * 0.85f, 1);
    EXPECT_NEAR(tickets().left(Faction::Enemy), full, 1);
    putFlagship(zones[0]->transform().position() + Vector3(20, 0, 0));
    // Long enough to take the first zone before counting. From then on it costs the enemy about 2
    // tickets a second, or 20 in the next 10.
    run(7.5);
    const float before = tickets().left(Faction::Enemy);
    run(10);
    EXPECT_NEAR(tickets().left(Faction::Enemy), before - 20, 3) << "less while an enemy passes";
    const ZoneCaptureModel& shown = the<ZoneCaptureUIController>().model;
    EXPECT_TRUE(shown.isShown && shown.zones.at(0).label == "A" && shown.zones[0].colour == "Ours");
    EXPECT_TRUE(shown.zones[0].isCaptured && !shown.zones.at(1).isCaptured);
}

TEST_F(ZoneCaptureTest, TheFirstSideWithoutTicketsHasLost) {
    begin();
    tickets().take(Faction::Friendly, 5000);
    EXPECT_TRUE(waitFor([] { return BattleEndService::escapeAsDefeat(); }, 2));
    // The enemy runs out as well, but too late: the defeat was decided first and must stand.
    tickets().take(Faction::Enemy, 5000);
    run(5);
    EXPECT_TRUE(BattleEndService::escapeAsDefeat());

    begin();
    ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
    run(18);
    tickets().take(Faction::Enemy, 5000);
    run(0.5);
    EXPECT_EQ(units().units(Faction::Friendly).size(), 2u) << "friends land";
    EXPECT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }, 15));
    // After the victory the remaining enemies are not sunk by the test; they have to leave the
    // field by themselves.
    EXPECT_TRUE(waitFor([&] { return !units().hasEnemies(); }, 240)) << "they run";
}

TEST_F(ZoneCaptureTest, TheFightIsPaidForAlsoWhenItsMapIsGone) {
    begin();
    // Worked out beforehand, because the script that knows the rates goes away with the mission
    // below.
    const float pay = 4 * script().bonusPerEnemyDestroyed + 12345 * script().bonusPerDmg;
    // A reference, so the kills and the damage written here are those the service pays for. The
    // battle is then lost on purpose: the pay does not depend on winning.
    BattleSession& session = the<BattleTrackingService>().session;
    session.enemyShipKills = 4;
    session.damageDealt = 12345;
    the<OutlawsMissionController>().removeMission();
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false, .endImmediately = true});
    ASSERT_EQ(mission().rewards.size(), 1u);
    EXPECT_GT(pay, 0);
    EXPECT_NEAR(mission().rewards[0].amount(), pay, 1);
}

TEST_F(ZoneCaptureTest, TheEnemyGoesForZonesThatHeHasNotAndGuardsThemWhenHeHasAll) {
    begin();
    ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
    // Counts the places in the orders of the first enemy ship, read anew at each call because
    // orders change when zones do.
    auto goals = [&] { return units().activeEnemyShips().at(0)->get<NPCMovementController>()->orders.places.size(); };
    const auto zones = world.scene().all<CaptureZoneController>();
    run(6);
    EXPECT_EQ(goals(), zones.size());
    // Speeds up capture so that the one second spent at each zone below is enough to take it.
    for (CaptureZoneController* zone : zones) zone->progressChangeRate = 5;
    ShipController& first = *units().activeEnemyShips().at(0);
    // Keeps the ship where the test puts her; otherwise she would sail off to her own goals.
    first.steeringOff.hold(world.scene());
    run(15);
    first.transform().jumpTo(zones[0]->transform().position(), {});
    run(7);
    EXPECT_LT(goals(), zones.size()) << "others may have taken one, too";
    for (CaptureZoneController* zone : zones) {
        first.transform().jumpTo(zone->transform().position(), {});
        run(1);
    }
    // Gives her time to get new orders. With no zone left to take, all of them become places to
    // guard, so the count is back at its full number.
    run(6);
    EXPECT_EQ(goals(), zones.size());
}

TEST_F(ZoneCaptureTest, HighRiskHalvesTheTimeBetweenWavesInEachMode) {
    for (OutlawsGameMode mode : {OutlawsGameMode::Normal, OutlawsGameMode::OneShot}) {
        auto intervalWith = [&](std::vector<Modifier> modifiers) {
            // A new, inactive map for each call: the scaling starts from unchanged values, and no
            // battle begins on it.
            SceneObject& map = world.scene().instantiate("zone_assault_map", {.active = false});
            map.require<ZoneCaptureMissionController>().applyDifficultyScaling({mode, 0, modifiers});
            return map.require<EnemyWaves>().waveIntervalMax;
        };
        EXPECT_EQ(intervalWith({Modifier::HighRisk}), intervalWith({}) / 2) << nameOf(mode);
    }
}
