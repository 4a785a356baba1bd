#pragma once

#include "foundation/records/projectile.h"
#include "foundation/records/target_variance.h"
#include "ships/crew_member.h"

class ProjectileController;
class ShipController;
struct MissileLaunch;

/// One kind of missile aboard.
struct WeaponMagazine {
    /// The magazine's own copy: a change reaches every missile that leaves it from then on.
    Projectile projectile;
    /// Rounds in the tubes, ready to fire.
    int currentMagazineSize = 0;
    /// All rounds aboard, those in the tubes included.
    int currentAmmoCount = 0;
    /// How far the next round is loaded, from 0 to 1.
    float reloadProgress = 0;

    bool canBeFired() const { return currentMagazineSize > 0 && currentAmmoCount > 0; }
};

/// The missiles that a unit carries, kind by kind, and the way in which one of them leaves a tube. When, and at what,
/// is decided by those that derive from it: the player's hand or a computer's gunner.
class BaseWeaponController : public CrewMember {
public:
    /// Takes aboard what the unit's record lists, in the order of its slots, all loaded. The first kind is the current
    /// one.
    virtual void setup(ShipController& unit);
    /// After each `setup`: whoever has changed the records of the magazines does it again.
    Event<> onWeaponsBuilt;
    /// Null before `setup`, and when the unit is gone.
    ShipController* ship() const;

    std::vector<WeaponMagazine> magazines;
    int currentWeaponIndex() const { return currentIndex; }
    /// An index without a magazine changes nothing.
    void setCurrentWeaponIndex(int index);
    /// Null when there is no missile aboard.
    WeaponMagazine* getCurrentWeapon() {
        return currentIndex < int(magazines.size()) ? &magazines[size_t(currentIndex)] : nullptr;
    }
    Event<WeaponMagazine&> onCurrentWeaponChanged;

    /// As many of each kind as the unit's record lists, and the tubes full.
    void refillAllWeapons();
    int currentTotalAmmoCount() const;
    /// What is left of the load that the record lists, by rounds or by the room that they take; 1 when it lists none.
    float getTotalRemainingAmmoRatio(bool isWeighted) const;

    Event<ProjectileController&> onProjectileFired;

    /// For missiles that are launched past this inventory: one in the mouth of a tube, as strong as the unit's buffs
    /// make it.
    static MissileLaunch launchFrom(const SceneObject& tube, const Projectile& kind, const ShipController& unit);
    // The unit's buffs make a missile stronger, and faster.
    static void applyDmgMultipliers(Projectile& missile, const ShipController& unit);
    static void applySpeedMultipliers(Projectile& missile, const ShipController& unit);
    /// Moves whatever moves at a tube when a missile leaves it.
    static void tryPlayShotSpawnAnimator(const SceneObject& shotSpawn, Timeline timeline = Timeline::Game);
    /// Somewhere beside a point: to the same side on every axis, by another distance on each.
    static Vector3 addVarianceToPoint(Vector3 point, TargetVariance variance, bool ignoreY = true);

protected:
    /// A missile of this kind, as fast and as strong as the unit's buffs make it, ready to leave a tube for a point.
    MissileLaunch prepareLaunch(const Projectile& kind, const SceneObject& shotSpawn, Vector3 targetPoint) const;
    /// Sends it on its way and tells so. Ammunition is the caller's matter.
    ProjectileController& fire(MissileLaunch launch);

private:
    Handle<ShipController> carrier;
    int currentIndex = 0;
};
