/*
 * Strikes ships with shots, rams, blasts and rocks and checks what each costs them, how they end,
 * and what damage to their rooms does. A test usually alters a ship record, spawns it through
 * enemy or player, then calls a damage handler directly or lets frames run. The outcome is read
 * from the returned damage, the hit points, the events and the counters in tracking. Armour, hit
 * points and counters carry over from one hit to the next, so the order of calls is often part of
 * what is expected. Game time advances by frames, sixty to the second.
 */
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "ships/hull/obstacle_controller.h"
#include "tests/ships/battle_fixture.h"

using DamageType = ShipDamageResult::DamageType;

// The resistance that counts is the ship's 0.4 times one minus the penetration. A penetration of
// 0.5 leaves 0.2, so 80 of 100 get through; one of -1 doubles it to 0.8, and only 20 do.
TEST_F(BattleTest, ArmourTakesItsPartWhileItHolds) {
    Ship ship = record("enemy_raider");
    ship.armorDamageResistance = 0.4f;
    ship.armorMaxHpForward = 30;
    Vector3 ahead{0, 0, 5};
    struct Case {
        float penetration, armorDamage, share, taken;
        bool isReduced;
    };
    auto& unit = enemy(ship);
    game.runFrames(1);
    bool wasReduced = false;
    unit.onDamageReceived.subscribe(unit, [&](const ShipDamageResult& result) { wasReduced = result.isReduced; });
    // The order matters, since all five shots strike the same forward armour. The fourth uses up
    // its 30 points and is still reduced to 60; the fifth finds nothing left and takes the full
    // 100. In the third, a share of 0.5 halves the roll before armour: 100 * 0.5 * 0.6 = 30.
    for (const Case& c : {Case{0.5f, 0, 1, 80, true},
                          {-1, 0, 1, 20, true},
                          {0, 0, 0.5f, 30, true},
                          {0, 30, 1, 60, true},
                          {0, 10, 1, 100, false}}) {
        float taken = hit(unit, {.type = DamageType::Turret,
                                 .roll = {100},
                                 .position = ahead,
                                 .armorPenetration = c.penetration,
                                 .armorDamage = c.armorDamage,
                                 .share = c.share});
        EXPECT_NEAR(taken, c.taken, 0.01f) << "penetration " << c.penetration;
        EXPECT_EQ(wasReduced, c.isReduced) << "penetration " << c.penetration;
    }
}

// Differs from a turret shot, which is still reduced when it uses up the armour. The first missile
// leaves 10 of 30 points and costs 60; the second needs only those 10 to break through and costs
// the whole 100.
TEST_F(BattleTest, AMissileThatBreaksTheArmourHurtsInFull) {
    Ship ship = record("enemy_raider");
    ship.armorDamageResistance = 0.4f;
    ship.armorMaxHpForward = 30;
    auto& unit = enemy(ship);
    game.runFrames(1);
    Damage missile{.type = DamageType::Projectile,
                   .roll = {100},
                   .position = Vector3{0, 0, 5},
                   .isPlayerOwned = true,
                   .armorDamage = 20};
    EXPECT_NEAR(hit(unit, missile), 60, 0.01f);
    EXPECT_NEAR(hit(unit, missile), 100, 0.01f);
    EXPECT_EQ(tracking->session.armorsBroken, 1);
    // The full 20 of both missiles counts, although the armour had only 30 points to lose.
    EXPECT_EQ(tracking->session.armorDamageDealt, 40);
}

// A resistance of 1.8 would turn a hit of 100 into -80, which would heal the ship. The reduction
// has to stop at nothing taken, for armour and for collisions alike.
TEST_F(BattleTest, NoUpgradeTurnsAHitIntoARepair) {
    Ship ship = record("enemy_raider");
    ship.armorDamageResistance = 1.8f;
    ship.collisionDmgResist = 1.8f;
    ship.armorMaxHpForward = 30;
    auto& unit = enemy(ship);
    game.runFrames(1);
    for (DamageType type : {DamageType::Turret, DamageType::Projectile})
        EXPECT_EQ(hit(unit, {.type = type, .roll = {100}, .position = Vector3{0, 0, 5}}), 0);
    EXPECT_EQ(unit.onShipCollisionReceived(player(record("player_orca"), {99, 0, 0}), {}), 0);
}

