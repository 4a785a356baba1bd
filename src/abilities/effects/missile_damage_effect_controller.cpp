/*
 * Fires a random number of missiles each time the base class applies the effect to a unit hostile
 * to the enemy faction. The shots start at a tube of an enemy ship or at the place itself, and
 * both ways end in `fireAtShip`, which builds the launch and raises `onMslLaunched`. The target is
 * the place, not the unit that set it off, unless a caller passes a point.
 */
#include "abilities/effects/missile_damage_effect_controller.h"

#include <algorithm>

#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<MissileDamageEffectController> registered;

void MissileDamageEffectController::fields(Fields& f) {
    BaseStatusEffectController::fields(f);
    f("missile", missile);
    f("keepMissileStats", keepMissileStats);
    f("minAttacks", minAttacks);
    f("maxAttacks", maxAttacks);
    f("fireFromEnemy", fireFromEnemy);
    f("isHoming", isHoming);
}

void MissileDamageEffectController::applyEffect(ShipController& unit) {
    if (!isHostile(unit.faction(), Faction::Enemy)) return;
    // The number is drawn once per application; 0 or less fires nothing.
    for (int left = Random::whole(minAttacks, maxAttacks + 1); left > 0; --left) {
        if (fireFromEnemy) fireAtShipFromEnemy(attacker.get());
        else fireAtShip(transform().pose());
    }
}

ProjectileController* MissileDamageEffectController::fireAtShipFromEnemy(ShipController* enemy) {
    auto hasTubes = [](const ShipController* unit) { return !unit->shotSpawns().empty(); };
    // Chosen anew for each missile when no attacker is set, so one salvo may come from several
    // ships. A given enemy without tubes isn't replaced: the result is null.
    if (!enemy) {
        auto* registry = ShipInstanceManager::instance();
        auto enemies = registry ? registry->units(Faction::Enemy) : ShipInstanceManager::Units();
        std::erase_if(enemies, std::not_fn(hasTubes));
        if (!enemies.empty()) enemy = Random::pick(enemies);
    }
    if (!enemy || !hasTubes(enemy)) return nullptr;
    return &fireAtShip(Random::pick(enemy->shotSpawns())->transform.pose());
}

static void makeUsual(Projectile& missile) {
    missile.initialSpeed = 1;
    missile.maxSpeed = 100;
    missile.turnSpeed = 5;
    missile.minTurningDistance = missile.minArmingDistance = 50;
    missile.acceleration = 20;
    missile.maxLifeTime = 20;
    missile.minDamage = 50;
    missile.maxDamage = 75;
    missile.maxHitPoints = 100;
    missile.critChance = 0.5f;
    missile.critMultiplier = 1.75f;
}

ProjectileController& MissileDamageEffectController::fireAtShip(const Pose& from, std::optional<Vector3> point) {
    MissileLaunch launch{
        .projectile = missile, .owner = MissileOwner(Faction::Enemy), .from = from.position, .heading = from.rotation};
    // Overwrites the flight, damage and critical values even where `missile` sets them; the rest
    // of the record stays.
    if (!keepMissileStats) makeUsual(launch.projectile);
    // A homing launch ignores `point`.
    if (isHoming) launch.targetTransform = object();
    else launch.targetPoint = point.value_or(transform().position());
    ProjectileController& fired = WeaponSpawnController::current().spawnProjectile(std::move(launch));
    onMslLaunched.raise(fired);
    return fired;
}
