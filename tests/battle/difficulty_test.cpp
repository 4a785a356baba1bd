/*
 * Checks how difficulty, player level and side change the figures of units and missions. Some
 * tests scale a record directly; the others open a battle, add units and read their buffs and
 * guns. The player's level and missiles are stored in the profile and have to be set before the
 * battle opens, or before the record is scaled. Expected values are written as products of their
 * factors, so a failure shows which one moved.
 */
#include "battle/mission_difficulty_service.h"
#include "foundation/records/outlaws_session.h"
#include "ships/hull/armor_controller.h"
#include "tests/battle/mission_fixture.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

using enum MissionDifficulty;

struct Difficulty : MissionTest {
    // Works on a copy of the saved ship and stores it again; without the second step the level
    // would be lost.
    static void setPlayerLevel(int level) {
        Ship ship = PrefsService::currentPlayerShip();
        ship.display.level = level;
        PrefsService::setCurrentPlayerShip(ship);
    }
    // Refers to the common record of this ship, not to a copy, so no test may change it.
    const Ship& raider = *Ship::named("enemy_raider");
};

TEST_F(Difficulty, ScalesTheRecordsOfAMissionOnce) {
    setPlayerLevel(5);
    struct Case {
        MissionDifficulty difficulty;
        bool isApplied;
        float hull, moves, rocks, supplies;
    };
    const float usualMoves = raider.npcBehavior().maxMoveInterval;
    // At level 5 a Hard hull is 1.1 * 1.01875 = 1.120625 times the usual. Unknown is treated as
    // Hard, and without scaling every figure stays as written. On Hard the obstacles come sooner,
    // 7.5 instead of 10, and the pickups later, 15.
    for (Case c : {Case{Normal, true, 0.9f * 1.0075f, 1.9f, 10, 10}, Case{Hard, true, 1.1f * 1.01875f, 0.1f, 7.5f, 15},
                   Case{Unknown, true, 1.1f * 1.01875f, 0.1f, 7.5f, 15}, Case{Hard, false, 1, 1, 10, 10}}) {
        SCOPED_TRACE(nameOf(c.difficulty));
        Mission scaled{.applyDifficultyScaling = c.isApplied,
                       .difficulty = c.difficulty,
                       .obstacle = MissionObstacles{.startDelay = 10},
                       .pickup = MissionPickups{.startDelay = 10},
                       .enemies = {raider, raider}};
        MissionDifficultyService::applyToMission(scaled);
        // The second call must change nothing. Otherwise the Hard delay for pickups would go from
        // 15 to 22.5.
        MissionDifficultyService::applyToMission(scaled);
        EXPECT_FLOAT_EQ(scaled.enemies[1].maxHitPoints, raider.maxHitPoints * c.hull);
        EXPECT_NEAR(scaled.enemies[1].npcBehavior().maxMoveInterval, usualMoves * c.moves, 1e-3);
        EXPECT_EQ(scaled.obstacle->startDelay, c.rocks);
        EXPECT_EQ(scaled.pickup->startDelay, c.supplies);
    }
    // The mission's enemies are copies of the raider, and scaling their behaviour must not reach
    // back into the common record.
    EXPECT_EQ(raider.npcBehavior().maxMoveInterval, usualMoves);
}

