/*
 * Lays pickups on the ice of a running battle, lets some frames pass and looks at who has got
 * them. That shows in two ways: the handle of the pickup turns false or the scene holds no more of
 * its kind, and the mission's rewards or the session's counters have grown. The fixture lays
 * motionless pickups and gives a ship a claw of known reach. Frames have to run between laying and
 * checking, for ships and claws take things only as the battle goes on.
 */
#include "battle/battle_rewards.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/field/item_grabber_controller.h"
#include "battle/field/pickup_controller.h"
#include "combat/battle_news.h"
#include "combat/battle_state.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/conditions/unit_condition.h"
#include "tests/weapons/weapons_fixture.h"

/// What floats on the ice, and who gets it.
struct PickupsTest : WeaponsTest {
    Handle<PickupController> lay(const std::string& kind, Vector3 place) {
        auto& pickup = game.scene().instantiate(kind, {.position = place}).require<PickupController>();
        pickup.pickup.initialSpeed = 0;
        return pickup;
    }
    // A friendly ship is made by player(), one of another side by unit(). A claw found on her is
    // destroyed first, since it would fetch things with a reach of its own. The member claw points
    // to the newest one only, so a test with two ships has to keep the first handle before it
    // calls this again.
    ShipController& withClaw(Faction side, Vector3 place = {}) {
        auto& ship = side == Faction::Friendly ? player(record("player_orca"), place) : unit(side, place);
        if (auto* own = ship.object().getInChildren<ItemGrabberController>()) own->object().destroy();
        claw = game.scene().create("claw", {.parent = &ship.object()}).add<ItemGrabberController>();
        claw->grabbingRadius = 40;
        return ship;
    }
    Handle<ItemGrabberController> claw;
};

// Two volleys with one missile for each pickup. The first finishes 10 hit points but not 30, the
// second finishes the 30, so with equal hits one takes at least 15 and less than 30.
TEST_F(PickupsTest, MissilesWearThemDown) {
    auto& shooter = unit(Faction::Enemy, {0, 0, -80});
    const Vector3 corner = aside + otherSide + Vector3{0, 0, 300};
    auto weak = lay("pickup_money", {}), strong = lay("pickup_money", aside), safe = lay("pickup_money", otherSide),
         paid = lay("pickup_upgrade_kit", corner);
    weak->pickup.maxHitPoints = paid->pickup.maxHitPoints = 10;
    paid->isPaidFor = true;
    strong->pickup.maxHitPoints = safe->pickup.maxHitPoints = 30;
    safe->damageOff.hold(*safe);
    std::vector<Handle<ProjectileController>> missiles;
    for (int shot = 0; shot < 2; ++shot) {
        // The order of the places gives the index: the second volley fills 4 to 7, so missile 6
        // goes to otherSide and 7 to the corner, where nothing may stop them.
        for (Vector3 place : {Vector3(), aside, otherSide, corner})
            missiles.push_back(launch(shooter, place + Vector3{0, 0, -20}, place + Vector3{0, 0, 90}));
        game.runFrames(70);
        EXPECT_EQ(bool(strong), shot == 0);
        EXPECT_FALSE(weak);
    }
    EXPECT_TRUE(safe && paid);
    EXPECT_TRUE(missiles[6] && missiles[7]) << "they have flown on";
}

// The pickup has the 10 hit points that one enemy missile used up in the test before. The missile
// has to be there at the end as well, since one that struck without doing damage would be gone.
TEST_F(PickupsTest, ThePlayersOwnMissilesFlyPastWhatHeWantsToHave) {
    auto find = lay("pickup_money", {});
    find->pickup.maxHitPoints = 10;
    auto missile = launch(player(record("player_orca"), {0, 0, -80}), {0, 0, -20}, {0, 0, 90});
    game.runFrames(70);
    EXPECT_TRUE(find && missile);
}

TEST_F(PickupsTest, SmallThingsAndAbandonedShipsTakeNothing) {
    unit(Faction::Enemy, {}).toggleAllShipBehaviors(game.scene(), false);
    // The distance follows from the number of the unit type, so the pickups at 40, 80 and 120 lie
    // below these units only while their enum values are 1 to 3.
    for (UnitType type : {UnitType::Fighter, UnitType::Structure, UnitType::EscapePod})
        unit(Faction::Friendly, {0, 0, 40 * float(type)}).unitType = type;
    std::vector<Handle<PickupController>> left;
    for (int i = 0; i < 4; ++i) left.push_back(lay("pickup_money", {0, 0, 40.f * float(i)}));
    game.runFrames(30);
    EXPECT_EQ(std::ranges::count_if(left, [](auto& pickup) { return bool(pickup); }), 4);
}

