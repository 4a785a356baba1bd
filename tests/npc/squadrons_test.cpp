/*
 * Puts squadrons into small staged battles and checks how they fly, choose targets, guard, launch,
 * dock and die. A test spawns a group through the fixture, gives it an order, lets the game run
 * for some seconds and then reads the state of the group, its craft or the other ships. Many tests
 * switch off turrets, steering or the NPC that would give orders, so that one behaviour is seen
 * alone; such switches are held in the name of units. The time limits are part of what is checked,
 * for a detour or a stuck group shows itself by being late.
 */
#include <gmock/gmock.h>

#include "abilities/effects/emp_pulse.h"
#include "missions/frame/mission_helper_controller.h"
#include "npc/squadrons/boarding_shuttle_controller.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/npc_fighter_group_controller.h"
#include "npc/squadrons/npc_ship_carrier_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "ships/flight/ship_arrival.h"
#include "tests/npc/npc_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/turrets/target_scan.h"
#include "weapons/turrets/turret_controller.h"

// Gives the tests a way to spawn a group for either side and to measure how well a ship is
// shielded from missiles.
struct SquadronTest : NpcTest {
    FighterGroupController& squadron(const std::string& kind, Vector3 place, Faction side = Faction::Friendly,
                                     int count = 0) {
        // With count left at 0 the kind decides the size, which gives five interceptors; ownership
        // follows the side, so that a friendly group belongs to the player.
        FighterGroupController& group = FighterGroupController::create({.kind = kind,
                                                                        .faction = side,
                                                                        .isPlayerOwned = side == Faction::Friendly,
                                                                        .place = place,
                                                                        .count = count});
        FighterGroups::current().add(group);
        return group;
    }
    /// Of the fast missiles that come from ahead, one by one, as many as do not arrive.
    int stopped(ShipController& flagship, int missiles) {
        // The missile starts 150 ahead of the origin and is turned by 180 degrees, so that it
        // flies back along the z axis at a ship lying there.
        const MissileLaunch shot{.projectile = *Projectile::named("enemy_missile_fast"),
                                 .owner = MissileOwner(Faction::Enemy, 0),
                                 .from = {0, 0, 150},
                                 .heading = fromAngles({0, 180, 0}),
                                 .targetTransform = flagship.object()};
        int count = 0;
        for (int i = 0; i < missiles; ++i) {
            const float before = flagship.currentHitPoints();
            WeaponSpawnController::current().spawnProjectile(shot);
            run(6);
            // A missile counts as stopped when the hit points are unchanged after six seconds. The
            // ship must therefore take no other damage meanwhile, and the missiles go singly so
            // that each result belongs to one of them.
            count += flagship.currentHitPoints() == before;
        }
        return count;
    }
    FighterGroups& groups = FighterGroups::current();
};

TEST_F(SquadronTest, FliesInFormationAndTellsWhenItHasArrived) {
    FighterGroupController& swifts = squadron("interceptor", {});
    ASSERT_EQ(swifts.fighters().size(), 5);
    int arrivals = 0;
    swifts.onMoveEnd.subscribe(*units, [&] { ++arrivals; });
    swifts.moveTo({0, 0, 150});
    // After four seconds the squadron is well on its way but must not have reported; after twelve
    // it has reported exactly once, and three more seconds let the formation settle.
    run(4);
    EXPECT_GT(swifts.middle().z, 40);
    EXPECT_EQ(arrivals, 0);
    run(8);
    EXPECT_EQ(arrivals, 1);
    run(3);
    const auto craft = swifts.fighters();
    for (size_t i = 0; i < craft.size(); ++i) {
        EXPECT_LT(distance(craft[i]->transform().position(), {0, 0, 150}), 14);
        // With j below i each pair is compared once and no craft with itself. The craft must
        // gather within 14 of the goal and still keep more than 4 apart.
        for (size_t j = 0; j < i; ++j)
            EXPECT_GT(distance(craft[i]->transform().position(), craft[j]->transform().position()), 4);
    }
    EXPECT_TRUE(swifts.isIdle());
}

TEST_F(SquadronTest, AnEnemyBesideAWaypointDoesNotEndItsWay) {
    // The raider lies 18 behind the first waypoint, near enough to draw the group into a fight.
    // Its huge hull keeps it alive, so the group cannot simply win and fly on.
    enemy(record("enemy_raider", 1e6f), {0, 0, 118}).steeringOff.hold(*units);
    for (const char* kind : {"bomber", "msl_corvette"}) {
        FighterGroupController& group = squadron(kind, {});
        group.require<SquadronUnit>().go({{0, 0, 100}, {200, 0, 100}});
        // The fight has to begin first, or reaching the second waypoint would prove nothing about
        // leaving an enemy behind.
        EXPECT_TRUE(game.runUntil([&] { return group.dogfightTarget(); }, 10));
        EXPECT_TRUE(game.runUntil([&] { return distance(group.middle(), {200, 0, 100}) < 20; }, 30)) << kind;
    }
}

