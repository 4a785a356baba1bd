/*
 * Checks modules that work without a key: perks that answer to marks, shots, wounds or nearby
 * ships, and those that veterans gain. Ships are spawned with a single perk and one turret that is
 * kept from firing, and the tests raise the turret's hit event themselves, so the number of hits
 * is exact. Strength is read from the buffs and marks on the ships, or from the hit points they
 * lose.
 */
#include "abilities/modules/ability_controller.h"
#include "abilities/modules/ship_abilities_manager.h"
#include "combat/battle_news.h"
#include "engine/math/random.h"
#include "ships/conditions/ship_veterancy_controller.h"
#include "ships/conditions/status_effect_mark_controller.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

/// Ships with perks, far from each other unless a test says so.
struct PerksTest : WeaponsTest {
    // The turret is held silent but stays aboard, because gun() needs it to report hits. Two
    // frames pass before the ship is handed out, so that its modules and turrets are in place.
    ShipController& with(const std::string& perk, Vector3 place, Faction side = Faction::Friendly) {
        Ship ship = record("enemy_raider");
        ship.abilityLoadout = {{.prefabName = perk}};
        ship.turretLoadout = {{.prefabName = "player_turret_gatling"}};
        ShipController& unit = ShipSpawnService::spawnUnit(side, ship, {.position = place}, {});
        unit.turretsOff.hold(unit);
        game.runFrames(2);
        return unit;
    }
    static int marks(const ShipController& unit, MarkKind kind) {
        return int(StatusEffectMarkController::getExistingMarks(unit.object(), kind).size());
    }
    // Works only for ships with a turret, as with() makes them; at() throws for the others.
    static TurretController& gun(ShipController& unit) {
        return *unit.require<ShipTurretsManager>().currentTurretControllers().at(0);
    }
};

TEST_F(PerksTest, AnAuraGrowsMarkByMarkAndGoesWithThem) {
    ShipController &friendly = unit(Faction::Friendly, {30, 0, 0}), &enemyShip = unit(Faction::Enemy, {-30, 0, 0});
    ShipController& lamp = with("ability_perk_aura", {});
    game.runFrames(20);
    // A mark is added about every 150 frames, up to three: the last round repeats the 3 to show
    // the limit. Three marks give friends 1.09 and enemies 0.91.
    for (int count : {1, 2, 3, 3}) {
        EXPECT_EQ(marks(friendly, MarkKind::FactionBuff), count);
        EXPECT_EQ(marks(enemyShip, MarkKind::FactionDebuff), count);
        EXPECT_NEAR(friendly.buff(BuffType::TurretDamage), 1 + 0.03f * float(count), 1e-5f);
        EXPECT_NEAR(enemyShip.buff(BuffType::TurretDamage), 1 - 0.03f * float(count), 1e-5f);
        game.runFrames(150);
    }
    EXPECT_EQ(marks(lamp, MarkKind::FactionBuff), 3) << "its own as well";
    lamp.transform().setPosition(aside);
    // The marks are not taken away at once but run out, and the buffs with them.
    game.runFrames(8 * 60);
    EXPECT_FLOAT_EQ(friendly.buff(BuffType::TurretDamage), 1);
    EXPECT_FLOAT_EQ(enemyShip.buff(BuffType::TurretDamage), 1);
}

TEST_F(PerksTest, EachShipThatWasHitMakesABrawlerStronger) {
    ShipController& brawler = with("ability_perk_close", {});
    std::vector<ShipController*> enemies;
    // Five enemies, one more than count, so the bonus must stop at 1 + 4 * 0.06 = 1.24.
    for (float x : {-20.f, -10.f, 0.f, 10.f, 20.f}) enemies.push_back(&unit(Faction::Enemy, {x * 10, 0, 100}));
    for (ShipController* enemy : enemies) gun(brawler).onFiredAtShip.raise(*enemy);
    game.runFrames(70);
    EXPECT_NEAR(brawler.buff(BuffType::WeaponDamage), 1 + 4 * 0.06f, 1e-5f) << "four count";
    EXPECT_EQ(marks(*enemies[0], MarkKind::MultiAttack), 1);
    game.runFrames(7 * 60);
    EXPECT_FLOAT_EQ(brawler.buff(BuffType::WeaponDamage), 1);

    ShipController& near = unit(Faction::Enemy, {0, 0, -30});
    // Gives what a single reported hit costs the ship, by comparing its losses before and after.
    auto bonus = [&] {
        const float before = lost(near);
        gun(brawler).onFiredAtShip.raise(near);
        game.runFrames(60);
        return lost(near) - before;
    };
    const float usual = bonus();
    StatBuff stronger(brawler.buffController(), BuffType::TurretDamage);
    // Adds 1 to a buff of 1, which doubles turret damage; the extra damage of the perk has to
    // double with it.
    stronger.set(1);
    EXPECT_GT(usual, 0);
    EXPECT_NEAR(bonus(), 2 * usual, 0.01f);
}

