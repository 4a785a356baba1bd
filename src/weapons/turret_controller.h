#pragma once

#include "foundation/records/turret.h"
#include "ships/ship_controller.h"

class ProjectileController;

/// An automatic gun on its mount. It has a mind of its own: it looks for somebody to shoot at in the zone before it, turns
/// there, and fires whenever it is loaded. What it hits is decided by its accuracy and the target's evasion; nobody aims it.
class TurretController : public Component {
public:
    /// Becomes that gun, and looks like it.
    void setup(const Turret& record, ShipController& owner);
    Turret turret;
    ShipController* owner() const { return carrier.get(); }

    float range() const;
    /// From 0 to 1.
    float chanceToHit(float evasion) const;
    void clearCurrentTarget() { target = nullptr; }
    SceneObject* currentTarget() const { return target.get(); }
    Event<SceneObject&> onFired;

    void onFrame(float seconds) override;

private:
    bool canFireAt(const SceneObject& object) const;
    bool hasLineOfSight(const ShipController& ship) const;
    void scan();
    void turnTo(Vector3 direction, float seconds);
    Vector3 aimPoint();
    void fire();
    Pose muzzle();

    Handle<ShipController> carrier;
    Handle<SceneObject> target;
    /// In the space of the mount.
    Vector3 barrel = forward;
    /// Where on the target it aims, and for how long.
    Vector3 aim;
    double nextFire = 0, nextScan = 0, nextAim = 0;
    int shots = 0;
};