TEST_F(SquadronTest, AHullThatLiesAtAWaypointDoesNotEndItsWay) {
    // The hull covers the first waypoint itself. Craft keep out of hulls, so the point has to
    // count as reached from nearby, or the second one would never come up.
    player(record("player_proteus", 1e6f), {0, 0, 100});
    FighterGroupController& swifts = squadron("interceptor", {});
    swifts.require<SquadronUnit>().go({{0, 0, 100}, {200, 0, 100}});
    EXPECT_TRUE(game.runUntil([&] { return distance(swifts.middle(), {200, 0, 100}) < 20; }, 30));
}

TEST_F(SquadronTest, ForgetsItsWayWhenWhomItWasSentAtHasLeftTheBattle) {
    const ShipController& friendly = crewed(Faction::Friendly, record("friendly_carrier", 1e6f), {}, {0, 0, 200});
    FighterGroupController& menders = squadron("repair_corvette", {});
    const auto& unit = menders.require<SquadronUnit>();
    // The waypoint is given as a bare position, yet it lies on a friendly ship, so the unit turns
    // it into a pursuit of that ship, as the check of whom shows.
    menders.require<SquadronUnit>().go({friendly.transform().position()});
    run(1);
    EXPECT_EQ(unit.pursuit().whom, &friendly.object());
    // With the pursued ship gone the way must empty itself within a few frames, not lead on to the
    // place where she was.
    friendly.object().destroy();
    run(0.1);
    EXPECT_TRUE(unit.way().empty());
}

TEST_F(SquadronTest, APulseStopsItsCraftForAWhile) {
    FighterGroupController& swifts = squadron("interceptor", {}, Faction::Enemy);
    // Without this the group's own NPC could replace the order to move with one of its own.
    swifts.require<NPCFighterGroupController>().setEnabled(false);
    swifts.moveTo({0, 0, 400});
    run(2);
    const auto speed = [&] { return length(swifts.leaderFighter()->velocity); };
    EXPECT_GT(speed(), 10);
    std::vector<ShipController*> craft;
    for (FighterController* one : swifts.fighters()) craft.push_back(&one->unit());
    EmpPulse{.radius = 60, .disableTime = 4}.strike(craft);
    // The pulse lasts four seconds: after three the leader must still stand, after six it has had
    // two seconds to pick up speed again.
    run(3);
    EXPECT_LT(speed(), 1);
    run(3);
    EXPECT_GT(speed(), 10);
}

/// Also while the friend whom it guards is far away.
TEST_F(SquadronTest, WhoAimsAtItHitsItsLeader) {
    Ship orca = *Ship::named("player_orca");
    // Works on a copy of the ship's record, so the loadout of five missiles holds for this test
    // and leaves the shared record as it was.
    orca.ammoLoadout = {{"player_missile_lock", {.ammoCount = 5}}};
    game.scene().create("weapons").add<PlayerWeaponController>();
    // With the turrets held off, the missile is what must do the damage.
    player(orca).turretsOff.hold(*units);
    FighterGroupController& drones = squadron("basic_drone", {0, 0, 150}, Faction::Enemy);
    // Without rounds the drones cannot shoot the missile down on its way.
    for (FighterController* craft : drones.fighters()) craft->setCurrentAmmo(0);
    drones.guard(enemy(*Ship::named("enemy_hawk"), {0, 0, 900}).object());
    PlayerCommand::current().setTarget(&drones.object());
    run(1);
    const FighterController* leader = drones.leaderFighter();
    // The group's own position has to be that of its leader, even with the guarded friend at z
    // 900, because whoever aims at the group aims at this point.
    EXPECT_EQ(drones.transform().position(), leader->transform().position());
    ASSERT_TRUE(PlayerWeaponController::current().fireCurrentWeapon({0, 0, 60}));
    ASSERT_TRUE(game.runUntil([&] { return drones.currentHp() < drones.maxHp(); }, 15));
    // The hit killed the leader, and another craft has taken its place.
    EXPECT_NE(drones.leaderFighter(), leader);
}

TEST_F(SquadronTest, DronesReportWithAMachinesVoice) {
    auto& radio = game.scene().create("radio").add<BattleChatterService>();
    std::vector<std::string> said;
    radio.onSaid.subscribe(radio, [&](BattleChatter, const std::string& line) { said.push_back(line); });
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {0, 0, 900});
    // Lines heard in these six seconds stay in the list and are checked with the first squadron's,
    // so the hawk must not speak up here.
    run(6);
    for (auto [kind, voice] : {std::pair{"interceptor", "FighterGroup"}, {"basic_drone", "Robot"}}) {
        FighterGroupController& group = squadron(kind, {});
        group.require<SquadronUnit>().setSelected(true);
        run(8);
        group.attack(hawk.object());
        run(8);
        // Kills the leader, so that the squadron has a loss to report on top of the lines for
        // selection and attack.
        group.leaderFighter()->unit().onPureDamageReceived(1e6f);
        run(8);
        const std::string folder = std::string("Voices/") + voice + "/";
        EXPECT_THAT(said, testing::IsSupersetOf({folder + "UnitSelect", folder + "UnitAttack"}));
        for (const std::string& line : said) EXPECT_TRUE(line.starts_with(folder)) << line;
        EXPECT_GE(said.size(), 3u) << "it also tells of its dead";
        said.clear();
        group.object().destroy();
        run(1);
    }
}

