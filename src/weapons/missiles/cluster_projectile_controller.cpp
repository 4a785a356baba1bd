#include <cmath>

#include "engine/math/random.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// A missile that splits. When it begins to turn, or ends before that, it throws off its shell and flies on, and a
/// little later small missiles leave it one after the other. They spread around its point, and share its damage.
class ClusterProjectileController : public ProjectileController {
public:
    int baseAttackCount = 3;
    float attackCountPerLevel = 0.4f;
    /// Seconds from the split to the first small missile.
    float subLaunchDelay = 1;
    /// The template of the small missiles. Without one it does not split.
    std::string subMissileTemplate;
    /// The blast radius of a small missile, as a part of the whole missile's.
    float subExplosionRadiusMultiplier = 0.675f;

    void fields(Fields& f) override {
        ProjectileController::fields(f);
        f("baseAttackCount", baseAttackCount);
        f("attackCountPerLevel", attackCountPerLevel);
        f("subLaunchDelay", subLaunchDelay);
        f("subMissileTemplate", subMissileTemplate);
        f("subExplosionRadiusMultiplier", subExplosionRadiusMultiplier);
    }

    /// The mark of the large missile shows where the small ones will strike. It has hardly any blast itself.
    void onStart() override {
        constexpr float ownBlast = 1;
        ProjectileController::onStart();
        explosionRadius = std::exchange(projectile.explosionRadius, ownBlast);
    }
    void onDestroyProjectile() override {
        ProjectileController::onDestroyProjectile();
        split();
    }
    void destroyForGood() override {
        hasSplit = true;
        onDestroyProjectile();
    }
    /// Once a missile has split, its small missiles count as hits, and not that it hits nobody itself.
    void onDestroy() override {
        if (hasSplit) projectile.countAsCombo = false;
        ProjectileController::onDestroy();
    }

protected:
    void rotateToTarget(float seconds) override {
        ProjectileController::rotateToTarget(seconds);
        split();
    }

private:
    /// What the small missiles need to know of the large one, also when it is gone.
    struct Carrier {
        Projectile projectile;
        MissileOwner owner;
        Vector3 place, targetPoint;
        Quaternion heading;
        float speed = 0;
        bool showsCursor = false;
    };

    void split() {
        constexpr float faster = 3.5f;
        if (subMissileTemplate.empty() || std::exchange(hasSplit, true)) return;
        const bool wasShown = !cursor.empty();
        projectile.acceleration *= faster;
        Carrier carrier{.projectile = projectile,
                        .owner = owner(),
                        .place = transform().position(),
                        .targetPoint = targetPoint(),
                        .heading = transform().rotation(),
                        .showsCursor = wasShown};
        carrier.projectile.prefabName = subMissileTemplate;
        carrier.projectile.explosionRadius = explosionRadius;
        if (currentHitPoints() > 0) explodeAndFlyOn();
        const int count = baseAttackCount + int(std::ceil(attackCountPerLevel * float(projectile.display.level)));
        launchAll(WeaponSpawnController::current(), *this, carrier, count);
    }

    /// The routine belongs to the battle: the small missiles come also when the large one is gone.
    static Routine launchAll(WeaponSpawnController& sky, Handle<ClusterProjectileController> missile, Carrier carrier,
                             int count) {
        constexpr double interval = 0.1;
        const float radiusShare = missile->subExplosionRadiusMultiplier;
        co_await seconds(missile->subLaunchDelay);
        for (int i = 0; i < count; ++i) {
            if (i > 0) co_await seconds(interval);
            const bool isThere = missile && !missile->isDeadOrDestroyed();
            if (isThere) {
                constexpr float speedShare = 0.1f;
                carrier.place = missile->transform().position();
                carrier.targetPoint = missile->targetPoint();
                carrier.heading = missile->transform().rotation();
                carrier.speed = missile->speed() * speedShare;
            }
            sky.spawnProjectile(partOf(carrier, count, radiusShare, isThere ? aside(i) : Quaternion()));
        }
        if (missile) missile->projectile.maxLifeTime = 0;
    }

    /// A small missile leaves upwards, and to either side in turn.
    static Quaternion aside(int turn) {
        const float yaw = float(Random::whole(15, 60));
        return fromAngles({float(Random::whole(-30, -90)), turn % 2 ? -yaw : yaw, 0});
    }

    static MissileLaunch partOf(const Carrier& carrier, int count, float radiusShare, Quaternion turned) {
        constexpr float scatter = 0.65f, latestTurn = 3.5f, agility = 2.5f, lifeShare = 0.5f;
        MissileLaunch launch{.projectile = carrier.projectile,
                             .owner = carrier.owner,
                             .from = carrier.place,
                             .heading = carrier.heading * turned,
                             .targetPoint = BaseWeaponController::addVarianceToPoint(
                                 carrier.targetPoint, {0, scatter * carrier.projectile.explosionRadius}, false),
                             .showsCursor = carrier.showsCursor};
        Projectile& part = launch.projectile;
        for (float* damage :
             {&part.armorDamage, &part.minDamage, &part.maxDamage, &part.minSubsystemDamage, &part.maxSubsystemDamage})
            *damage /= float(count);
        part.explosionRadius *= radiusShare;
        part.maxHitPoints = 1;
        part.minArmingDistance = 0;
        part.maxLifeTime *= lifeShare;
        part.minTurningDistance *= Random::real(1, latestTurn);
        part.turnSpeed *= agility;
        part.initialSpeed = carrier.speed;
        return launch;
    }

    bool hasSplit = false;
    /// The blast radius of the whole missile.
    float explosionRadius = 0;
};
static const RegisterComponent<ClusterProjectileController> registered;
