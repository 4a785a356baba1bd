#pragma once

#include "weapons/base_weapon_controller.h"

class ProjectileController;
class ShipController;

/// Fires the missiles of a ship without a player: volleys at the nearest enemy when it is in the mood to attack, one interceptor
/// for each missile that comes near when it is not.
class NPCWeaponController : public BaseWeaponController {
public:
    ShipController* targetShip() const { return target.get(); }
    /// Seconds before the first shot.
    float startDelay = 5;
    /// How likely it goes for the player's ship instead of a nearer one.
    float playerFocusPriority = 1;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void attack();
    void defend();
    bool selectWeapon();
    MissileLaunch spendRound(Vector3 point);

    Handle<ShipController> target;
    double nextFire = 0, nextTarget = 0;
    std::vector<Number> intercepted;
};