TEST_F(SquadronTest, TheCaptainOrTheSquadronsCallToBattle) {
    squadron("interceptor", {});
    std::set<std::string> said;
    // Who calls is left to chance, so fifty battles are played. Were both voices equally likely,
    // the odds of missing one would be about two in 2^50.
    for (int battle = 0; battle < 50; ++battle) {
        auto& radio = game.scene().create("radio").add<BattleChatterService>();
        radio.onSaid.subscribe(radio, [&](BattleChatter, const std::string& line) { said.insert(line); });
        BattleChatterService::playAny(ChatterInfo::Situation::CombatStart);
        radio.object().destroy();
    }
    // The set drops repeats and sorts by name, which is why the squadron's line stands before the
    // ship's.
    EXPECT_THAT(said, testing::ElementsAre("Voices/FighterGroup/CombatStart", "Voices/PlayerShip/CombatStart"));
}

TEST_F(SquadronTest, FightsWhoComesNearAndNeverFliesThroughHulls) {
    FighterGroupController& swifts = squadron("interceptor", {0, 0, -60});
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {});
    hawk.turretsOff.hold(*units);
    const float before = hawk.currentHitPoints();
    SquadronUnit& unit = swifts.require<SquadronUnit>();
    // A point picks out a ship within a limited reach: 14 from the hawk's middle along this axis
    // still finds her, 16 does not.
    EXPECT_EQ(unit.targetAt({0, 0, -14}), &hawk.object());
    EXPECT_EQ(unit.targetAt({0, 0, -16}), nullptr);
    // The goal lies inside the enemy's hull, so the move is taken as an attack and brings the
    // aggressive stance with it.
    swifts.moveTo({0, 0, 5});
    EXPECT_TRUE(swifts.isOrderedToAttack());
    EXPECT_EQ(swifts.currentStance(), UnitStance::Aggressive);
    int inside = 0;
    float farthest = 0;
    // Steps through thirty seconds one frame at a time, since a craft that cuts through a corner
    // of the hull may be inside for just a few frames.
    for (int frame = 0; frame < 30 * 60; ++frame) {
        run(1 / 60.0);
        // Taken anew in every frame because the hawk may move; a distance of 0 means that the
        // craft is inside.
        const Hitbox hull = Hitbox::of(hawk);
        for (FighterController* craft : swifts.fighters()) {
            inside += hull.distanceTo(craft->transform().position()) == 0;
            farthest = std::max(farthest, length(craft->transform().position()));
        }
    }
    EXPECT_EQ(inside, 0);
    EXPECT_LT(farthest, 150);
    EXPECT_LT(hawk.currentHitPoints(), before);
    EXPECT_LT(swifts.totalAmmo(), swifts.maxAmmo());
}

TEST_F(SquadronTest, ACarrierLaunchesItAndTakesItHome) {
    Ship proteus = *Ship::named("player_proteus");
    // A carrier that cannot move forward keeps the distances below valid while her bombers are
    // away.
    proteus.maxForwardSpeed = 0;
    auto& carrier = player(proteus).require<ShipCarrierController>();
    run(0.1);
    EXPECT_EQ(carrier.squadronsRemaining, 10);
    FighterGroupController* storks = carrier.launchSquadron("bomber");
    ASSERT_TRUE(storks);
    // The squadron leaves the stock as soon as the launch is ordered, not when it is clear of the
    // deck.
    EXPECT_EQ(carrier.squadronsRemaining, 9);
    Handle<FighterGroupController> launched;
    carrier.onSquadronLaunched.subscribe(*units, [&](FighterGroupController& group) { launched = group; });
    // Take-off ends between 2.4 and 2.5 seconds after the order, give or take a frame. Until then
    // the craft cannot be damaged; afterwards the launch is announced, the protection ends and the
    // group guards its carrier by itself.
    run(2.4);
    EXPECT_FALSE(launched);
    EXPECT_TRUE(storks->leaderFighter()->unit().damageOff.held());
    run(0.2);
    ASSERT_EQ(launched.get(), storks);
    EXPECT_FALSE(storks->leaderFighter()->unit().damageOff.held());
    EXPECT_EQ(storks->guarded(), &carrier.object());

    storks->moveTo({0, 0, 120});
    run(8);
    EXPECT_GT(storks->middle().z, 80);
    std::string said;
    // The radio is created this late so that the text holds nothing of the launch or the first
    // order.
    game.scene().create("radio").add<BattleChatterService>().onSaid.subscribe(
        *units, [&](BattleChatter chatter, const std::string&) { said += nameOf(chatter.situation) + " "; });
    storks->docking.startDocking();
    auto& command = PlayerCommand::current();
    auto& unit = storks->require<SquadronUnit>();
    EXPECT_TRUE(command.takesOrders(unit)) << "it can still be called back";
    // Docking has two stages. While the group is flying home it can be called back, but once it is
    // coming aboard a new waypoint is refused and its way stays empty.
    ASSERT_TRUE(game.runUntil([&] { return storks->docking.isComingAboard(); }, 30));
    EXPECT_FALSE(command.setWaypoint(unit, {0, 0, 120}, true));
    EXPECT_TRUE(unit.way().empty());
    // The handle turns empty when the group object is gone, which here means that the craft are
    // in. The stock is then back at ten.
    EXPECT_TRUE(game.runUntil([&] { return !launched; }, 30));
    EXPECT_EQ(carrier.squadronsRemaining, 10);
    EXPECT_EQ(said, "DockFightersComplete ") << "when they are in";
    EXPECT_TRUE(groups.ofPlayer().empty());
}

