/*
 * Tests how the player's weapons are set up, fired, reloaded and buffed, on a ship whose first
 * magazine has small round numbers. The fixture hooks into the building of the magazines before it
 * creates the flagship, so the first setup and later ones are adjusted alike. Most tests fire
 * through a helper that first waits out the pause between shots, then compare the rounds loaded
 * and left. Timing is counted in frames, sixty to the second.
 */
#include "engine/drawing/ring_renderer.h"
#include "foundation/defaults_service.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/player_weapon_controller.h"

/// Ten missiles of the first kind, in a magazine of four that takes a second for each.
struct PlayerWeaponTest : WeaponsTest {
    PlayerWeaponTest() {
        // Subscribed before the ship is created below, because that already builds the magazines.
        // Changing them directly afterwards would be lost at the next setup.
        weapons.onWeaponsBuilt.subscribe(weapons, [this] {
            weapons.magazines.at(0).projectile.maxMagazineSizeF = 4;
            weapons.magazines.at(0).projectile.reloadTime = 1;
        });
        Ship ship = record("player_orca");
        // The index gives the slot, not the order written here: standard comes first and fast
        // last. The heavy kind has no rounds and gets no magazine, so two remain.
        ship.ammoLoadout = {{"player_missile_fast", {.ammoCount = 10, .index = 2}},
                            {"player_missile_heavy", {.ammoCount = 0, .index = 1}},
                            {"player_missile_standard", {.ammoCount = 10, .index = 0}}};
        ship.maxAmmoCapacity = 20;
        flagship = &player(ship);
    }
    /// When the last shot is long enough ago.
    ProjectileController* fireSoon(Vector3 point = {0, 0, 100}) {
        // Twelve frames are 0.2 seconds, which also count towards reloading; the tests below
        // include them in their sums.
        game.runFrames(12);
        return weapons.fireCurrentWeapon(point);
    }
    // The second number includes the first: a shot from 4 and 10 leaves 3 and 9.
    std::pair<int, int> loadedAndLeft() {
        return {weapons.magazines[0].currentMagazineSize, weapons.magazines[0].currentAmmoCount};
    }

    PlayerWeaponController& weapons = PlayerWeaponController::current();
    ShipController* flagship;
};

TEST_F(PlayerWeaponTest, SetUpFollowsTheSlotsAndBeginsWithTheFirst) {
    ASSERT_EQ(weapons.magazines.size(), 2u);
    weapons.setCurrentWeaponIndex(1);
    // With two magazines, index 2 is out of range and leaves the choice at 1, the fast missile.
    weapons.setCurrentWeaponIndex(2);
    EXPECT_EQ(fireSoon()->projectile.prefabName, "player_missile_fast");
    // One of 20 rounds is gone: 19 / 20 = 0.95.
    EXPECT_EQ(weapons.getTotalRemainingAmmoRatio(false), 0.95f);
    weapons.setup(*flagship);
    EXPECT_EQ(weapons.getTotalRemainingAmmoRatio(false), 1);
    EXPECT_EQ(fireSoon()->projectile.prefabName, "player_missile_standard");
    EXPECT_EQ(loadedAndLeft(), std::pair(3, 9)) << "what was done to the magazine is done again";
}

TEST_F(PlayerWeaponTest, RefusedShotsCostNothingButTime) {
    EXPECT_FALSE(weapons.fireCurrentWeapon(flagship->transform().position() + Vector3{3, 0, 0}))
        << "too near to the hull";
    // The refused attempt above starts the pause between shots too, so a good point is turned down
    // here as well.
    EXPECT_FALSE(weapons.fireCurrentWeapon({0, 0, 100})) << "too soon after that";
    {
        // The hold ends with this block; otherwise the shots further down would be refused too.
        Hold jammed(flagship->weaponsOff);
        EXPECT_FALSE(fireSoon());
    }
    EXPECT_EQ(loadedAndLeft(), std::pair(4, 10));
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(fireSoon());
    // The first of the four shots started the reload, and this attempt comes 48 frames later,
    // short of the 60 that one round needs.
    EXPECT_FALSE(fireSoon()) << "nothing is loaded";
    EXPECT_EQ(tracking->session.projectilesFired.size(), 4u);
    // A second is enough to load a round, so the refusal below is due to the state of the battle
    // and not to an empty magazine.
    game.runFrames(60);
    BattleStateService::instance()->setBattleState(BattleState::WillEnd);
    EXPECT_FALSE(fireSoon());
}

TEST_F(PlayerWeaponTest, ReloadsRoundByRoundAndIsNotSetBackByAShot) {
    fireSoon();
    game.runFrames(18);
    fireSoon();
    // 18 frames and the 12 inside the helper make 30 since the first shot, half of the one-second
    // reload. The second shot did not restart it.
    EXPECT_NEAR(weapons.magazines[0].reloadProgress, 0.5f, 0.02f);
    weapons.setCurrentWeaponIndex(1);
    // This makes 62 frames, just past the first round's 60. The magazine goes on loading although
    // the other weapon is selected.
    game.runFrames(32);
    EXPECT_EQ(loadedAndLeft(), std::pair(3, 8));
    game.runFrames(5 * 60);
    EXPECT_EQ(loadedAndLeft(), std::pair(4, 8));

    weapons.setCurrentWeaponIndex(0);
    // All three remaining rounds are loaded. After the shot there is room in the magazine but no
    // spare round, so no progress may build up.
    weapons.magazines[0].currentMagazineSize = weapons.magazines[0].currentAmmoCount = 3;
    fireSoon();
    game.runFrames(90);
    EXPECT_EQ(loadedAndLeft(), std::pair(2, 2));
    EXPECT_EQ(weapons.magazines[0].reloadProgress, 0);
}