// Doubling the resistance makes it 0.8, so a shot of 200 costs 40 and the ship with its 100 hit
// points survives. Whether it counts as a kill must be judged by the damage after armour, not by
// the roll.
TEST_F(BattleTest, BetterArmourResistsMoreComesWholeAndSavesAShipFromBeingCountedAsKilled) {
    Ship ship = record("enemy_raider", 100);
    ship.armorDamageResistance = 0.4f;
    ship.armorMaxHpForward = 30;
    auto& unit = enemy(ship);
    ArmorController& armor = *unit.armorController();
    // Empties the sector first, so that the 30 points found after the buff prove that it refills
    // the armour as well as strengthening it.
    armor.applyDamage(armor.sectors[ArmorSide::Forward], 30);
    unit.buffController()->applyBuff(BuffType::ArmorDmgResist, 2, BuffUpdateMethod::Multiply);
    EXPECT_EQ(armor.sectors[ArmorSide::Forward].currentHitPoints, 30);
    Damage shot{.roll = {200}, .position = Vector3{0, 0, 5}, .isPlayerOwned = true};
    EXPECT_NEAR(hit(unit, shot), 40, 0.01f);
    EXPECT_EQ(tracking->session.enemyShipKills, 0);
    // Damage dealt is counted before armour takes its part: 200, not the 40 that reached the hull.
    EXPECT_EQ(tracking->session.damageDealt, 200);
    armor.destroy();
    EXPECT_NEAR(hit(unit, shot), 200, 0.01f) << "a hull without any armour";
    unit.receive(shot);
    EXPECT_EQ(tracking->session.enemyShipKills, 1);
}

TEST_F(BattleTest, WhatHangsOnAShipIsNotItsHull) {
    auto& unit = enemy(record("enemy_raider"));
    // A trigger that is a child of the ship and far wider than its hull. If it counted as hull,
    // the point 30 units away would lie inside.
    auto& area = game.scene().create("area", {.parent = &unit.object()}).add<SphereCollider>();
    area.radius = 50;
    area.isTrigger = true;
    EXPECT_FALSE(unit.isPointOutsideShip({}));
    EXPECT_TRUE(unit.isPointOutsideShip({30, 0, 0}));
    // The last argument widens the hull by a margin. With 30 the point counts as near even though
    // it is 99 units up, so height plays no part.
    EXPECT_FALSE(unit.isPointOutsideShip({30, 99, 0}, 30));
}

// Losing the last hit points starts a sequence: level, fires and the hit point event come at once,
// the blast after the delay, and the end after the duration on top of that.
TEST_F(BattleTest, AShipEndsInStagesOnTheClockOfTheGame) {
    // A second enemy keeps the other from being the last one, which would leave at once without
    // going through these stages.
    enemy(record("enemy_raider"), {200, 0, 0});
    auto& unit = enemy(record("enemy_hawk"));
    game.runFrames(1);
    const double start = game.clock.gameSeconds, delay = unit.explosionDelay(), duration = unit.explosionDuration;
    std::vector<std::pair<std::string, double>> stages;
    auto note = [&](const std::string& stage) { stages.emplace_back(stage, game.clock.gameSeconds - start); };
    // The listeners are given units rather than the ship, because units is still there when the
    // ship has gone.
    unit.onDamageLevelUpdate.subscribe(*units, [&](PersistentDamageLevel level) { note(nameOf(level)); });
    unit.onHpUpdated.subscribe(*units, [&](float, float) { note("hit points"); });
    unit.onSecondaryExplosionStart.subscribe(*units, [&] { note("fires"); });
    unit.onPrimaryExplosionStart.subscribe(*units, [&] { note("blast"); });
    unit.onDestroyed.subscribe(*units, [&] { note("gone"); });
    unit.receive({.roll = {5000}});
    // A second deadly hit on a burning ship must not start the sequence anew; the comparison of
    // sizes below would show the extra stages.
    unit.receive({.roll = {5000}});
    game.runFrames(60 * 20);
    const std::vector<std::pair<std::string, double>> expected{
        {"High", 0}, {"fires", 0}, {"hit points", 0}, {"blast", delay}, {"gone", delay + duration}};
    ASSERT_EQ(stages.size(), expected.size());
    for (size_t i = 0; i < expected.size(); ++i) {
        EXPECT_EQ(stages[i].first, expected[i].first);
        EXPECT_NEAR(stages[i].second, expected[i].second, 0.04) << expected[i].first;
    }
}