TEST_F(SquadronTest, WhoWasSentAwayWhileItTookOffDoesNotComeBackToGuardItsCarrier) {
    auto& carrier = player(*Ship::named("player_proteus")).require<ShipCarrierController>();
    run(0.1);
    FighterGroupController& storks = *carrier.launchSquadron("bomber");
    // Two seconds in, the take-off is still under way, so the order below arrives before the group
    // would begin to guard its carrier.
    run(2);
    // The goal is where the leader already is, so the order is fulfilled at once and leaves no
    // destination behind. The group must still remember that it was given one, or it would fall
    // back to guarding when the launch completes.
    storks.moveTo(storks.leaderFighter()->transform().position());
    run(0.1);
    EXPECT_FALSE(storks.moveDestinationPos()) << "it is there already";
    run(1);
    EXPECT_FALSE(storks.guarded());
}

TEST_F(SquadronTest, WithoutRoundsItComesHomeOnceWhateverItWasSentToDo) {
    auto& carrier = player(*Ship::named("player_proteus")).require<ShipCarrierController>();
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {0, 0, 200});
    hawk.turretsOff.hold(*units);
    run(0.1);
    FighterGroupController& storks = *carrier.launchSquadron("bomber");
    run(3);
    // Empties the craft and then lets a few frames pass, in which the squadron can notice it and
    // decide to go home.
    auto spendAll = [&] {
        for (FighterController* craft : storks.fighters()) craft->setCurrentAmmo(0);
        run(0.1);
    };
    storks.attack(hawk.object());
    run(1);
    EXPECT_FALSE(storks.docking.isDocking());
    // Running dry breaks off the attack: the group starts docking and drops its target.
    spendAll();
    EXPECT_TRUE(storks.docking.isDocking());
    EXPECT_EQ(storks.focusTarget(), nullptr);
    // The move calls off the docking. Emptying the craft a second time must not send them home
    // again, as that would undo an order given in full knowledge.
    storks.moveTo({0, 0, 150});
    spendAll();
    EXPECT_FALSE(storks.docking.isDocking()) << "the player knows, and sends them all the same";
}

/// This one leans, so that its own way up would lead far off.
TEST_F(SquadronTest, FliesIntoNoRockAndArrivesAboveIt) {
    SceneObject& rock = game.scene().instantiate("obstacle_ice", {.rotation = fromAngles({60, 10, 0})});
    rock.transform.setLocalScale(Vector3(2.6f));
    const auto& shape = rock.require<Collider>();
    FighterGroupController& swifts = squadron("interceptor", {0, 0, -90});
    // The goal is the origin, where the rock itself lies, so the squadron can arrive only by
    // stopping outside of it.
    swifts.moveTo({});
    int inside = 0;
    // The condition counts craft inside the rock each time it is asked, so that the whole flight
    // is watched and not just its end.
    auto isThere = [&] {
        inside += int(std::ranges::count_if(
            swifts.fighters(), [&](auto* craft) { return shape.contains(craft->transform().position()); }));
        return !swifts.moveDestinationPos();
    };
    EXPECT_TRUE(game.runUntil(isThere, 12));
    EXPECT_EQ(inside, 0);
}

TEST_F(SquadronTest, ClimbsOverTheHullBesideIt) {
    ShipController& proteus = player(*Ship::named("player_proteus"));
    ShipController& miner =
        ShipSpawnService::spawnUnit(Faction::Friendly, *Ship::named("friendly_miner"), {.position = {-45, 0, -20}}, {});
    // The proteus lies between the starts and the miner or close to the line. From (20, 0, 0) the
    // straight way is about 68 long and must come within 20 of the miner in seven seconds, which
    // leaves little time for a wide detour.
    for (Vector3 beside : {Vector3{20, 0, 0}, {0, 0, 45}, {4, 0, -45}}) {
        FighterGroupController& swifts = squadron("interceptor", beside);
        run(1);
        swifts.guard(miner.object());
        auto isThere = [&] { return distance(swifts.middle(), miner.transform().position()) < 20; };
        EXPECT_TRUE(game.runUntil(isThere, 7)) << beside.x << ", " << beside.z;
        EXPECT_FALSE(proteus.isDeadOrDestroyed());
        swifts.object().destroy();
    }
}

