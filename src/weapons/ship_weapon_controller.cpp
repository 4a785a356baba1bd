/*
 * Keeps a ship's missile magazines, fires from them and fills them again. refillAllWeapons builds
 * the magazines from the loadout and has to run before fire finds anything to shoot. fire checks
 * ship, delay, round and point, chooses a tube, takes a round and launches the missile. onFrame
 * loads new rounds and, on the player's primary unit, turns spent missiles into speed.
 */
#include "weapons/ship_weapon_controller.h"

#include "battle/battle_chatter_service.h"
#include "battle/battle_tracking_service.h"
#include "ships/ship_controller.h"
#include "weapons/projectile_controller.h"

static const RegisterComponent<ShipWeaponController> registered;

static constexpr float minFireDelay = 0.25f;
/// Points this near to the own hull are not fired at.
static constexpr float ownHull = 4;
/// What a ship gains in speed and turning without a single missile aboard.
static constexpr float speedWithoutAmmo = 0.125f;

ShipController& ShipWeaponController::ship() const { return require<ShipController>(); }

void ShipWeaponController::refillAllWeapons() {
    magazines.clear();
    std::vector<std::pair<int, WeaponMagazine>> slots;
    // Names without a projectile record are skipped, so they take no magazine.
    for (auto& [name, item] : ship().ship.ammoLoadout)
        if (const Projectile* record = Projectile::named(name))
            slots.push_back({item.index, {*record, std::min(record->maxMagazineSize(), item.ammoCount), item.ammoCount}});
    // Ordered by the slot's index; the name settles ties, so that the order is the same each time.
    std::ranges::sort(slots, {}, [](auto& slot) { return std::pair(slot.first, slot.second.record.prefabName); });
    for (auto& [index, magazine] : slots) magazines.push_back(std::move(magazine));
    // The magazines are new, so the weapon chosen before is selected again by its index.
    selectWeapon(currentWeaponIndex);
}

ProjectileController* ShipWeaponController::fire(Vector3 point, SceneObject* follows) {
    ShipController& unit = ship();
    WeaponMagazine* weapon = currentWeapon();
    auto tubes = unit.shotSpawns();
    // These refusals leave nextFire alone, so holding the weapons costs no delay.
    if (unit.isDeadOrDestroyed() || unit.weaponsOff.held() || clock().gameSeconds < nextFire) return nullptr;
    // Set before the checks below, so a shot refused for its point or for want of a round delays
    // the next as well: at 10.0 s, until 10.25 s.
    nextFire = clock().gameSeconds + minFireDelay;
    if (!weapon || !weapon->canBeFired() || tubes.empty() || !unit.isPointOutsideShip(point, ownHull)) return nullptr;

    auto away = [&](SceneObject* tube) {
        // The tube used last is treated as a million units farther away. With tubes at 5 and 9 and
        // the nearer one used last, 9 wins against 1000005. A lone tube gets no such addition.
        return distance(tube->transform.position(), point) + (tubes.size() > 1 && tube->number() == lastTube ? 1e6f : 0.f);
    };
    SceneObject& tube = **std::ranges::min_element(tubes, {}, away);
    lastTube = tube.number();
    // Both go down: 3 loaded of 10 become 2 of 9. Reloading raises only loaded.
    --weapon->loaded, --weapon->left;
    auto& missile = ProjectileController::launch({.record = weapon->record,
                                                  .owner = unit,
                                                  .from = tube.transform.position(),
                                                  .heading = tube.transform.rotation(),
                                                  .target = point,
                                                  .follows = follows,
                                                  .speedFactor = unit.buff(BuffType::WeaponSpeed),
                                                  .damageFactor = unit.buff(BuffType::WeaponDamage)});
    if (unit.isPlayerPrimaryUnit) {
        if (auto* tracking = BattleTrackingService::instance()) tracking->session.projectilesFired.push_back(weapon->record.prefabName);
        BattleChatterService::playShip(ChatterInfo::Situation::MissileLaunch);
    }
    onProjectileFired.raise(missile);
    return &missile;
}

void ShipWeaponController::onFrame(float seconds) {
    int left = 0;
    for (WeaponMagazine& magazine : magazines) {
        // Counted before the skip below, or full magazines would be missing from the ship's load.
        left += magazine.left;
        int size = magazine.record.maxMagazineSize();
        if (magazine.loaded >= std::min(size, magazine.left)) continue;  // what is left is loaded already
        // A share of one round. The lower bound keeps a reload time or buff of zero from dividing
        // by zero.
        magazine.reload += seconds / std::max(0.01f, magazine.record.reloadTime * ship().buff(BuffType::WeaponReload));
        if (magazine.reload < 1) continue;
        ++magazine.loaded;
        // What is over counts for the next round, so 1.2 leaves 0.2. A full magazine drops it, and
        // the round after the next shot takes its whole time.
        magazine.reload = magazine.loaded < size ? magazine.reload - 1 : 0;
    }
    float capacity = float(ship().ship.getMaxAmmoCapacity());
    if (!ship().isPlayerPrimaryUnit || capacity <= 0) return;
    // Made once, at the first frame that needs them, and only set anew after that.
    if (lighter.empty())
        for (BuffType type : {BuffType::ForwardSpeed, BuffType::RotateSpeed}) lighter.emplace_back(ship().buffController(), type);
    // With 5 left of 20, the gain is 0.75 * 0.125, about 0.094.
    for (StatBuff& buff : lighter) buff.set((1 - float(left) / capacity) * speedWithoutAmmo);
}