TEST_F(BattleTest, HullsBlastsAndRocksGoPastArmour) {
    // It captures nothing and can still call record, so record needs no fixture object.
    auto armoured = [](const char* name, float hitPoints) {
        Ship ship = record(name, hitPoints);
        ship.armorDamageResistance = 0.5f;
        ship.collisionDmgResist = 0.2f;
        ship.armorMaxHpForward = ship.armorMaxHpBack = ship.armorMaxHpLeft = ship.armorMaxHpRight = 100;
        return ship;
    };
    mission->missionConfig.difficulty = MissionDifficulty::Normal;
    auto &ours = player(armoured("player_orca", 5000)), &theirs = enemy(armoured("enemy_raider", 2000), {99, 0, 0}),
         &other = enemy(armoured("enemy_raider", 2000), {-99, 0, 0}),
         &great = enemy(armoured("enemy_hawk", 50000), {0, 0, 600});
    auto& rock = ObstacleController::lay("asteroid_1", {0, 0, 300}, Faction::Neutral);
    auto& sent = ObstacleController::lay("asteroid_1", {0, 0, -300}, Faction::Neutral);
    rock.obstacle = sent.obstacle = {.minDamage = 100, .maxDamage = 100, .percentDmg = 0.01f};
    // Marks this rock as one that was sent at somebody. It then does its full damage to an enemy,
    // where the resting one does less.
    sent.pushed.hold(sent);
    struct Case {
        const char* what;
        float taken, expected;
    };
    // A braced list is evaluated from left to right, so these calls run in the order written and
    // the same rock really strikes a second time. No frame runs in between, so only the calls
    // themselves take hit points. A rock's first blow to the player is 100 plus one percent of the
    // full 5000, which makes 150; the second is the 50 alone. The enemy of 2000 takes 100 + 20
    // from the one that is sent.
    for (const Case& c : {Case{"rammed by an enemy", ours.onShipCollisionReceived(theirs, {}), 40},
                          {"a great ship, by a small one", great.onShipCollisionReceived(ours, {}), 120},
                          {"rammed by a friend", theirs.onShipCollisionReceived(other, {}), 1.6f},
                          {"a blast", theirs.onShipExplosionReceived(other), 500},
                          {"a blast, for the player", ours.onShipExplosionReceived(other), 100},
                          {"a rock, for an enemy", theirs.onObstacleCollisionReceived(rock, false), 70},
                          {"one that is sent", theirs.onObstacleCollisionReceived(sent), 120},
                          {"a rock", ours.onObstacleCollisionReceived(rock), 150},
                          {"the same rock again", ours.onObstacleCollisionReceived(rock), 50},
                          {"pure", ours.onPureDamageReceived(7), 7}})
        EXPECT_NEAR(c.taken, c.expected, 0.01f) << c.what;
    // Only the player's losses add up here: 40 + 100 + 150 + 50. The 7 of pure damage are left
    // out.
    EXPECT_NEAR(tracking->session.damageTaken, 340, 0.01f);
}

// A collision must draw equally many random numbers whether or not it starts a sound. Otherwise
// the sounds still playing would change everything that is rolled afterwards.
TEST_F(BattleTest, TheSameDiceRollOnWhetherOrNotACollisionIsHeard) {
    auto &ours = player(record("player_orca", 5000)), &theirs = enemy(record("enemy_raider"), {99, 0, 0});
    std::vector<float> next;
    for (bool isStillHeard : {false, true}) {
        // The first collision starts the sound, and as no frame passes it is still playing in the
        // second round.
        EXPECT_EQ(game.sound.find("Sound/ship_collision") > 0, isStillHeard);
        Random::seed(3);
        ours.onShipCollisionReceived(theirs, {});
        next.push_back(Random::real(0, 1));
    }
    EXPECT_EQ(next[0], next[1]);
}

