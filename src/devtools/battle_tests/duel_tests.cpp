/*
 * Builds the missile and gun suites, in which the flagship and a single enemy fire one weapon at a
 * time at each other. Each duel hardens the target, records its Strength, fires directly, waits
 * long enough for the shot to arrive, and compares a second Strength with the first. The target
 * has to be hardened before the first record, because hardening changes the very values that are
 * compared. duels() turns the weapon catalogues into the list of tests and decides which of them
 * share a field.
 */
#include <algorithm>

#include "devtools/battle_tests/battle_tests.h"
#include "devtools/battle_tests/suites.h"
#include "foundation/defaults_service.h"
#include "npc/npc_weapon_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/pid_rotation_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/missiles/zigzag_projectile_controller.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

// Used both to place the enemy and to work out the time of flight, so the two stay in step.
static constexpr float duelDistance = 100;

/// What a shot can take from a ship.
struct Strength {
    float hull = 0, armour = 0, rooms = 0;

    explicit Strength(const ShipController& unit) : hull(unit.currentHitPoints()) {
        // Sectors and rooms are added up, so a hit shows no matter which of them it strikes.
        for (const ArmorSector& sector : unit.armorController()->sectors) armour += sector.currentHitPoints;
        for (SubsystemType room : allSubsystems) rooms += unit.subsystemsController()->of(room).current;
    }
};

/// Strong enough for any shot of the catalogue, and whole.
static void harden(ShipController& target) {
    constexpr float strong = 10000;
    // The maximum rises before the hit points, so that these do not stand above it.
    target.ship.maxHitPoints = strong;
    target.setHitPoints(strong);
    target.armorController()->setup();
    target.subsystemsController()->setup();
}

/// Makes a missile turn at once, go straight, and hurt all rooms.
static void sharpen(ProjectileController* missile) {
    if (!missile) throw std::runtime_error("no missile has left");
    // With a chance of 1, damage to rooms no longer depends on luck, and checkMissileDamage() can
    // demand it of each missile whose record has any.
    missile->projectile.subsystemDmgChance = 1;
    missile->projectile.minTurningDistance = 0;
    missile->projectile.turnSpeed = 999;
    if (auto* zigzag = missile->get<ZigzagProjectileController>()) zigzag->destroy();
    if (auto* helmsman = missile->get<PIDRotationController>()) helmsman->destroy();
}

/// Seconds until a missile has crossed the distance of a duel at the speed with which it leaves, or has burnt out.
static double secondsOfFlight(const Projectile& missile) {
    // At speed 50 and a life of 10 this gives 100 / 50 = 2 seconds; at speed 5 and a life of 8 it
    // gives 8, not 20. A missile that starts from rest gets its whole life, which also avoids
    // dividing by zero.
    return missile.initialSpeed > 0 ? std::min(duelDistance / missile.initialSpeed, missile.maxLifeTime)
                                    : missile.maxLifeTime;
}

/// Each missile does what its record promises.
static void checkMissileDamage(const BattleTests& tests, const Strength& before, const ShipController& target,
                               const Projectile& missile, const std::string& name) {
    const Strength after(target);
    tests.check(after.hull < before.hull, "Msl hp dmg OK! (" + name + ")");
    tests.check(after.armour < before.armour, "Msl armor dmg OK! (" + name + ")");
    // Works both ways: a record without subsystem damage must leave the rooms untouched, and one
    // with it must hurt them.
    tests.check((after.rooms < before.rooms) == (missile.maxSubsystemDamage > 0),
                "Msl subsystem dmg OK! (" + name + ")");
}

static Routine testPlayerMslVsEnemy(BattleTests& tests, std::string name) {
    const Handle<ShipController> player = tests.player(), enemy = tests.placeEnemy(duelDistance);
    harden(*enemy);
    player->ship.ammoLoadout = {{name, {.ammoCount = 999}}};
    auto& weapons = PlayerWeaponController::current();
    // Has to follow the new loadout, from which the magazine read below is filled.
    weapons.setup(*player);
    // A copy of the full magazine, to compare with the live one, which fired() reads again at each
    // check.
    const WeaponMagazine loaded = weapons.magazines.at(0);
    co_await seconds(0.1);

    const Strength before(*enemy);
    sharpen(weapons.fireCurrentWeapon(enemy->transform().position()));
    const auto fired = [&] { return weapons.magazines.at(0); };
    tests.check(fired().currentAmmoCount == loaded.currentAmmoCount - 1, "Ammo count update OK! (" + name + ")");
    tests.check(fired().currentMagazineSize == loaded.currentMagazineSize - 1,
                "Magazine count update OK! (" + name + ")");
    tests.check(!WeaponSpawnController::current().getAllPlayerProjectiles().empty(),
                "Msl instance spawn OK! (" + name + ")");
    // Half a second of slack on top of the reload. The flight time is waited out afterwards in
    // addition: with a reload of 4 and a flight of 2, damage is checked 6.5 seconds after the
    // shot.
    co_await seconds(loaded.projectile.reloadTime + 0.5);
    tests.check(fired().currentMagazineSize == loaded.currentMagazineSize, "Magazine reload update OK! (" + name + ")");
    co_await seconds(secondsOfFlight(loaded.projectile));
    checkMissileDamage(tests, before, *enemy, loaded.projectile, name);
}

