#include "battle/field/trap_controller.h"
#include "foundation/records/projectile.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// A box of missiles that nobody has to fire: one after the other flies at whoever came near, or where he was.
class ProjectileTrapController : public TrapController {
public:
    /// A kind of the catalogue, and what is different about these.
    Projectile missile;
    int attackCount = 3;
    /// The missiles follow their target instead of flying to a point.
    bool isHoming = false;
    /// Above 0, how far straight ahead the missiles fly, whoever came: for those that lay mines.
    float aimAhead = 0;
    /// The mouths of its tubes, which take turns.
    std::vector<Handle<SceneObject>> shotSpawns;

    void fields(Fields& f) override {
        TrapController::fields(f);
        f("missile", missile);
        f("attackCount", attackCount);
        f("isHoming", isHoming);
        f("aimAhead", aimAhead);
        f("shotSpawns", shotSpawns);
    }

protected:
    void onApplyTrapEffect(ShipController* target, Vector3 lastSeen) override {
        if (!shotSpawns.empty()) fireVolley(target, lastSeen);
    }

private:
    Routine fireVolley(Handle<ShipController> target, Vector3 lastSeen) {
        constexpr float interval = 0.2f;
        for (int i = 0; i < attackCount; ++i) {
            fire(*shotSpawns[size_t(i) % shotSpawns.size()], target, lastSeen);
            co_await seconds(interval);
        }
    }

    void fire(const SceneObject& tube, Handle<ShipController> target, Vector3 lastSeen) {
        constexpr TargetVariance spread{-15, 15};
        MissileLaunch launch{.projectile = missile,
                             .owner = MissileOwner(faction(), object().number()),
                             .from = tube.transform.position(),
                             .heading = tube.transform.rotation()};
        if (aimAhead > 0) launch.targetPoint = launch.from + tube.transform.forward() * aimAhead;
        else if (isHoming) launch.targetTransform = target ? target->object() : object();
        else
            launch.targetPoint = BaseWeaponController::addVarianceToPoint(
                target ? target->transform().position() : lastSeen, spread, false);
        WeaponSpawnController::current().spawnProjectile(std::move(launch));
    }
};
static const RegisterComponent<ProjectileTrapController> registered;