TEST_F(BattleTest, ABlastHurtsThoseInItsRingOnce) {
    auto& doomed = enemy(record("enemy_hawk", 2000));
    // One stands with its centre exactly on the radius and is still struck, the other well beyond
    // it.
    auto &near = enemy(record("enemy_raider"), {doomed.explosionRadius, 0, 0}),
         &far = enemy(record("enemy_raider"), {60, 0, 0});
    doomed.setHitPoints(0);
    game.runFrames(30);
    EXPECT_EQ(game.scene().find("blast_ring")->require<RingRenderer>().radius, doomed.explosionRadius);
    EXPECT_EQ(near.currentHitPoints(), 1000) << "there is time to get away";
    game.runFrames(60 * 10);
    // The blast costs 500 of 1000, so a second strike by the same ring would leave nothing.
    EXPECT_EQ(near.currentHitPoints(), 500);
    EXPECT_EQ(far.currentHitPoints(), 1000);
    EXPECT_FALSE(game.scene().find("blast_ring"));
}

TEST_F(BattleTest, OneBlowTakesNoMoreThanItMay) {
    auto& unit = enemy(record("enemy_raider"));
    unit.maxSingleDmg = 100;
    EXPECT_EQ(hit(unit, {.roll = {250}}), 100);
    unit.onPureDamageReceived(-250);
    // From 1000 the capped hit leaves 900, and 250 more make 1150. Healing thus passes both the
    // limit of 100 for one blow and the hit points the ship began with.
    EXPECT_EQ(unit.currentHitPoints(), 1150) << "healing has no limit";
    Hold unharmed(unit.damageOff);
    EXPECT_EQ(hit(unit, {.roll = {50}}), 0);
}

TEST_F(BattleTest, WhoeverAStoryKeepsAfloatIsNoKill) {
    auto& unit = enemy(record("enemy_raider"));
    const Damage deadly{.roll = {5000}, .isPlayerOwned = true};
    {
        // While this is held, deadly damage stops at one hit point and no kill is counted. The
        // braces end the hold, so the same shot afterwards sinks the ship.
        Hold afloat(unit.sinkingOff);
        for (int shot = 0; shot < 3; ++shot) unit.receive(deadly);
        EXPECT_EQ(unit.currentHitPoints(), 1);
        EXPECT_EQ(tracking->session.enemyShipKills, 0);
    }
    unit.receive(deadly);
    EXPECT_EQ(tracking->session.enemyShipKills, 1);
}

TEST_F(BattleTest, ShowsHowBadlyItIsHurt) {
    auto& unit = enemy(record("enemy_raider", 100));
    using enum PersistentDamageLevel;
    // Both borders belong to the lower level: 60 of 100 is already Low, and 25 is not yet High.
    for (auto [hitPoints, level] : {std::pair{61.f, None}, {60.f, Low}, {25.f, Low}, {24.f, High}}) {
        unit.setHitPoints(hitPoints);
        EXPECT_EQ(unit.currentDamageLevel(), level) << hitPoints;
    }
}

TEST_F(BattleTest, TheLastShipLeavesAtOnceAndEarlierOnesAfterTheirExplosion) {
    auto &first = enemy(record("enemy_raider")), &last = enemy(record("enemy_raider"), {50, 0, 0});
    int decisive = 0, gone = 0, killsAtTheEnd = 0;
    // Each call overwrites the number of kills, so what remains is what the last call saw. It is 1
    // only if the tracking has counted the kill before this event goes out.
    units->onDecisiveLoss.subscribe(*units, [&] {
        ++decisive;
        killsAtTheEnd = tracking->session.enemyShipKills;
    });
    first.onDestroyed.subscribe(*units, [&] { ++gone; });
    first.movementController()->moveTo({0, 0, 300});
    game.runFrames(60);
    Vector3 struckAt = first.transform().position();
    first.receive({.roll = {5000}});
    game.runFrames(20);
    EXPECT_GT(distance(first.transform().position(), struckAt), 1) << "it glides on while it burns";
    // Further damage to a burning ship must neither end it early nor take it out of the count.
    first.onPureDamageReceived(10);
    EXPECT_EQ(units->enemyInstanceCount(), 2) << "it still burns";
    EXPECT_FALSE(units->activeEnemyShips().empty());
    EXPECT_TRUE(game.runUntil([&] { return units->enemyInstanceCount() == 1; }, 30));
    EXPECT_EQ(gone, 1);
    last.receive({.roll = {5000}, .isPlayerOwned = true});
    EXPECT_EQ(units->enemyInstanceCount(), 0);
    EXPECT_EQ(decisive, 2);
    EXPECT_EQ(killsAtTheEnd, 1) << "the results know of the last kill; the other was not the player's";
    game.runFrames(60 * 20);
    EXPECT_EQ(game.scene().all<ShipController>().size(), 0u);
}

