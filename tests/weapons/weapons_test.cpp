#include "tests/ships/battle_fixture.h"
#include "weapons/projectile_controller.h"
#include "weapons/ship_turrets_manager.h"
#include "weapons/ship_weapon_controller.h"
#include "weapons/turret_controller.h"

struct WeaponsTest : BattleTest {
    static Ship armed(const std::string& prefabName, const std::string& turret, float hitPoints = 1000) {
        Ship ship = record(prefabName, hitPoints);
        ship.turretLoadout = {{.prefabName = turret}};
        return ship;
    }
    static Projectile missile() {
        return {.prefabName = "enemy_missile_standard",
                .initialSpeed = 20,
                .maxSpeed = 40,
                .turnSpeed = 3,
                .acceleration = 10,
                .maxLifeTime = 10,
                .minDamage = 100,
                .maxDamage = 100,
                .maxHitPoints = 20,
                .explosionRadius = 3};
    }
};

TEST_F(WeaponsTest, GunsFindEnemiesBeforeThemAndWearThemDown) {
    auto &gunner = enemy(armed("enemy_raider", "enemy_turret_gatling")), &friendOfIt = enemy(record("enemy_raider"), {8, 0, 40});
    auto& prey = player(record("player_orca"), {-5, 0, 50});
    game.runFrames(60 * 5);
    EXPECT_LT(prey.currentHitPoints(), 1000);
    EXPECT_EQ(friendOfIt.currentHitPoints(), 1000);
    auto guns = gunner.get<ShipTurretsManager>()->turrets();
    ASSERT_EQ(guns.size(), 1u);
    EXPECT_EQ(guns[0]->currentTarget(), &prey.object());

    float before = prey.currentHitPoints();
    Hold jammed(gunner.turretsOff);
    game.runFrames(60);
    before = prey.currentHitPoints();
    game.runFrames(60 * 3);
    EXPECT_EQ(prey.currentHitPoints(), before);
}

TEST_F(WeaponsTest, AccuracyLessEvasionDecides) {
    auto& gunner = enemy(armed("enemy_raider", "enemy_turret_gatling"));
    game.runFrames(1);
    TurretController& gun = *gunner.get<ShipTurretsManager>()->turrets().at(0);
    gun.turret.accuracy = 0.8f;
    for (auto [evasion, chance] : {std::pair{0.f, 0.8f}, {0.5f, 0.3f}, {0.9f, 0.f}})
        EXPECT_NEAR(gun.chanceToHit(evasion), chance, 0.0001f) << evasion;
}

TEST_F(WeaponsTest, MissilesComeRoundToTheirPointAndSpareTheirOwnShip) {
    auto &launcher = enemy(record("enemy_raider")), &beside = enemy(record("enemy_raider"), {30, 0, 0});
    auto& prey = player(record("player_orca"), {0, 0, 80});
    ProjectileController::launch(
        {.record = missile(), .owner = launcher, .from = {0, 0, 10}, .heading = looking({1, 0, 0.3f}), .target = {0, 0, 80}});
    game.runFrames(60 * 8);
    EXPECT_EQ(prey.currentHitPoints(), 900);
    EXPECT_EQ(launcher.currentHitPoints(), 1000);
    EXPECT_EQ(beside.currentHitPoints(), 1000);
    EXPECT_EQ(game.scene().all<ProjectileController>().size(), 0u);
}

TEST_F(WeaponsTest, AMissileThatIsShotDownHurtsNobody) {
    auto& prey = player(record("player_orca"), {0, 0, 5});
    auto& flying = ProjectileController::launch({.record = missile(), .from = {0, 0, 0}, .target = {0, 0, 5}});
    flying.receiveDamage(15);
    EXPECT_FALSE(flying.isDeadOrDestroyed());
    flying.receiveDamage(15);
    EXPECT_TRUE(flying.isDeadOrDestroyed());
    game.runFrames(30);
    EXPECT_EQ(prey.currentHitPoints(), 1000);
}

TEST_F(WeaponsTest, MagazinesFillWhileThereIsEnoughForAWholeOne) {
    Ship ship = record("player_orca");
    ship.ammoLoadout = {{"player_missile_standard", {.ammoCount = 10}}};
    auto& unit = player(ship);
    auto& weapons = *unit.get<ShipWeaponController>();
    game.runFrames(1);
    WeaponMagazine& magazine = weapons.magazines.at(0);
    magazine.record.maxMagazineSizeF = 4, magazine.record.reloadTime = 1, magazine.loaded = 4;
    EXPECT_EQ(weapons.fire({0, 0, 2}), nullptr) << "nobody fires at himself";
    game.runFrames(20);
    EXPECT_NE(weapons.fire({0, 0, 100}), nullptr);
    EXPECT_EQ(weapons.fire({0, 0, 100}), nullptr) << "too soon";
    EXPECT_EQ(magazine.loaded, 3);
    game.runFrames(62);
    EXPECT_EQ(magazine.loaded, 4);
    EXPECT_EQ(magazine.left, 9);
    magazine.left = magazine.loaded = 3;
    game.runFrames(120);
    EXPECT_EQ(magazine.loaded, 3) << "the last ones are loaded already";
    magazine.loaded = 1;
    game.runFrames(130);
    EXPECT_EQ(magazine.loaded, 3) << "the last ones can be fired, too";
}