TEST_F(SquadronTest, ItsStanceDecidesHowFarItLooksAndShoots) {
    FighterGroupController& swifts = squadron("interceptor", {});
    const TurretController& gun = swifts.leaderFighter()->gun();
    run(0.5);
    EXPECT_EQ(swifts.zoneRadius(), 70) << "nobody has told it anything yet";
    swifts.setCurrentStance(UnitStance::Aggressive);
    run(0.5);
    EXPECT_EQ(swifts.zoneRadius(), 70);
    EXPECT_FLOAT_EQ(gun.shipRange(), 28);
    // The defensive stance halves the zone from 70 to 35 and cuts the gun's range against ships
    // from 28 to 11.2, while the general range stays at 28.
    swifts.setCurrentStance(UnitStance::Defensive);
    run(0.5);
    EXPECT_EQ(swifts.zoneRadius(), 35);
    EXPECT_FLOAT_EQ(gun.shipRange(), 28 * 0.4f);
    EXPECT_FLOAT_EQ(gun.range(), 28) << "missiles are another matter";
    swifts.guard(flagship({0, 0, 30}).object());
    // A guarding squadron refuses the defensive stance and looks farther, 125 instead of 70.
    swifts.setCurrentStance(UnitStance::Defensive);
    EXPECT_EQ(swifts.currentStance(), UnitStance::Aggressive) << "whoever guards does not hold back";
    EXPECT_EQ(swifts.zoneRadius(), 125);
    // A move ends the guarding, and the radius drops back at once to the aggressive 70 without a
    // frame in between.
    swifts.moveTo({0, 0, 200});
    EXPECT_EQ(swifts.zoneRadius(), 70);
    EXPECT_EQ(swifts.guarded(), nullptr);
    swifts.guard(ShipInstanceManager::flagship()->object());
    // No frame runs after this, so the group has to notice by itself, when the stance is set, that
    // there is nobody left to guard. Otherwise the defensive stance would be refused again.
    ShipInstanceManager::flagship()->object().destroy();
    swifts.setCurrentStance(UnitStance::Defensive);
    swifts.moveTo({});
    EXPECT_EQ(swifts.zoneRadius(), 35) << "whom it guarded is dead";
}

TEST_F(SquadronTest, FliesOnPastAShipThatLiesAcrossItsWay) {
    const ShipController& across = flagship();
    for (const char* kind : {"shuttle", "gunship"})
        for (float heading : {90.f, 202.5f, 315.f}) {
            // Headings of 90, 202.5 and 315 turn the ship to 40, 90 and 140 degrees, so the group
            // meets her hull at a different angle each time.
            across.transform().setRotation(fromAngles({0, heading / 2.25f, 0}));
            const Vector3 way = fromAngles({0, heading, 0}) * forward;
            // Start and goal lie 90 to either side of the origin, so the straight line leads
            // through the ship. The 180 units have to be flown within 45 seconds.
            FighterGroupController& group = squadron(kind, way * -90.f);
            group.moveTo(way * 90.f);
            EXPECT_TRUE(game.runUntil([&] { return !group.moveDestinationPos(); }, 45)) << kind << " " << heading;
            group.object().destroy();
        }
}

TEST_F(SquadronTest, PassesOneEnemyOnItsWayToAnother) {
    enemy(record("enemy_hawk", 1e5f), {0, 0, 100});
    ShipController& wanted = enemy(record("enemy_hawk", 1e5f), {0, 0, 225});
    FighterGroupController& herons = squadron("gunship", {});
    herons.attack(wanted.object());
    // The first hawk lies on the direct line and will be met first; the group may fight her, but
    // must in the end turn on the one it was sent at.
    EXPECT_TRUE(game.runUntil([&] { return herons.dogfightTarget() == &wanted.object(); }, 60));
}

TEST_F(SquadronTest, OnTheDefensiveItStopsMostMissilesThatComeOneByOne) {
    ShipController& orca = flagship();
    for (const char* kind : {"interceptor", "basic_drone"}) {
        int all = 0;
        for (float ahead : {20.f, 45.f, 70.f}) {
            FighterGroupController& group = squadron(kind, {0, 0, ahead});
            group.setCurrentStance(UnitStance::Aggressive);
            group.setCurrentStance(UnitStance::Defensive);
            // Twenty missiles at each of three distances make sixty, and forty must be stopped in
            // total. A weak result at one distance can be made up at another.
            all += stopped(orca, 20);
            group.object().destroy();
        }
        EXPECT_GE(all, 40) << kind << ", of 60";
    }
    FighterGroupController& storks = squadron("bomber", {0, 0, 45});
    stopped(orca, 3);
    EXPECT_EQ(storks.totalAmmo(), storks.maxAmmo()) << "bombs are for ships";
}