TEST_F(BattleTest, AWreckLeavesAlsoWhenItIsHidden) {
    enemy(record("enemy_raider"), {200, 0, 0});
    // A handle, not a reference, because it turns false when the ship is gone and can still be
    // asked then.
    Handle<ShipController> wreck = enemy(record("enemy_raider"));
    wreck->setHitPoints(0);
    game.runFrames(10);
    // The end of a wreck has to run on although its object is inactive, or it would be counted
    // among the enemies for good.
    wreck->object().setActive(false);
    game.runFrames(60 * 10);
    EXPECT_FALSE(wreck);
    EXPECT_EQ(units->enemyInstanceCount(), 1);
}

TEST_F(BattleTest, AUnitWithoutAnExplosionBreaksAtOnceAndHurtsNobody) {
    auto& beside = enemy(record("enemy_raider"), {12, 0, 0});
    Handle<ShipController> unit = enemy(record("enemy_hawk"));
    int blasts = 0;
    unit->onPrimaryExplosionStart.subscribe(*units, [&] { ++blasts; });
    // Without an effect there is nothing to wait for: the blast event still comes once, the ship
    // is gone within three frames, and the neighbour 12 units away loses nothing.
    unit->explosionEffect.clear();
    unit->setHitPoints(0);
    game.runFrames(3);
    EXPECT_EQ(blasts, 1);
    EXPECT_FALSE(unit);
    EXPECT_EQ(units->enemyInstanceCount(), 1);
    EXPECT_TRUE(game.scene().find("wreckage"));
    EXPECT_EQ(beside.currentHitPoints(), 1000);
}

TEST_F(BattleTest, EveryUnitCanFlyAndGoUpAndLeavesNothingButWreckage) {
    int count = 0;
    for (const std::string& name : game.templates.names()) {
        const Ship* ship = Ship::named(name);
        if (!ship) continue;
        // Lays the units out on a grid of eight columns, 90 units apart. The row relies on
        // whole-number division: unit 10 is in column 2 and row 1, at x -180 and z -270.
        auto& unit = enemy(*ship, {float(count % 8 - 4) * 90, 0, float(count / 8 - 4) * 90});
        if (auto* pilot = unit.movementController()) pilot->moveTo({});
        unit.ship.escapePodChance = 0;
        // The short wait lets the unit set off first, so it is destroyed in flight.
        after(unit, 0.2, [&unit] { unit.setHitPoints(0); });
        ++count;
    }
    // Guards against a loop that found no ships and would let the rest pass without testing
    // anything.
    EXPECT_GT(count, 50);
    game.runFrames(60 * 8);
    EXPECT_EQ(game.scene().all<ShipController>().size(), 0u);
    for (auto* piece : game.scene().all<ModelRenderer>()) EXPECT_NO_THROW(piece->shape()) << piece->model;
}

TEST_F(BattleTest, LeavingABattleKillsNobody) {
    auto& unit = enemy(record("enemy_raider"));
    // Static, so that the listener needs no capture and would still find the number if it were
    // called after the test body has ended. It keeps its value between runs, hence the reset.
    static int told;
    told = 0;
    unit.onDestroyed.subscribe(*units, [] { ++told; });
    game.templates.add("next", "{}");
    game.scenes.change("next");
    game.runFrames(2);
    EXPECT_EQ(told, 0);
}