TEST_F(PickupsTest, EnemiesGetNothingOutOfAGunButTheMoneyCounts) {
    unit(Faction::Enemy, {});
    size_t owned = PrefsService::playableTurretsOwned().size();
    for (const char* kind : {"pickup_turret", "pickup_money"}) lay(kind, {});
    game.runFrames(60);
    EXPECT_TRUE(game.scene().all<PickupController>().empty()) << "nothing stays behind";
    EXPECT_EQ(PrefsService::playableTurretsOwned().size(), owned);
    ASSERT_EQ(mission->missionConfig.rewards.size(), 1u);
    EXPECT_EQ(mission->missionConfig.rewards[0].type, ResourceType::MoneyBonus);
}

TEST_F(PickupsTest, AlliesLeaveToThePlayerWhatIsOfNoUseToThem) {
    const std::string kinds[]{"pickup_turret", "pickup_module", "pickup_energy", "pickup_health"};
    for (const std::string& kind : kinds) lay(kind, {});
    // The friend comes first because she must leave all four kinds, which are then still there for
    // the enemy to clear away. She is destroyed in between, so the enemy has the ice to herself.
    for (Faction side : {Faction::Friendly, Faction::Enemy}) {
        auto& ship = unit(side, {});
        game.runFrames(60);
        EXPECT_EQ(game.scene().all<PickupController>().size(), side == Faction::Friendly ? std::size(kinds) : 0);
        ship.object().destroy();
    }
}

TEST_F(PickupsTest, AGunIsAnnouncedAndComesWithTheRewards) {
    player(record("player_orca"));
    std::string found;
    BattleNews::current().onItemFound.subscribe(
        *units, [&](std::string name, ItemRarity rarity, std::string) { found += name + " " + nameOf(rarity) + ", "; });
    size_t owned = PrefsService::playableTurretsOwned().size();
    auto gun = lay("pickup_turret", {});
    gun->rarity = ItemRarity::Rare;
    gun->prefabNameDropList = {"player_turret_laser"};
    // The second gun names a turret that yields no find: one announcement and one reward are
    // expected from the two pickups.
    lay("pickup_turret", {})->prefabNameDropList = {"player_turret_of_old"};
    game.runFrames(30);
    EXPECT_EQ(found, "Whippet Rare, ");
    EXPECT_EQ(PrefsService::playableTurretsOwned().size(), owned) << "who leaves the battle would find it again";
    ASSERT_EQ(mission->missionConfig.rewards.size(), 1u);
    EXPECT_EQ(mission->missionConfig.rewards[0].typeLabel(), "Whippet");
    EXPECT_FALSE(mission->missionConfig.rewards[0].image().empty());
}

TEST_F(PickupsTest, AnImpairedReactorTakesNothingOfACell) {
    Ship ship = record("player_orca");
    ship.maxAuxPower = 100;
    auto& unit = player(ship);
    UnitCondition impaired(unit, StatusEffect::ImpairPower);
    lay("pickup_energy", {});
    game.runFrames(30);
    EXPECT_EQ(unit.apController()->currentAp(), 40);
}

TEST_F(PickupsTest, KitsArePaidAsTheyWereCountedAlsoWithoutAVictory) {
    player(record("player_orca"));
    // The bounty of one kit is paid on a victory only, so after a retreat the kits found are all
    // that counts: 1 after the first round, 2 after the second, where a bounty that slipped in
    // would make 3.
    Reward bounty(ResourceType::UpgradeKit, 1);
    bounty.victoryOnly = true;
    mission->missionConfig.rewards = {bounty};
    for (int found : {1, 2}) {
        lay("pickup_upgrade_kit", {});
        game.runFrames(30);
        const auto paid = BattleRewards::summedUp(
            BattleRewards::calculateFinalRewards(BattleEndResult::Retreat, mission->missionConfig));
        ASSERT_EQ(paid.size(), 1u);
        EXPECT_EQ(paid[0].amount(), found);
    }
}

TEST_F(PickupsTest, ARepairEndsWithItsShip) {
    auto &ship = unit(Faction::Enemy, {}), &whole = unit(Faction::Enemy, aside);
    ship.setHitPoints(500);
    lay("pickup_health", {});
    lay("pickup_health", aside);
    game.runFrames(90);
    EXPECT_EQ(ship.currentHitPoints(), 530) << "at once, and after a second";
    EXPECT_EQ(lost(whole), 0);
    ship.object().destroy();
    game.runFrames(60 * 10);
    EXPECT_TRUE(game.scene().all<PickupController>().empty());
}