TEST_F(Difficulty, EachSideGetsItsShare) {
    setPlayerLevel(10);
    struct Case {
        MissionDifficulty difficulty;
        Faction side;
        float guns, reload, damageTaken, speed;
    };
    // Level 10 adds 10 * 0.035 = 0.35 to enemy guns. On Hard this makes (1.2 + 0.35) / 1.5, about
    // 1.03, and damage taken is 0.6 * 2.5 = 1.5.
    for (Case c : {Case{Normal, Faction::Enemy, 0.9f + 0.35f, 1.2f, 1, 0.9f},
                   Case{Hard, Faction::Enemy, (1.2f + 0.35f) / 1.5f, 0.8f, 0.6f * 2.5f, 1.2f},
                   Case{Normal, Faction::Friendly, 0.6f, 4, 1, 1}, Case{Hard, Faction::Neutral, 2, 1, 1, 1}}) {
        SCOPED_TRACE(nameOf(c.difficulty) + " " + nameOf(c.side));
        mission.difficulty = c.difficulty;
        open();
        ShipController& unit = ShipSpawnService::spawnUnit(c.side, raider, {.position = {0, 0, 300}}, {});
        game.runFrames(2);
        EXPECT_FLOAT_EQ(unit.buff(BuffType::TurretDamage), c.guns);
        EXPECT_FLOAT_EQ(unit.buff(BuffType::WeaponReload), c.reload);
        EXPECT_FLOAT_EQ(unit.buff(BuffType::BaseDamageReceived), c.damageTaken);
        EXPECT_FLOAT_EQ(unit.buff(BuffType::ForwardSpeed), c.speed);
        const Turret& gun = unit.require<ShipTurretsManager>().currentTurretControllers().at(0)->turret;
        // Half the accuracy holds in every row, so it depends on neither side nor difficulty.
        EXPECT_FLOAT_EQ(gun.accuracy, Turret::named(gun.prefabName)->accuracy / 2);
        // The player's own ship gets no share, not even in the row for friendly units.
        EXPECT_EQ(units().playerShip()->buff(BuffType::TurretDamage), 1);
    }
}

TEST_F(Difficulty, InAOneShotRunLevelsArmEnemiesFasterAndNothingElseIsDifferent) {
    mission.difficulty = Hard;
    constexpr int level = 10;
    // Indexed by isOneShot: the ordinary battle first, then the one-shot run.
    std::map<BuffType, float> shares[2];
    for (bool isOneShot : {false, true}) {
        if (isOneShot) {
            PrefsService::initOneShotData();
            PrefsService::setOutlawsContext([] { return true; });
            PrefsService::updatePlayableOutlawsSession({.gameMode = OutlawsGameMode::OneShot});
        }
        setPlayerLevel(level);
        open();
        const ShipController& unit = ShipSpawnService::spawnUnit(Faction::Enemy, raider, {.position = {0, 0, 300}}, {});
        game.runFrames(2);
        for (BuffType type : {BuffType::TurretDamage, BuffType::WeaponDamage, BuffType::BaseDamageReceived})
            shares[isOneShot][type] = unit.buff(type);
    }
    // The context is set for the whole program, so it has to be put back or later tests would run
    // as outlaws.
    PrefsService::setOutlawsContext([] { return false; });
    // Dividing the two shares cancels their common factors and leaves the effect of the level:
    // 1.6375 / 1.55, about 1.056.
    EXPECT_NEAR(shares[true][BuffType::TurretDamage] / shares[false][BuffType::TurretDamage],
                (1.2f + 0.035f * 1.25f * level) / (1.2f + 0.035f * level), 0.001);
    for (BuffType type : {BuffType::WeaponDamage, BuffType::BaseDamageReceived})
        EXPECT_FLOAT_EQ(shares[true][type], shares[false][type]);
}

TEST_F(Difficulty, AUnitThatChangesSidesHasTheFiguresOfItsNewSideAlone) {
    setPlayerLevel(10);
    open();
    // Two of the figures are in the gun itself and not among the buffs, so a change of side has to
    // renew both places.
    auto figuresOf = [&](const ShipController& unit) {
        std::vector<float> figures;
        for (BuffType type :
             {BuffType::TurretDamage, BuffType::WeaponReload, BuffType::ArmorHpMax, BuffType::ForwardSpeed})
            figures.push_back(unit.buff(type));
        const Turret& gun = unit.require<ShipTurretsManager>().currentTurretControllers().at(0)->turret;
        figures.insert(figures.end(), {gun.accuracy, gun.shipMaxDamage});
        return figures;
    };
    auto spawn = [&](Faction side) -> ShipController& {
        return ShipSpawnService::spawnUnit(side, raider, {.position = {0, 0, 300}}, {});
    };
    ShipController& deserter = spawn(Faction::Enemy);
    // One unit spawned directly on each side gives the figures to compare with.
    const std::map<Faction, ShipController*> others{{Faction::Enemy, &spawn(Faction::Enemy)},
                                                    {Faction::Friendly, &spawn(Faction::Friendly)},
                                                    {Faction::Neutral, &spawn(Faction::Neutral)}};
    game.runFrames(2);
    // The unit becomes an enemy twice, once from each other side. If shares piled up instead of
    // being replaced, the later rounds would differ.
    for (Faction side : {Faction::Friendly, Faction::Enemy, Faction::Neutral, Faction::Enemy}) {
        deserter.setFaction(side);
        EXPECT_THAT(figuresOf(deserter), testing::Pointwise(testing::FloatNear(1e-3f), figuresOf(*others.at(side))))
            << nameOf(side);
    }
}