TEST_F(BattleTest, DamagedRoomsImpairTheShipUntilTheyAreMended) {
    Ship ship = record("enemy_raider");
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}};
    ship.subsystemsRepair = 0.05f;
    auto& unit = enemy(ship);
    auto& systems = *unit.subsystemsController();
    systems.applySubsystemDamages({{SubsystemType::Engines, 50}});
    EXPECT_EQ(systems.state(SubsystemType::Engines), SubsystemState::Damaged);
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 6.5f, 0.01f);
    systems.applySubsystemDamages({{SubsystemType::Engines, 50}});
    EXPECT_EQ(systems.state(SubsystemType::Engines), SubsystemState::Broken);
    EXPECT_TRUE(unit.steeringOff.held());
    // A broken room stops the steering, but the slowdown to 6.5 of a damaged one is lifted at the
    // same time.
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 10, 0.01f) << "it is one trouble at a time";
    // Each repair gives 5 of 100 points. The first comes at once and the others a second apart, so
    // five fit into a little over four seconds and bring the room to 25.
    game.runFrames(60 * 4 + 3);
    EXPECT_EQ(systems.state(SubsystemType::Engines), SubsystemState::Damaged) << "five repairs make 25 %";
    EXPECT_FALSE(unit.steeringOff.held());
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 6.5f, 0.01f);
    systems.applySubsystemDamages({{SubsystemType::Engines, 20}});
    // The room falls from 25 to 5 and is brought back to 25 by negative damage. The ship's own
    // repairs left it impaired at that value; help from outside does not.
    systems.applySubsystemDamages({{SubsystemType::Engines, -20}});
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 10, 0.01f) << "help from outside takes the trouble away";
}

TEST_F(BattleTest, ADrivenRoomStaysSoUntilTheCrewIsSentElsewhere) {
    Ship ship = record("player_orca");
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}, {SubsystemType::Weapons, 100}};
    ship.subsystemsBoost = 1;
    // Without repairs the 10 points of damage below stay, so the boost is shown to last in a room
    // that is not whole.
    ship.subsystemsRepair = 0;
    auto& unit = player(ship);
    game.runFrames(1);
    auto& systems = *unit.subsystemsController();
    systems.focus(SubsystemType::Engines);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1.2275f, 0.001f);
    systems.applySubsystemDamages({{SubsystemType::Engines, 10}});
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1.2275f, 0.001f);
    systems.focus(SubsystemType::Weapons);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1, 0.001f);
    EXPECT_NEAR(unit.buff(BuffType::WeaponReload), 0.65f, 0.001f);
    EXPECT_NEAR(unit.buff(BuffType::TurretDamage), 1.1f, 0.001f);
    // The record gave the ship no reactor, so it gets its hit points here before the crew can be
    // sent there.
    systems.setSubsystemHp({{SubsystemType::Reactor, 10}});
    systems.focus(SubsystemType::Reactor);
    EXPECT_NEAR(unit.buff(BuffType::ApRegen), 1.4f, 0.001f);
    EXPECT_NEAR(unit.buff(BuffType::AbilityCooldown), 1.25f, 0.001f) << "modules run hot";
}

TEST_F(BattleTest, TheSpareCrewAndBuffsMendFasterUnlessRepairsAreForbidden) {
    using enum SubsystemType;
    Ship ship = record("enemy_raider");
    ship.subsystemsBaseMaxHp = {{Engines, 100}, {Weapons, 100}};
    ship.subsystemsRepair = 0.05f;
    auto& unit = enemy(ship);
    auto& systems = *unit.subsystemsController();
    systems.applySubsystemDamages({{Engines, 100}, {Weapons, 100}});
    systems.focus(Weapons);
    unit.buffController()->applyBuff(BuffType::SubsystemRepair, 3, BuffUpdateMethod::Multiply);
    game.runFrames(30);
    // By now one repair has been made, and the hold keeps out those of the next three seconds. A
    // repair of 5 is tripled by the buff to 15 for the engines and doubled again to 30 for the
    // weapons, where the crew is.
    Hold forbidden(systems.repairOff);
    game.runFrames(60 * 3);
    EXPECT_NEAR(systems.of(Engines).current, 15, 0.01f);
    EXPECT_NEAR(systems.of(Weapons).current, 30, 0.01f);
    unit.setup(ship);
    EXPECT_FALSE(unit.has(StatusEffect::DisableMovement) || unit.has(StatusEffect::ImpairWeapons))
        << "set up anew, it is whole";
}