/// The name of the enemy's make of the same kind.
static std::string asEnemys(std::string name) {
    // The search resumes where the last replacement began, and ends because "enemy" does not
    // contain "player": "player_x_player" becomes "enemy_x_player", then "enemy_x_enemy".
    for (size_t at = 0; (at = name.find("player")) != name.npos;) name.replace(at, 6, "enemy");
    return name;
}

static Routine testEnemyMslVsPlayer(BattleTests& tests, std::string name) {
    const Handle<ShipController> player = tests.player(), enemy = tests.placeEnemy(duelDistance);
    tests.makeTarget(*player);
    harden(*player);
    co_await seconds(0.1);

    auto& gunner = *enemy->object().getInChildren<NPCWeaponController>(Which::All);
    enemy->ship.ammoLoadout = {{name, {.ammoCount = 1}}};
    gunner.setupWeaponPrefabs();
    gunner.selectCurrentWeapon();
    // The duel's distance is the same for all missiles, whatever range their records give.
    gunner.ignoreWeaponRanges = true;
    const Strength before(*player);
    // Copied before the shot, so that the wait and the checks use the record as it was before
    // sharpen() changes the missile.
    const Projectile kind = gunner.selectedWeapon()->projectile;
    sharpen(gunner.fireCurrentWeaponAt(player->transform().position()));
    co_await seconds(secondsOfFlight(kind));
    checkMissileDamage(tests, before, *player, kind, asEnemys(name));
}

/// The gun stands right beside its target, so that its range does not matter.
static Routine duel(BattleTests& tests, std::string name, bool isPlayers) {
    constexpr float farthest = 25, partOfRange = 0.25f;
    const Handle<ShipController> player = tests.player(), enemy = tests.placeEnemy(duelDistance);
    const Handle<ShipController> shooter = isPlayers ? player : enemy, target = isPlayers ? enemy : player;
    tests.makeTarget(*player);
    harden(*target);
    // Leaves room for guns that mend: from 5000 of 10000 the hull can rise as well as fall,
    // whereas a full one could not show any repair.
    target->setHitPoints(target->currentHitPoints() / 2);
    co_await seconds(0.1);
    const Handle<TurretController> gun = shooter->require<ShipTurretsManager>().spawnTurret(*Turret::named(name), 0);
    const Transform& there = target->transform();
    // A range of 60 puts the gun 15 to the right of the target, a range of 200 puts it at the
    // limit of 25 instead of 50. It is then turned to face left, towards the target.
    gun->transform().setPosition(there.position() +
                                 there.right() * std::min(gun->turret.range * partOfRange, farthest));
    gun->transform().setRotation(looking(-there.right()));
    const Strength before(*target);
    gun->fireAtShip(*target, true);
    co_await seconds(3.5);
    const Strength after(*target);
    const bool isMending = gun->turret.shipMaxDamage < 0;
    const std::string shownName = " (" + (isPlayers ? name : asEnemys(name)) + ")";
    tests.check(isMending ? after.hull > before.hull : after.hull < before.hull, "Turret hp dmg OK!" + shownName);
    tests.check((after.armour < before.armour) == (gun->turret.armorDamage > 0), "Turret armor dmg OK!" + shownName);
}

static Routine testPlayerTurretVsEnemy(BattleTests& tests, std::string name) { return duel(tests, name, true); }
static Routine testEnemyTurretVsPlayer(BattleTests& tests, std::string name) { return duel(tests, name, false); }

struct DuelKind {
    const char* name;
    Routine (*play)(BattleTests&, std::string prefabName);
};

/// Both sides fire what the player can have, and the others what they have besides. Those of one kind follow each other
/// on the same field.
static std::vector<BattleTest> duels(const auto& ofPlayer, const auto& ofOthers, DuelKind byPlayer, DuelKind byEnemy) {
    std::vector<BattleTest> tests;
    // A test goes on if the one before it has the same name. With weapons A and B of the player
    // and C of the others, the list is A, B by the player, then A, B, C by the enemy; only the two
    // A's get a fresh field. The id is captured by value, as the test is played long after this
    // loop.
    const auto add = [&](const auto& weapons, const DuelKind& kind) {
        for (const auto& weapon : weapons)
            tests.push_back({kind.name,
                             [play = kind.play, id = weapon.prefabName](BattleTests& tests) { return play(tests, id); },
                             !tests.empty() && tests.back().name == kind.name});
    };
    add(ofPlayer, byPlayer);
    add(ofPlayer, byEnemy);
    add(ofOthers, byEnemy);
    return tests;
}

std::vector<BattleTest> missileTests() {
    return duels(DefaultsService::defaultProjectiles(), DefaultsService::npcProjectiles(),
                 {"testPlayerMslVsEnemy", testPlayerMslVsEnemy}, {"testEnemyMslVsPlayer", testEnemyMslVsPlayer});
}

std::vector<BattleTest> turretTests() {
    return duels(DefaultsService::defaultTurrets(), DefaultsService::npcTurrets(),
                 {"testPlayerTurretVsEnemy", testPlayerTurretVsEnemy},
                 {"testEnemyTurretVsPlayer", testEnemyTurretVsPlayer});
}
