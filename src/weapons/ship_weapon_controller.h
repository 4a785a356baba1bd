#pragma once

#include <algorithm>

#include "abilities/ship_buff_controller.h"
#include "foundation/records/projectile.h"

class ShipController;
class ProjectileController;

/// One kind of missile aboard.
struct WeaponMagazine {
    Projectile record;
    /// In the tubes, and in all.
    int loaded = 0, left = 0;
    /// Of the next round, from 0 to 1.
    float reload = 0;

    bool canBeFired() const { return loaded > 0 && left > 0; }
};

/// The missiles of a ship: magazines that empty round by round and fill again while it has enough for a whole one. A ship that
/// has spent its load is lighter, and flies better.
class ShipWeaponController : public Component {
public:
    /// What the unit's record carries, all full.
    void refillAllWeapons();
    std::vector<WeaponMagazine> magazines;
    int currentWeaponIndex = 0;
    WeaponMagazine* currentWeapon() {
        return currentWeaponIndex < int(magazines.size()) ? &magazines[size_t(currentWeaponIndex)] : nullptr;
    }
    void selectWeapon(int index) { currentWeaponIndex = std::clamp(index, 0, std::max(0, int(magazines.size()) - 1)); }

    /// From the tube that is nearest to the point, but never twice from the same. Null when it cannot fire now.
    ProjectileController* fire(Vector3 point, SceneObject* follows = nullptr);
    Event<ProjectileController&> onProjectileFired;

    void onStart() override { refillAllWeapons(); }
    void onFrame(float seconds) override;

private:
    ShipController& ship() const;

    double nextFire = 0;
    size_t lastTube = 0;
    std::vector<StatBuff> lighter;
};