TEST_F(SquadronTest, HuntersGoForMissilesAndCraftBeforeTheNearerShip) {
    ShipController& raider = enemy(record("enemy_raider"), {0, 0, 20});
    FighterGroupController& gnats = squadron("basic_drone", {0, 0, 50}, Faction::Enemy);
    // Keeps the drones from acting on their own, so that they stay about where the cases below
    // expect them.
    gnats.behaviorsOff.hold(*units);
    // Spawns a fresh squadron at the origin for each case, gives the order, and after half a
    // second names the kind of its target. The group is destroyed again, so that the cases do not
    // disturb one another.
    const auto preyOf = [&](const char* kind, auto order) {
        FighterGroupController& group = squadron(kind, {});
        group.setCurrentStance(UnitStance::Aggressive);
        order(group);
        run(0.5);
        // The target is a single craft and not its group, which is why the search for a
        // FighterController tells craft apart; whatever is neither that nor the raider counts as a
        // missile.
        const SceneObject* prey = group.dogfightTarget();
        const char* found = !prey                            ? "nobody"
                            : prey == &raider.object()       ? "ship"
                            : prey->get<FighterController>() ? "craft"
                                                             : "missile";
        group.object().destroy();
        return std::string(found);
    };
    const auto wait = [](FighterGroupController&) {};
    const auto guard = [&](FighterGroupController& group) { group.guard(marker({})); };
    const auto sail = [](FighterGroupController& group) { group.moveTo({-200, 0, 0}); };
    EXPECT_EQ(preyOf("interceptor", wait), "craft");
    EXPECT_EQ(preyOf("bomber", wait), "ship");
    EXPECT_EQ(preyOf("repair_corvette", wait), "nobody");
    EXPECT_EQ(preyOf("interceptor", guard), "ship") << "craft come by themselves";
    EXPECT_EQ(preyOf("interceptor", sail), "ship") << "the craft are too far off their way";
    // It flies at a point, since there is no flagship here to aim at. The guards who chose the
    // ship a moment ago must now prefer the missile.
    WeaponSpawnController::current().spawnProjectile({.projectile = *Projectile::named("enemy_missile_fast"),
                                                      .owner = MissileOwner(Faction::Enemy, 0),
                                                      .from = {0, 0, 100},
                                                      .heading = fromAngles({0, 180, 0}),
                                                      .targetPoint = Vector3{}});
    EXPECT_EQ(preyOf("interceptor", guard), "missile");
}

TEST_F(SquadronTest, WhoeverGuardsAShipLooksAheadWithItOrAtWhatComes) {
    ShipController& orca = flagship();
    FighterGroupController& swifts = squadron("interceptor", {0, 0, 60});
    swifts.guard(orca.object());
    const auto look = [&] { return swifts.leaderFighter()->transform().forward(); };
    run(10);
    // A forward part above 0.95 means that the leader looks within about 18 degrees of the ship's
    // own heading.
    EXPECT_GT(look().z, 0.95f) << "they came from there";
    const Vector3 sign = swifts.leaderFighter()->transform().position() + swifts.wayToSign();
    EXPECT_GT(std::abs(sign.x), 5) << "it stands beside the ship, not in the middle of her";
    const int rounds = swifts.totalAmmo();
    // The three missiles come from ahead, and the guards must spend rounds on them.
    stopped(orca, 3);
    EXPECT_LT(swifts.totalAmmo(), rounds);
    // The ship's bow now points along x, and the guards have three seconds to turn with her.
    orca.transform().setRotation(fromAngles({0, 90, 0}));
    run(3);
    EXPECT_GT(look().x, 0.95f);
}

TEST_F(SquadronTest, TakesTheNearerOfShipAndSquadronAtAPoint) {
    FighterGroupController& swifts = squadron("interceptor", {0, 0, -200});
    ShipController& raider = enemy(record("enemy_raider"), {10, 0, 0});
    FighterGroupController& gnats = squadron("basic_drone", {-20, 0, 0}, Faction::Enemy);
    gnats.behaviorsOff.hold(*units);
    // From the origin the raider is 10 away and the drones 20, so the ship is taken; from x -10
    // the distances are the other way round. At (10, 0, 16) the raider is 16 away, which is beyond
    // reach.
    EXPECT_EQ(swifts.findAttackTargetAround({}), &raider.object());
    EXPECT_EQ(swifts.findAttackTargetAround({-10, 0, 0}), &gnats.object());
    EXPECT_EQ(swifts.findAttackTargetAround({10, 0, 16}), nullptr);
    // At x 2 the raider is 8 away and the drones 22, yet an order goes to the drones. Only closer
    // to the ship, as in the next check, does she win.
    EXPECT_EQ(swifts.targetOfOrder({2, 0, 0}), &gnats.object()) << "the ship is nearer, but craft are hard to hit";
    EXPECT_EQ(swifts.targetOfOrder({10, 0, 0}), &raider.object());
    // The same search works for the other side: the interceptors lie 10 from this point.
    EXPECT_EQ(gnats.findAttackTargetAround({0, 0, -190}), &swifts.object());
}