TEST_F(PerksTest, WhatHurtsAMarkedShipRebounds) {
    ShipController& shooter = with("ability_perk_ricochet", {});
    ShipController& prey = unit(Faction::Enemy, {0, 0, 100});
    // Five hits leave only three marks, the most that a ship can carry of this kind.
    for (int i = 0; i < 5; ++i) gun(shooter).onFiredAtShip.raise(prey);
    EXPECT_EQ(marks(prey, MarkKind::Ricochet), 3);
    const float before = prey.currentHitPoints();
    // The next random number is fixed, so that the rebound does not depend on luck.
    Random::script({0.01});
    prey.receive({.roll = {100}, .position = prey.transform().position()});
    game.runFrames(60);
    // The blow itself takes 100 and each of the three marks another 40, 220 in all.
    EXPECT_NEAR(before - prey.currentHitPoints(), 100 + 3 * 40, 0.5f);

    int numbers = 0;
    Scope ear;
    BattleNews::current().onDamageNumber.subscribe(ear, [&](const BattleNews::Hit&) { ++numbers; });
    Random::script({0.01});
    prey.receive({.roll = {100}, .position = prey.transform().position()});
    // The rebounds come later than the blow, so a hold set right after it stops them, and only the
    // number of the blow is shown.
    prey.damageOff.hold(ear);
    game.runFrames(60);
    EXPECT_EQ(numbers, 1) << "from then on nothing could hurt it";

    ShipController& ally = unit(Faction::Friendly, {0, 0, -100});
    gun(shooter).onFiredAtShip.raise(ally);
    EXPECT_EQ(marks(ally, MarkKind::Ricochet), 0) << "it was mended";
}

TEST_F(PerksTest, ABerserkerGrowsWithItsWounds) {
    ShipController& berserker = with("ability_perk_berserk", {});
    EXPECT_FLOAT_EQ(berserker.buff(BuffType::TurretDamage), 1);
    // The missing part counts in whole percent, and halves go to the even number: 12.5 becomes 12
    // and 37.5 becomes 38. With 0.12 missing, damage is 1 + 0.6 * 0.12 = 1.072.
    for (auto [left, missing] : {std::pair(0.5f, 0.5f), {0.875f, 0.12f}, {0.625f, 0.38f}}) {
        berserker.setHitPoints(berserker.ship.getMaxHp() * left);
        EXPECT_NEAR(berserker.buff(BuffType::TurretDamage), 1 + 0.6f * missing, 1e-5f) << left;
        EXPECT_NEAR(berserker.buff(BuffType::BaseDamageReceived), 1 - 0.35f * missing, 1e-5f) << left;
    }
}

TEST_F(PerksTest, ABerserkersCrewMayDriveARoomThroughAWholeBattle) {
    constexpr int fourMinutes = 4 * 60 * 60;
    ShipController& berserker = with("ability_perk_berserk", {});
    berserker.subsystemsController()->focus(SubsystemType::Engines);
    game.runFrames(fourMinutes);
    // Driving a room costs the hull something only when there is an enemy, so the first four
    // minutes must be free.
    EXPECT_EQ(lost(berserker), 0) << "nobody is there to fight";
    unit(Faction::Enemy, otherSide);
    game.runFrames(fourMinutes);
    EXPECT_GT(lost(berserker), 0);
    // The price has a limit, too: less than a quarter of the hull in four minutes of battle.
    EXPECT_LT(lost(berserker), berserker.ship.getMaxHp() / 4);
}

TEST_F(PerksTest, VeteransBringModulesOfTheirOwn) {
    ShipController& raider = unit(Faction::Enemy, {});
    game.runFrames(2);
    // Lists the modules in their order and checks on the way that they work by themselves and for
    // free.
    auto names = [&] {
        std::vector<std::string> list;
        for (auto* module : raider.get<ShipAbilitiesManager>()->modules()) {
            list.push_back(module->object().name);
            EXPECT_TRUE(module->isAutoUse && module->apCost() == 0);
        }
        return list;
    };
    using List = std::vector<std::string>;
    EXPECT_EQ(names(), List{});
    raider.veterancyController()->setVeterancy(Veterancy::Seasoned);
    EXPECT_EQ(names(), List{"[V]ability_armor"});
    raider.veterancyController()->setVeterancy(Veterancy::Ace);
    // The parentheses keep the macro from taking the comma between the names for one between its
    // arguments.
    EXPECT_EQ(names(), (List{"[V]ability_armor", "[V]ability_turret_burst"}));
    // Going down in rank takes the modules away again, both at once.
    raider.veterancyController()->setVeterancy(Veterancy::Rookie);
    EXPECT_EQ(names(), List{});
}
