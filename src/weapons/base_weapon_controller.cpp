/*
 * Keeps a unit's missile magazines and turns their kinds into flying missiles. setup builds the
 * magazines from the ammunition in the unit's record, then fills them and selects the first. For a
 * shot, prepareLaunch copies the missile's record into a launch, scales that copy by the unit's
 * buffs and sets the target point; fire hands the launch to the spawner and tells the listeners.
 * As the buffs work on the copy, the magazine's record keeps its values for the next shot.
 */
#include "weapons/base_weapon_controller.h"

#include <algorithm>
#include <map>

#include "engine/math/random.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// The record of a missile. The player's missiles are as good as he has made them. A kind that this side does not have
/// is borrowed from another one.
static const Projectile* recordFor(const std::string& name, const ShipController& unit) {
    if (const Projectile* own =
            unit.isPlayerOwned() ? RuntimePrefabService::projectileFor(name) : Projectile::named(name))
        return own;
    const Projectile* enemys = RuntimePrefabService::findSimilarWeapon(name, Constants::PREFIX_ENEMY);
    return enemys ? enemys : RuntimePrefabService::findSimilarWeapon(name, Constants::PREFIX_PLAYER);
}

/// How many of this kind the unit's record lists; none when it does not know the kind.
static std::optional<int> listedCount(const ShipController& unit, const WeaponMagazine& magazine) {
    for (auto& [name, item] : unit.ship.ammoLoadout)
        if (name == magazine.projectile.prefabName) return item.ammoCount;
    return {};
}

void BaseWeaponController::setup(ShipController& unit) {
    carrier = unit;
    // The multimap sorts by slot index and keeps kinds that share one. A kind with index 3 comes
    // after one with index 1, whatever their order in the loadout; kinds without ammunition get no
    // magazine.
    std::multimap<int, std::string> slots;
    for (auto& [name, item] : unit.ship.ammoLoadout)
        if (item.ammoCount > 0) slots.emplace(item.index, name);
    magazines.clear();
    for (auto& [index, name] : slots) {
        const Projectile* record = recordFor(name, unit);
        if (!record) {
            logWarning(unit.object().name + ": No prefab named " + name + " was found!");
            continue;
        }
        magazines.push_back({*record});
        // A borrowed record can bear another name. The name from the loadout is put in its place
        // because listedCount looks for it; otherwise a refill would not find the count.
        magazines.back().projectile.prefabName = name;
    }
    currentIndex = 0;
    // Raised before the refill, so listeners find the magazines built but not yet filled. The
    // weapon is selected last, so that its event already shows the loaded counts.
    onWeaponsBuilt.raise();
    refillAllWeapons();
    setCurrentWeaponIndex(0);
}

ShipController* BaseWeaponController::ship() const { return carrier.get(); }

void BaseWeaponController::setCurrentWeaponIndex(int index) {
    // An index out of range changes nothing and raises no event. setup relies on this when it
    // selects 0 for a unit without magazines.
    if (index < 0 || index >= int(magazines.size())) return;
    currentIndex = index;
    onCurrentWeaponChanged.raise(*getCurrentWeapon());
}

void BaseWeaponController::refillAllWeapons() {
    if (!carrier) return;
    for (WeaponMagazine& magazine : magazines) {
        magazine.currentAmmoCount = listedCount(*carrier, magazine).value_or(magazine.currentAmmoCount);
        // With 10 listed and a magazine that holds 4, 4 are loaded; with 3 listed, only 3. Loading
        // takes nothing off currentAmmoCount.
        magazine.currentMagazineSize = std::min(magazine.projectile.maxMagazineSize(), magazine.currentAmmoCount);
        magazine.reloadProgress = 0;
    }
}

int BaseWeaponController::currentTotalAmmoCount() const {
    int total = 0;
    for (const WeaponMagazine& magazine : magazines) total += magazine.currentAmmoCount;
    return total;
}

// Weighted, each missile counts by its cost: 1 of 2 left at cost 30 and 4 of 4 at cost 10 give 70
// / 100 = 0.7, where the plain ratio is 5 / 6. When nothing is listed, or there is no carrier, the
// result is 1.
float BaseWeaponController::getTotalRemainingAmmoRatio(bool isWeighted) const {
    int left = 0, full = 0;
    for (const WeaponMagazine& magazine : magazines) {
        int weight = isWeighted ? magazine.projectile.display.cost : 1;
        left += weight * magazine.currentAmmoCount;
        full += carrier ? weight * listedCount(*carrier, magazine).value_or(0) : 0;
    }
    return full > 0 ? float(left) / float(full) : 1;
}

Vector3 BaseWeaponController::addVarianceToPoint(Vector3 point, TargetVariance variance, bool ignoreY) {
    // One sign serves all axes: with a variance from 1 to 3 the point moves by 1 to 3 along each
    // axis, either all up or all down.
    float sign = Random::chance(0.5f) ? 1.f : -1.f;
    Vector3 aside{Random::real(variance.min, variance.max), Random::real(variance.min, variance.max),
                  Random::real(variance.min, variance.max)};
    if (ignoreY) aside.y = 0;
    return point + aside * sign;
}

MissileLaunch BaseWeaponController::launchFrom(const SceneObject& tube, const Projectile& kind,
                                               const ShipController& unit) {
    MissileLaunch launch{
        .projectile = kind, .owner = unit, .from = tube.transform.position(), .heading = tube.transform.rotation()};
    // Only the damage buffs go in here; the speed buffs are left to the caller, as in
    // prepareLaunch. Both kinds multiply in place, so applying them twice would count them twice.
    applyDmgMultipliers(launch.projectile, unit);
    return launch;
}

void BaseWeaponController::applyDmgMultipliers(Projectile& missile, const ShipController& unit) {
    float damage = unit.buff(BuffType::WeaponDamage);
    for (float* value : {&missile.minDamage, &missile.maxDamage, &missile.armorDamage}) *value *= damage;
    // Subsystem damage takes both buffs: 1.2 and 1.5 make it 1.8 times as high.
    for (float* value : {&missile.minSubsystemDamage, &missile.maxSubsystemDamage})
        *value *= damage * unit.buff(BuffType::WeaponSubsystemDmg);
    missile.critChance *= unit.buff(BuffType::WeaponCritChance);
}

void BaseWeaponController::applySpeedMultipliers(Projectile& missile, const ShipController& unit) {
    for (float* value : {&missile.initialSpeed, &missile.maxSpeed, &missile.acceleration})
        *value *= unit.buff(BuffType::WeaponSpeed);
}

void BaseWeaponController::tryPlayShotSpawnAnimator(const SceneObject& shotSpawn, Timeline timeline) {
    for (SceneObject* part : shotSpawn.children())
        if (auto* animation = part->get<TimelineDirector>()) {
            animation->timeline = timeline;
            animation->play();
        }
}

MissileLaunch BaseWeaponController::prepareLaunch(const Projectile& kind, const SceneObject& shotSpawn,
                                                  Vector3 targetPoint) const {
    tryPlayShotSpawnAnimator(shotSpawn);
    MissileLaunch launch = launchFrom(shotSpawn, kind, *carrier);
    launch.targetPoint = targetPoint;
    applySpeedMultipliers(launch.projectile, *carrier);
    return launch;
}

ProjectileController& BaseWeaponController::fire(MissileLaunch launch) {
    ProjectileController& missile = WeaponSpawnController::current().spawnProjectile(std::move(launch));
    onProjectileFired.raise(missile);
    return missile;
}
