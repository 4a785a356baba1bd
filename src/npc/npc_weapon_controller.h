#pragma once

#include "ships/crew_member.h"

class ProjectileController;
class ShipController;
class ShipWeaponController;

/// Fires the missiles of a ship without a player: volleys at the nearest enemy when it is in the mood to attack, one interceptor
/// for each missile that comes near when it is not.
class NPCWeaponController : public CrewMember {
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
    ShipController& ship() const;
    void attack(ShipWeaponController& weapons);
    void defend(ShipWeaponController& weapons);
    bool selectWeapon(ShipWeaponController& weapons);

    Handle<ShipController> target;
    double nextFire = 0, nextTarget = 0;
    std::vector<Number> intercepted;
};