TEST_F(SquadronTest, WhenTheLastCraftIsGoneNothingOfItIsLeft) {
    flagship({0, 0, -300});
    FighterGroupController& gnats = squadron("basic_drone", {}, Faction::Enemy, 3);
    // Handles can be asked after their objects have died, which a plain reference could not.
    Handle<FighterGroupController> handle(gnats);
    Handle<FighterController> leader(*gnats.leaderFighter());
    const float points = PlayerCommand::current().supportPoints;
    leader->unit().onPureDamageReceived(999);
    run(0.1);
    // The group goes on with the two craft that are left, and one of them leads.
    EXPECT_NE(gnats.leaderFighter(), leader.get());
    EXPECT_EQ(gnats.flock.craft.size(), 2);
    // With the last craft the group itself must go, and the list of its side with it.
    for (FighterController* craft : gnats.fighters()) craft->unit().onPureDamageReceived(999);
    run(0.1);
    EXPECT_FALSE(handle);
    EXPECT_TRUE(groups.of(Faction::Enemy).empty());
    // The points are compared after three seconds and not at once, which leaves time for them to
    // be credited.
    run(3);
    EXPECT_EQ(PlayerCommand::current().supportPoints, points + 3) << "one for each craft";
}

TEST_F(SquadronTest, ACarrierThatDiesInBetweenLeavesNobodyFrozenOrImmune) {
    // Covers both times at which the deck holds the craft: in the first round the carrier dies 1.2
    // seconds into the launch, in the second as long after the order to dock.
    for (bool isLaunching : {true, false}) {
        auto& ship = ShipSpawnService::spawnUnit(Faction::Friendly, *Ship::named("friendly_carrier"), {}, {});
        // With her NPC off the carrier launches nothing by herself, so the one squadron is the one
        // ordered here.
        ship.setNpcEnabled(*units, false);
        run(0.1);
        FighterGroupController* swifts = ship.require<ShipCarrierController>().launchSquadron("interceptor");
        ASSERT_TRUE(swifts);
        run(isLaunching ? 1.2 : 6);
        if (!isLaunching) {
            ship.require<ShipCarrierController>().dockSquadron(*swifts);
            run(1.2);
        }
        // The craft share the fate of their own carrier, as long as there is an NPC to decide it.
        ship.get<NPCShipCarrierController>()->destroy();
        ship.onPureDamageReceived(99999);
        run(0.5);
        ASSERT_FALSE(swifts->fighters().empty());
        // Whatever the deck had taken over must be given back: the craft are active again, can be
        // hurt, may shoot and steer, and nothing guides them any more.
        for (FighterController* craft : swifts->fighters()) {
            EXPECT_TRUE(craft->object().active());
            EXPECT_FALSE(craft->unit().damageOff.held());
            EXPECT_FALSE(craft->unit().turretsOff.held());
            EXPECT_FALSE(craft->flightOff.held());
            EXPECT_FALSE(craft->guidance);
        }
        const Vector3 before = swifts->middle();
        // Flags alone would not prove that they are free, so the squadron also has to obey an
        // order and cover some distance.
        swifts->moveTo(before + Vector3{0, 0, 100});
        run(4);
        EXPECT_GT(distance(swifts->middle(), before), 10);
        swifts->object().destroy();
        run(5);
    }
}

TEST_F(SquadronTest, NpcCarriersKeepTheirSquadronsInTheAirAndTakeThemAlong) {
    flagship({0, 0, -150});
    auto& cradle = enemy(*Ship::named("enemy_drone_carrier"), {});
    cradle.setNpcEnabled(cradle, true);
    auto& deck = cradle.require<NPCShipCarrierController>();
    run(12);
    // Three squadrons are in the air and three remain in stock.
    EXPECT_EQ(deck.launchedSquadrons().size(), 3);
    EXPECT_EQ(deck.carrierController().squadronsRemaining, 3);
    EXPECT_EQ(groups.of(Faction::Enemy).size(), 3);
    // Changing sides and back must not refill the stock, or a captured carrier would be a source
    // of endless squadrons.
    cradle.setFaction(Faction::Friendly);
    EXPECT_EQ(deck.carrierController().squadronsRemaining, 3) << "another side brings no new ones";
    cradle.setFaction(Faction::Enemy);
    // Losing one squadron makes room for the next launch, which is still on deck when the carrier
    // dies a tenth of a second later.
    groups.of(Faction::Enemy).front()->object().destroy();
    run(0.1);
    ASSERT_TRUE(deck.launchRandomSquadron());
    run(0.1);
    cradle.onPureDamageReceived(99999);
    run(1.5);
    // The squadrons in the air die with their carrier. The one taking off was protected from
    // damage at that moment, so it survives and then loses the protection.
    ASSERT_EQ(groups.of(Faction::Enemy).size(), 1) << "nobody hurts those in the hands of the deck crew";
    EXPECT_FALSE(groups.of(Faction::Enemy).front()->leaderFighter()->unit().damageOff.held());
}

TEST_F(SquadronTest, WhoeverStaysWithAFriendFightsHisEnemies) {
    flagship({0, 0, 40});
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {});
    FighterGroupController& gnats = squadron("basic_drone", {0, 0, -30}, Faction::Enemy);
    gnats.require<NPCFighterGroupController>().setEnabled(false);
    // The order names a ship of their own side, so they do not fire on her but stay with her and
    // take on the flagship, her enemy.
    gnats.attack(hawk.object());
    run(2);
    EXPECT_EQ(gnats.dogfightTarget(), &ShipInstanceManager::flagship()->object());
}

