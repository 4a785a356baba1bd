#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "ships/conditions/unit_condition.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/lock_on_projectile_controller.h"

/// A claw with a motor. It bites into the first hull or rock that it meets, and drags it back or shoves it away. For as
/// long as it holds a ship, that is slower, and everything hurts it more.
class PushPullProjectileController : public LockOnProjectileController {
public:
    bool isPull = false;
    /// Seconds for which it holds a ship.
    float effectDuration = 5;
    /// With which it moves whoever it has bitten: units a second at first, for each so many levels.
    float force = 0, forceMultiplierPerLvl = 0.5f;
    /// Added to what the ship's speed, its turning and the damage that it takes are multiplied by.
    float penaltySpeedMultiplier = 0, penaltyRotateMultiplier = 0, penaltyDmgReceivedMultiplier = 0;
    /// The rope to whoever has fired it, and what is seen and heard when it bites.
    std::string ropeEffect, biteEffect, biteSound;

    void fields(Fields& f) override {
        LockOnProjectileController::fields(f);
        f("isPull", isPull);
        f("effectDuration", effectDuration);
        f("force", force);
        f("forceMultiplierPerLvl", forceMultiplierPerLvl);
        f("penaltySpeedMultiplier", penaltySpeedMultiplier);
        f("penaltyRotateMultiplier", penaltyRotateMultiplier);
        f("penaltyDmgReceivedMultiplier", penaltyDmgReceivedMultiplier);
        f("ropeEffect", ropeEffect);
        f("biteEffect", biteEffect);
        f("biteSound", biteSound);
    }

    void onStart() override {
        LockOnProjectileController::onStart();
        auto* shooter = static_cast<SceneObject*>(Owner::find(owner().id));
        if (shooter && !ropeEffect.empty())
            ropeNumber = engine().effects.play(ropeEffect, {.on = object(), .targetOn = shooter});
    }

    /// Its fuse burns twice as fast until it has bitten.
    void onPhysicsStep(float seconds) override {
        age += seconds;
        if (!hasCollidedWithValidObject) return LockOnProjectileController::onPhysicsStep(seconds);
        if (age > projectile.maxLifeTime) onDestroyProjectile();
    }

    void onContactEnter(const Contact& contact) override {
        if (isDeadOrDestroyed()) return;
        auto* obstacle = ObstacleController::of(contact.other);
        auto* ship = ShipController::of(contact.other);
        if (ship && ship->object().number() != owner().id && ship->faction() != faction()) onCollidedWithShip(*ship);
        else if (obstacle && obstacle->faction() != faction()) onCollidedWithObstacle(*obstacle);
        else if (!ship && !obstacle) LockOnProjectileController::onContactEnter(contact);
    }

    void onDestroyProjectile() override {
        LockOnProjectileController::onDestroyProjectile();
        engine().effects.stop(std::exchange(ropeNumber, 0));
        hold.reset();
    }

private:
    void onCollidedWithShip(ShipController& ship) {
        bite(ship.object());
        age = 0;
        projectile.maxLifeTime = effectDuration;
        if (ship.unitType != UnitType::Fighter) collideWithShip(ship);
        ship.shove(pull());
        hold = std::make_unique<UnitCondition>(
            ship, UnitCondition::Changes{{BuffType::ForwardSpeed, penaltySpeedMultiplier},
                                         {BuffType::RotateSpeed, penaltyRotateMultiplier},
                                         {BuffType::BaseDamageReceived, penaltyDmgReceivedMultiplier}});
    }

    /// It holds a rock until its own time is up.
    void onCollidedWithObstacle(ObstacleController& obstacle) {
        bite(obstacle.object());
        obstacle.slowToStop();
        obstacle.pushed.hold(*this);
        obstacle.require<RigidBody>().push(pull(), Push::Speed);
    }

    Vector3 pull() const {
        const float strength = forceMultiplierPerLvl * float(projectile.display.level) * force;
        const Vector3 ahead = transform().forward();
        return normalized({ahead.x, 0, ahead.z}) * (isPull ? -strength : strength);
    }

    void bite(SceneObject& prey) {
        hasCollidedWithValidObject = true;
        require<Collider>().setEnabled(false);
        removeMarks();
        stopAllTrailEffects();
        if (!biteEffect.empty())
            engine().effects.play(biteEffect,
                                  {.position = transform().position(), .rotation = looking(-transform().forward())});
        if (!biteSound.empty()) engine().sound.play(biteSound, {.position = transform().position()});
        object().setParent(&prey);
    }

    bool hasCollidedWithValidObject = false;
    std::unique_ptr<UnitCondition> hold;
    int ropeNumber = 0;
};
static const RegisterComponent<PushPullProjectileController> registered;
