/*
 * Gives weapon tests a missile with round numbers and short ways to launch it, place ships and
 * read their damage. The missile starts at its top speed, so its path can be reckoned without
 * acceleration: 30 units in a second.
 */
#pragma once

#include "tests/ships/battle_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// A battle with plain missiles, whose numbers are easy to reckon with.
struct WeaponsTest : BattleTest {
    /// Half a unit in a step, and 100 damage.
    static Projectile plainMissile() {
        return {.prefabName = "enemy_missile_standard",
                .initialSpeed = 30,
                .maxSpeed = 30,
                .turnSpeed = 3,
                .maxLifeTime = 10,
                .minDamage = 100,
                .maxDamage = 100,
                .maxHitPoints = 20,
                .explosionRadius = 3};
    }
    /// Straight towards its point.
    static Handle<ProjectileController> launch(ShipController& owner, Vector3 from, Vector3 to,
                                               Projectile kind = plainMissile()) {
        // The heading already points at the target, so the missile need not turn.
        return WeaponSpawnController::current().spawnProjectile({.projectile = std::move(kind),
                                                                 .owner = owner,
                                                                 .from = from,
                                                                 .heading = looking(to - from),
                                                                 .targetPoint = to});
    }
    ShipController& unit(Faction side, Vector3 place) {
        // The same kind of ship for whichever side, so that cases differ in their side alone.
        return ShipSpawnService::spawnUnit(side, record("enemy_raider"), {.position = place}, {});
    }
    // Measured from full strength, so a ship set to 980 of 1000 counts as having lost 20 before a
    // shot.
    static float lost(const ShipController& unit) { return unit.ship.getMaxHp() - unit.currentHitPoints(); }
    /// Where nothing else happens.
    static constexpr Vector3 aside{-300, 0, 0}, otherSide{300, 0, 0};
};
