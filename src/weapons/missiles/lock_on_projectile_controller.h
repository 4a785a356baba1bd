#pragma once

#include "weapons/missiles/projectile_controller.h"

/// A missile that follows somebody. At its launch it locks on to whoever is nearest to its point; the player's also
/// follow his target, whomever he chooses meanwhile. A ring lies around whom it follows, and it points there.
class LockOnProjectileController : public ProjectileController {
public:
    /// One of the player's missiles follows his target, if he has one.
    bool useTgtUiData = false;
    /// What it may lock on to at its launch.
    bool autoLockObstacles = false, autoLockShips = false;
    /// An obstacle must be so near to the missile's point, in units, and a ship so near to the missile.
    float autoLockRadius = 15;
    /// The template of the ring; empty is none.
    std::string activeCursorTemplate;
    /// The name of the beam with which it points at its target; empty is none.
    std::string targetPointerEffect;

    /// How much of the way to its target the pointer reaches over.
    static float pointerShare(float distance);

    void fields(Fields& f) override;
    void onStart() override;
    void onLateFrame(float seconds) override;
    /// It ends no combo.
    void onDestroy() override;

private:
    void setAutoLockTarget(Vector3 around);
    void follow(SceneObject& target);
    void showLock();

    /// Whom the ring lies around.
    Handle<SceneObject> lastTarget;
    int pointer = 0;
};
