#include "tests/ships/battle_fixture.h"

using DamageType = ShipDamageResult::DamageType;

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
    for (const Case& c :
         {Case{0.5f, 0, 1, 80, true}, {-1, 0, 1, 20, true}, {0, 0, 0.5f, 30, true}, {0, 30, 1, 60, true}, {0, 10, 1, 100, false}}) {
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

TEST_F(BattleTest, AMissileThatBreaksTheArmourHurtsInFull) {
    Ship ship = record("enemy_raider");
    ship.armorDamageResistance = 0.4f;
    ship.armorMaxHpForward = 30;
    auto& unit = enemy(ship);
    game.runFrames(1);
    Damage missile{.type = DamageType::Projectile, .roll = {100}, .position = Vector3{0, 0, 5}, .isPlayerOwned = true, .armorDamage = 20};
    EXPECT_NEAR(hit(unit, missile), 60, 0.01f);
    EXPECT_NEAR(hit(unit, missile), 100, 0.01f);
    EXPECT_EQ(tracking->session.armorsBroken, 1);
    EXPECT_EQ(tracking->session.armorDamageDealt, 40);
}

TEST_F(BattleTest, NoUpgradeTurnsAHitIntoARepair) {
    Ship ship = record("enemy_raider");
    ship.armorDamageResistance = 1.8f;
    ship.armorMaxHpForward = 30;
    auto& unit = enemy(ship);
    game.runFrames(1);
    EXPECT_EQ(hit(unit, {.roll = {100}, .position = Vector3{0, 0, 5}}), 0);
}

TEST_F(BattleTest, OneBlowTakesNoMoreThanItMay) {
    auto& unit = enemy(record("enemy_raider"));
    unit.maxSingleDmg = 100;
    EXPECT_EQ(hit(unit, {.roll = {250}}), 100);
    unit.onPureDamageReceived(-250);
    EXPECT_EQ(unit.currentHitPoints(), 1150) << "healing has no limit";
    Hold unharmed(unit.damageOff);
    EXPECT_EQ(hit(unit, {.roll = {50}}), 0);
}

TEST_F(BattleTest, ShowsHowBadlyItIsHurt) {
    auto& unit = enemy(record("enemy_raider", 100));
    using enum PersistentDamageLevel;
    for (auto [hitPoints, level] : {std::pair{61.f, None}, {60.f, Low}, {25.f, Low}, {24.f, High}}) {
        unit.setHitPoints(hitPoints);
        EXPECT_EQ(unit.currentDamageLevel(), level) << hitPoints;
    }
}

TEST_F(BattleTest, TheLastShipLeavesAtOnceAndEarlierOnesAfterTheirExplosion) {
    auto &first = enemy(record("enemy_raider")), &last = enemy(record("enemy_raider"), {50, 0, 0});
    int decisive = 0, gone = 0, killsAtTheEnd = 0;
    units->onDecisiveLoss.subscribe(*units, [&] { ++decisive, killsAtTheEnd = tracking->session.enemyShipKills; });
    first.onDestroyed.subscribe(*units, [&] { ++gone; });
    first.movementController()->moveTo({0, 0, 300});
    game.runFrames(60);
    Vector3 struckAt = first.transform().position();
    first.receive({.roll = {5000}});
    game.runFrames(20);
    EXPECT_GT(distance(first.transform().position(), struckAt), 1) << "it glides on while it burns";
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

TEST_F(BattleTest, LeavingABattleKillsNobody) {
    auto& unit = enemy(record("enemy_raider"));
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
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 10, 0.01f) << "it is one trouble at a time";
    game.runFrames(60 * 4 + 3);
    EXPECT_EQ(systems.state(SubsystemType::Engines), SubsystemState::Damaged) << "five repairs make 25 %";
    EXPECT_FALSE(unit.steeringOff.held());
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 6.5f, 0.01f);
    systems.applySubsystemDamages({{SubsystemType::Engines, 20}});
    systems.applySubsystemDamages({{SubsystemType::Engines, -20}});
    EXPECT_NEAR(unit.movementController()->maxSpeed(), 10, 0.01f) << "help from outside takes the trouble away";
}

TEST_F(BattleTest, ADrivenRoomStaysSoUntilTheCrewIsSentElsewhere) {
    Ship ship = record("player_orca");
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}, {SubsystemType::Weapons, 100}};
    ship.subsystemsBoost = 1, ship.subsystemsRepair = 0;
    auto& unit = player(ship);
    game.runFrames(1);
    auto& systems = *unit.subsystemsController();
    systems.focus(SubsystemType::Engines);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1.2275f, 0.001f);
    systems.applySubsystemDamages({{SubsystemType::Engines, 10}});
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1.2275f, 0.001f);
    systems.focus(SubsystemType::Weapons);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1, 0.001f);
}