TEST_F(PickupsTest, ThePlayerLeavesAKitThatWouldMendNothing) {
    auto& ship = withClaw(Faction::Friendly);
    const float whole = ship.ship.getMaxHp();
    lay("pickup_health", {});
    lay("pickup_health", {35, 0, 0});
    // Two kits are within reach, one under the ship and one 35 away for the claw with its 40. A
    // whole hull leaves both, 100 missing takes one, and 200 missing takes the last one.
    for (auto [hull, left] : {std::pair{whole, 2u}, {whole - 100, 1u}, {whole - 200, 0u}}) {
        ship.setHitPoints(hull);
        game.runFrames(60 * 3);
        EXPECT_EQ(game.scene().all<PickupController>().size(), left) << hull;
        EXPECT_FALSE(claw->isGrabbing());
        game.runFrames(60 * 10);
    }
}

TEST_F(PickupsTest, AClawHaulsOneThingAfterTheOther) {
    withClaw(Faction::Friendly);
    auto near = lay("pickup_money", {35, 0, 0}), next = lay("pickup_money", {-35, 0, 0}),
         far = lay("pickup_money", {60, 0, 0});
    EXPECT_TRUE(game.runUntil([&] { return claw->isGrabbing(); }, 2));
    EXPECT_EQ(near->grabbed.held() + next->grabbed.held(), 1);
    game.runFrames(60 * 2);
    EXPECT_EQ(tracking->session.pickupsCollected, 1);
    game.runFrames(60 * 2);
    EXPECT_EQ(tracking->session.pickupsCollected, 2);
    EXPECT_FALSE(claw->isGrabbing());
    EXPECT_TRUE(far);
}

TEST_F(PickupsTest, WhateverCutsAHaulShortLetsTheThingGo) {
    for (const char* end : {"switched off", "lost"}) {
        auto& ship = withClaw(Faction::Enemy);
        auto thing = lay("pickup_money", {36, 0, 0});
        ASSERT_TRUE(game.runUntil([&] { return thing->grabbed.held(); }, 2));
        Hold off(ship.grabberOff);
        // The variable is a plain char pointer, and comparing it with a literal would compare
        // addresses, hence the std::string.
        if (end == std::string("lost")) ship.object().destroy();
        game.runFrames(2);
        EXPECT_FALSE(thing->grabbed.held()) << end;
        EXPECT_EQ(game.scene().find("claw_arm"), nullptr) << end;
        thing->object().destroy();
        if (end != std::string("lost")) ship.object().destroy();
        game.runFrames(1);
    }
}

TEST_F(PickupsTest, AClawLeavesWhatIsNotForIt) {
    withClaw(Faction::Enemy);
    lay("pickup_money", {34, 0, 0})->isPlayerOnly = true;
    game.runFrames(60);
    EXPECT_FALSE(claw->isGrabbing());
    // This kit shows that the claw does work, and that an enemy's claw takes a kit even for a hull
    // that nothing has damaged, unlike the player's above.
    lay("pickup_health", {-34, 0, 0});
    game.runFrames(20);
    EXPECT_TRUE(claw->isGrabbing());
}

TEST_F(PickupsTest, OnlyPodsThatThePlayerPicksUpAreHis) {
    player(record("player_orca"));
    unit(Faction::Enemy, aside);
    for (Vector3 place : {Vector3(), aside}) lay("pickup_money", place)->kind = PickupKind::EscapePod;
    game.runFrames(30);
    EXPECT_TRUE(game.scene().all<PickupController>().empty());
    EXPECT_EQ(tracking->session.escapePodsCaptured, 1);
}

TEST_F(PickupsTest, TwoClawsNeverPullAtOneBoat) {
    Handle<ShipController> boat = unit(Faction::Neutral, {20, 0, 0});
    boat->unitType = UnitType::EscapePod;
    boat->object().add<PickupController>().kind = PickupKind::EscapePod;
    auto& first = withClaw(Faction::Enemy);
    // The boat is 20 from one claw and 25 from the other, so both could reach her with their 40.
    // The next withClaw overwrites claw, hence the copy of the first handle.
    Handle<ItemGrabberController> firstClaw = claw;
    withClaw(Faction::Enemy, {45, 0, 0});
    game.runFrames(20);
    EXPECT_EQ(firstClaw->isGrabbing() + claw->isGrabbing(), 1);
    EXPECT_TRUE(boat->damageOff.held() && boat->steeringOff.held());
    game.runFrames(60 * 3);
    EXPECT_FALSE(boat) << "one of them has it";
    EXPECT_EQ(lost(first), 0);
}
