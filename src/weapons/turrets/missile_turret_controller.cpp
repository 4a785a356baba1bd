#include <cmath>

#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

/// A rack of small missiles. It sends a volley at a time, larger and faster with each level, and the damage of the gun
/// is shared among them.
class MissileTurretController : public TurretController {
public:
    /// A missile that will hit follows the ship; others fly to where it was.
    bool isHoming = true;
    float attacksPerLevel = 0.3f;
    /// In seconds.
    float launchInterval = 0.2f;
    /// What the speed is multiplied by for each level, on top of 1.
    float speedBonusPerLevel = 1.1f;
    /// How far beside the ship missiles go that will miss.
    TargetVariance dispersion{-50, 50};
    /// How the missiles fly. What they do to a ship is written in the gun's own record.
    Projectile missileStats;

    void fields(Fields& f) override {
        TurretController::fields(f);
        f("isHoming", isHoming);
        f("attacksPerLevel", attacksPerLevel);
        f("launchInterval", launchInterval);
        f("speedBonusPerLevel", speedBonusPerLevel);
        f("dispersion", dispersion);
        f("missileStats", missileStats);
    }

    void fireAtShip(ShipController& ship, bool guaranteeHit) override { fireVolleyAt(ship, guaranteeHit); }

    /// Fires the volley straight ahead, whoever is there.
    std::optional<bool> fireImmediate(bool, bool playFireFx) override {
        performPrefire(playFireFx);
        fireVolleyAhead();
        return {};
    }

protected:
    /// Each missile has a flash of its own.
    void performPrefire(bool) override { TurretController::performPrefire(false); }

private:
    int attackCount() const { return int(std::ceil(attacksPerLevel * float(turret.display.level))); }

    /// The volley ends when the ship is gone.
    Routine fireVolleyAt(Handle<ShipController> ship, bool guaranteeHit) {
        effects->beginVolley();
        const int count = attackCount();
        for (int i = 0; i < count; ++i) {
            if (i > 0) co_await seconds(launchInterval);
            if (!ship || ship->isDeadOrDestroyed()) co_return;
            MissileLaunch launch = prepareLaunch(count);
            const bool hits = Random::chance(guaranteeHit ? 1 : chanceToHit(*ship));
            const Vector3 place = ship->transform().position();
            if (hits && isHoming) launch.targetTransform = ship->object();
            else launch.targetPoint = beside(place, hits ? 0.5f : 1);
            WeaponSpawnController::current().spawnProjectile(std::move(launch));
        }
    }

    Routine fireVolleyAhead() {
        effects->beginVolley();
        const int count = attackCount();
        for (int i = 0; i < count; ++i) {
            if (i > 0) co_await seconds(launchInterval);
            MissileLaunch launch = prepareLaunch(count);
            const bool hits = Random::chance(calculateChanceToHit(0));
            launch.targetPoint =
                beside(launch.from + launch.heading * forward * launch.projectile.range, hits ? 1 : 0.5f);
            WeaponSpawnController::current().spawnProjectile(std::move(launch));
        }
    }

    Vector3 beside(Vector3 place, float share) const {
        return BaseWeaponController::addVarianceToPoint(place, {dispersion.min * share, dispersion.max * share}, false);
    }

    MissileLaunch prepareLaunch(int count) {
        effects->showShot();
        const Pose tube = effects->muzzle();
        MissileLaunch launch{.projectile = missileStats,
                             .owner = owner() ? MissileOwner(*owner()) : MissileOwner(faction()),
                             .from = tube.position,
                             .heading = tube.rotation};
        Projectile& missile = launch.projectile;
        const float share = strength() / float(count);
        missile.minDamage = turret.shipMinDamage * share;
        missile.maxDamage = turret.shipMaxDamage * share;
        missile.armorDamage = turret.armorDamage * multiplier(BuffType::TurretArmorDmg) / float(count);
        missile.critChance = turret.critChance;
        missile.critMultiplier = turret.critMultiplier;
        missile.range = turret.range;
        missile.countAsCombo = false;
        const float speed = speedBonusPerLevel * float(turret.display.level) + 1;
        missile.initialSpeed *= speed;
        missile.maxSpeed *= speed;
        return launch;
    }
};
static const RegisterComponent<MissileTurretController> registered;