TEST_F(SquadronTest, NobodyIsLeftBehindByACarrierThatLeaves) {
    // The using line makes sendEnemiesAway callable from the test.
    struct Script : MissionHelperController {
        using MissionHelperController::sendEnemiesAway;
    };
    flagship({0, 0, -150});
    for (bool callsThemHome : {true, false}) {
        // A handle, because the carrier may be gone by the time she is asked about.
        Handle<ShipController> cradle = enemy(*Ship::named("enemy_drone_carrier"), {});
        cradle->setNpcEnabled(*cradle, true);
        run(12);
        EXPECT_EQ(groups.of(Faction::Enemy).size(), 3);
        // In the first round the enemies are called away and the carrier is still there after
        // thirty seconds; in the second she leaves at once. Her squadrons must be gone both times.
        if (callsThemHome) Script::sendEnemiesAway();
        else ShipArrival::leaveAtOnce(*cradle);
        run(30);
        EXPECT_EQ(bool(cradle), callsThemHome) << "the one is still on its way";
        EXPECT_TRUE(groups.of(Faction::Enemy).empty());
    }
}

TEST_F(SquadronTest, GunshipsStandOffAndAddMissiles) {
    FighterGroupController& herons = squadron("gunship", {0, 0, -90});
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {});
    hawk.turretsOff.hold(*units);
    herons.attack(hawk.object());
    auto hasFired = [] { return !WeaponSpawnController::current().getAllPlayerProjectiles().empty(); };
    EXPECT_TRUE(game.runUntil(hasFired, 12));
    for (const ProjectileController* missile : WeaponSpawnController::current().getAllPlayerProjectiles())
        EXPECT_FALSE(missile->projectile.countAsCombo) << "the streak is the flagship's";
    run(3);
    for (FighterController* craft : herons.fighters()) {
        // Measured from the hull and not from the ship's middle: the gunships hold between 20 and
        // 45 away and keep their bows turned towards her.
        const float away = Hitbox::of(hawk).distanceTo(craft->transform().position());
        EXPECT_GT(away, 20);
        EXPECT_LT(away, 45);
        EXPECT_GT(dot(craft->transform().forward(), normalized(-craft->transform().position())), 0.8f);
    }
}

TEST_F(SquadronTest, GunshipsFireNoMissileAtWhomTheirGunsHaveSunk) {
    for (const char* kind : {"gunship", "gunship_elite"}) {
        // A single hit point lets the guns win quickly, before a missile has left.
        ShipController& raider = enemy(record("enemy_raider", 1), {});
        FighterGroupController& herons = squadron(kind, {0, 0, -60});
        for (FighterController* craft : herons.fighters()) craft->gun().turret.accuracy = 10;
        herons.attack(raider.object());
        EXPECT_TRUE(game.runUntil([&] { return raider.isDeadOrDestroyed(); }, 12)) << kind;
        // One more second, in which a missile meant for the sunken ship would show itself.
        run(1);
        EXPECT_TRUE(WeaponSpawnController::current().getAllPlayerProjectiles().empty()) << kind;
        herons.object().destroy();
    }
}

TEST_F(SquadronTest, ShuttlesClingToAHullAndLeaveDamagedRooms) {
    FighterGroupController& magpies = squadron("shuttle", {0, 0, -70});
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {});
    hawk.turretsOff.hold(*units);
    // Repairs are held off, so that crews cannot mend rooms while the damage is being watched.
    hawk.subsystemsController()->repairOff.hold(*units);
    magpies.attack(hawk.object());
    auto& shuttle = dynamic_cast<BoardingShuttleController&>(*magpies.leaderFighter());
    ASSERT_TRUE(game.runUntil([&] { return shuttle.hasBoarded(); }, 20));
    // Boarding costs one round, and the shuttle cannot be hurt while it clings to the hull.
    EXPECT_EQ(shuttle.currentAmmo(), shuttle.maxAmmo - 1);
    EXPECT_TRUE(shuttle.unit().damageOff.held());
    int hurt = 0;
    hawk.subsystemsController()->onDamaged.subscribe(*units, [&] { ++hurt; });
    // A boarding lasts about five seconds and does its damage at the end: at 4.9 nothing is hurt
    // yet, at 5.2 the shuttle has let go and at least one room has been reported damaged.
    run(4.9);
    EXPECT_TRUE(shuttle.hasBoarded());
    EXPECT_EQ(hurt, 0);
    run(0.3);
    EXPECT_FALSE(shuttle.hasBoarded());
    EXPECT_GE(hurt, 1);
    EXPECT_TRUE(shuttle.boardingTarget() && shuttle.unit().damageOff.held()) << "until it is clear of the guns";
    // Target and protection outlast the boarding itself and must both have ended after these 2.5
    // seconds.
    run(2.5);
    EXPECT_FALSE(shuttle.boardingTarget() || shuttle.unit().damageOff.held());
}