TEST_F(PlayerWeaponTest, NoCrewReloadsInLessThanAQuarterOfTheTime) {
    // The sum would be 1 - 0.95 = 0.05 of the reload time, but a quarter is the least allowed: 15
    // frames a round. In 35 frames two rounds arrive, the third being due at 45.
    flagship->buffController()->applyBuff(BuffType::WeaponReload, -0.95f, BuffUpdateMethod::Add);
    for (int i = 0; i < 4; ++i) fireSoon();
    // Emptied again because rounds come in between the four shots at this speed.
    weapons.magazines[0].currentMagazineSize = 0;
    weapons.magazines[0].reloadProgress = 0;
    game.runFrames(35);
    EXPECT_EQ(loadedAndLeft(), std::pair(2, 6));
}

TEST_F(PlayerWeaponTest, TheTwoNearestTubesTakeTurns) {
    Vector3 point{100, 0, 30};
    std::vector<float> tubes, used;
    for (Handle<SceneObject> tube : flagship->shotSpawns())
        tubes.push_back(distance(tube->transform.position(), point));
    std::ranges::sort(tubes);
    // The distance is taken before another frame runs, while the missile is still at its tube, so
    // it can be compared exactly.
    for (int i = 0; i < 3; ++i) used.push_back(distance(fireSoon(point)->transform().position(), point));
    EXPECT_EQ(used, (std::vector{tubes.at(0), tubes.at(1), tubes.at(0)}));
}

TEST_F(PlayerWeaponTest, BuffsReachTheMissileAndNotTheMagazine) {
    Projectile plain = weapons.magazines[0].projectile;
    for (BuffType type :
         {BuffType::WeaponDamage, BuffType::WeaponSpeed, BuffType::WeaponCritChance, BuffType::WeaponSubsystemDmg})
        flagship->buffController()->applyBuff(type, 2, BuffUpdateMethod::Multiply);
    // The second missile is the one examined: had the first shot written its buffs into the
    // magazine, this one would carry them twice.
    fireSoon();
    const Projectile& second = fireSoon()->projectile;
    EXPECT_EQ(second.maxDamage, 2 * plain.maxDamage);
    EXPECT_EQ(second.maxSpeed, 2 * plain.maxSpeed);
    EXPECT_EQ(second.critChance, 2 * plain.critChance);
    // Four times, because the general damage buff and the subsystem buff both double it.
    EXPECT_EQ(second.maxSubsystemDamage, 4 * plain.maxSubsystemDamage);
}

TEST_F(PlayerWeaponTest, EveryKindArrivesAtTheFarthestPointInThePictureEvenWithAnImpairedWeaponsRoom) {
    constexpr float farthest = 370, impairment = -0.15f;
    flagship->ship.ammoLoadout.clear();
    for (const Projectile& kind : DefaultsService::defaultProjectiles())
        flagship->ship.ammoLoadout[kind.prefabName] = {.ammoCount = 10};
    weapons.setup(*flagship);
    flagship->buffController()->applyBuff(BuffType::WeaponSpeed, impairment, BuffUpdateMethod::Add);
    for (int kind = 0; kind < int(weapons.magazines.size()); ++kind)
        for (float bearing : {10.f, 100.f, 190.f, 280.f}) {
            weapons.setCurrentWeaponIndex(kind);
            // One round is put in by hand before each shot, so that no bearing has to wait for a
            // reload.
            weapons.getCurrentWeapon()->currentMagazineSize = 1;
            const Vector3 point = fromAngles({0, bearing, 0}) * forward * farthest;
            ASSERT_TRUE(fireSoon(point));
            float nearest = farthest;
            // Measures each missile in the scene on every frame, including parts that split off,
            // and keeps the closest approach. It stops when none is left.
            game.runUntil(
                [&] {
                    const auto missiles = game.scene().all<ProjectileController>();
                    for (auto* missile : missiles)
                        nearest = std::min(nearest, distance(missile->transform().position(), point));
                    return missiles.empty();
                },
                60);
            const Projectile& missile = weapons.getCurrentWeapon()->projectile;
            EXPECT_LT(nearest, missile.explosionRadius) << missile.prefabName << " to " << bearing;
        }
}

TEST_F(PlayerWeaponTest, ThePointIsMarkedWhileTheMissileFlies) {
    Handle<ProjectileController> missile = fireSoon({50, 0, 50});
    game.runFrames(1);
    Handle<SceneObject> mark = game.scene().find("missile_cursor");
    EXPECT_EQ(mark->transform.position(), Vector3(50, 0, 50));
    EXPECT_EQ(mark->require<RingRenderer>().radius, missile->projectile.explosionRadius);
    EXPECT_TRUE(game.runUntil([&] { return !mark; }, 5));
    EXPECT_TRUE(missile->isDeadOrDestroyed());
}

TEST_F(PlayerWeaponTest, ALighterShipFliesBetter) {
    // Two magazines share the capacity: 10 each fill the 20 and earn nothing, 5 each leave half
    // free for 0.0625, empty ones give the full 0.125. A capacity of zero gives no bonus.
    for (auto [each, capacity, bonus] : {std::tuple{10, 20, 0.f}, {5, 20, 0.0625f}, {0, 20, 0.125f}, {0, 0, 0.f}}) {
        for (WeaponMagazine& magazine : weapons.magazines) magazine.currentAmmoCount = each;
        flagship->ship.maxAmmoCapacity = capacity;

        game.runFrames(130);
        EXPECT_NEAR(flagship->buff(BuffType::RotateSpeed), 1 + bonus, 0.0001f) << each << " of " << capacity;
    }
}
