#pragma once

#include <memory>

#include "weapons/missiles/lock_on_projectile_controller.h"

class UnitCondition;

/// A claw with a motor. It passes by its own side, bites into the first other hull or rock that it meets, and drags it
/// back or shoves it away. For as long as it holds a ship, that is slower, and everything hurts it more.
class PushPullProjectileController : public LockOnProjectileController {
public:
    PushPullProjectileController();
    ~PushPullProjectileController() override;

    /// Whom it has bitten, a unit or a rock.
    Event<SceneObject&> onImpact;

    // What its template says.

    bool isPull = false;
    /// Seconds for which it holds a ship.
    float effectDuration = 5;
    /// How fast it moves whoever it has bitten: units a second at first, times `forceMultiplierPerLvl` for each of the
    /// missile's levels.
    float force = 0, forceMultiplierPerLvl = 0.5f;
    /// Added to what the speed, the turning and the damage received of a ship are multiplied by while it is held.
    float penaltySpeedMultiplier = 0, penaltyRotateMultiplier = 0, penaltyDmgReceivedMultiplier = 0;
    /// The rope to whoever has fired it, and what is seen and heard when it bites.
    std::string ropeEffect, biteEffect, biteSound;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onContactEnter(const Contact& contact) override;
    void onDestroyProjectile() override;

private:
    void onCollidedWithShip(ShipController& ship);
    void onCollidedWithObstacle(ObstacleController& obstacle);
    Vector3 pull() const;
    void bite(SceneObject& prey);
    SceneObject* shooter() const;

    bool hasCollidedWithValidObject = false;
    Handle<ShipController> held;
    std::unique_ptr<UnitCondition> hold;
    int ropeNumber = 0;
};