TEST_F(Difficulty, AUnitThatTheMissionHasPlacedFliesAndLoadsAsItsSideDoes) {
    mission.difficulty = Hard;
    open();
    // Set up by hand and only then added to a side, so it bypasses ShipSpawnService; its share has
    // to come from units().add.
    auto& unit = game.scene().instantiate("enemy_raider").require<ShipController>();
    unit.setup(raider);
    units().add(unit, Faction::Enemy);
    game.runFrames(2);
    EXPECT_FLOAT_EQ(unit.buff(BuffType::ForwardSpeed), 1.2f);
    EXPECT_FLOAT_EQ(unit.buff(BuffType::WeaponReload), 0.8f);
    EXPECT_FLOAT_EQ(unit.buff(BuffType::WeaponDamage), 1.2f / 1.5f);
    // Only the 2.5 applies here. The 0.6 that a spawned Hard enemy has as well is missing, just as
    // the hull keeps its factor of 1.
    EXPECT_FLOAT_EQ(unit.buff(BuffType::BaseDamageReceived), 2.5f);
    EXPECT_EQ(unit.buff(BuffType::ArmorHpMax), 1) << "its hull is as the mission made it";
}

TEST_F(Difficulty, EnemyMissilesGrowWithThePlayersAndAPlayerWithoutAnyIsNoTrouble) {
    std::vector<Projectile> missiles = PrefsService::playableProjectiles();
    // Raised before open(), because enemy missiles are matched to those the player has when they
    // are set up.
    for (Projectile& missile : missiles) missile = Projectile::getAtLevel(5, missile);
    PrefsService::updateInPlayableProjectiles(missiles);
    mission.difficulty = Hard;
    mission.enemies = {*Ship::named("enemy_msl_raider")};
    open();
    game.runFrames(2);
    ShipController& enemy = *units().activeEnemyShips().at(0);
    EXPECT_EQ(enemy.ship.maxHitPoints, mission.enemies[0].maxHitPoints)
        << "those who are there from the start come as written";
    const Projectile& missile = enemy.require<BaseWeaponController>().magazines.at(0).projectile;
    const Projectile& kind = *Projectile::named(missile.prefabName);
    // With the player's missiles at level 5 the enemy's gain three levels. They do more damage,
    // but the time to reload stays as in the record.
    EXPECT_EQ(missile.display.level, kind.display.level + 3);
    EXPECT_GT(missile.maxDamage, kind.maxDamage);
    EXPECT_EQ(missile.reloadTime, kind.reloadTime);

    // With no ammunition there is no missile level to go by. Spawning must still work and give a
    // usable hull factor, about 1.2.
    units().playerShip()->ship.ammoLoadout = {};
    EXPECT_NEAR(ShipSpawnService::spawnUnit(Faction::Enemy, raider, {}, {}).buff(BuffType::ArmorHpMax), 1.2f, 0.02f);
}

TEST_F(Difficulty, HoweverLongARunLastsArmourLetsSomethingThrough) {
    Ship ship = raider;
    // Thirty sectors on Hard make the hull four times as strong.
    MissionDifficultyService::applyThreat(ship, {.gameMode = OutlawsGameMode::Hard, .totalSectors = 30});
    EXPECT_FLOAT_EQ(ship.maxHitPoints, 4 * raider.maxHitPoints);
    std::vector<Projectile> missiles = PrefsService::playableProjectiles();
    // Missiles at their highest level and a player at level 50 push the enemy's armour as far as
    // it goes; its resistance still has to stay below 0.99, so some damage always gets through.
    for (Projectile& missile : missiles) missile = Projectile::getAtLevel(missile.upgrade.maxLevel, missile);
    PrefsService::updateInPlayableProjectiles(missiles);
    setPlayerLevel(50);
    mission.difficulty = Hard;
    open();
    EXPECT_LT(ShipSpawnService::spawnUnit(Faction::Enemy, ship, {}, {}).armorController()->resistance(), 0.99f);
}
