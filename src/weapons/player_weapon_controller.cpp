/*
 * Lets the player's ship fire its missiles and loads them again. A shot passes the checks on
 * battle, ship, delay, magazine and point, picks a tube, takes a round out of the books and hands
 * a launch to the base class. Every frame moves the reloads on, and at intervals the share of
 * missiles spent becomes a bonus on speed and turning. The magazines, the current weapon and the
 * ship come from the base class, so setup has to run before anything can be fired.
 */
#include "weapons/player_weapon_controller.h"

#include <algorithm>

#include "combat/battle_chatter_service.h"
#include "combat/battle_stage.h"
#include "combat/battle_tracking_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<PlayerWeaponController> registered;

/// What a ship gains in speed and turning without a single missile aboard, and the seconds between two looks at its
/// load.
static constexpr float maxTotalAmmoSpeedBuff = 0.125f, speedBuffInterval = 1;

void PlayerWeaponController::onCreate() {
    if (auto* registry = ShipInstanceManager::instance())
        registry->onPlayerShipChanged.subscribe(*this, &PlayerWeaponController::setup);
}

void PlayerWeaponController::setup(ShipController& unit) {
    // The buffs belong to one unit's buff controller. Kept over a change of ship, they would go on
    // altering the former one.
    lighter = {StatBuff(unit.buffController(), BuffType::ForwardSpeed),
               StatBuff(unit.buffController(), BuffType::RotateSpeed)};
    nextSpeedBuffCheck = {};
    BaseWeaponController::setup(unit);
}

// The ship is tested for null before it is asked anything, so callers may use ship() once this has
// returned true.
bool PlayerWeaponController::isUserInteractionEnabled() const {
    return running() && BattleStage::isFought() && ship() && !ship()->isDeadOrDestroyed() && !ship()->weaponsOff.held();
}

bool PlayerWeaponController::canFireAt(Vector3 point) {
    const WeaponMagazine* weapon = getCurrentWeapon();
    return isUserInteractionEnabled() && weapon && weapon->canBeFired() && ship()->isPointOutsideShip(point, ownHull);
}

ProjectileController* PlayerWeaponController::fireCurrentWeapon(Vector3 point) {
    // The timer is asked last, so a ship that may not fire starts no delay. A point refused
    // further down has used it up already: a refused shot at 10.00 s blocks the next until 10.15
    // s.
    if (!isUserInteractionEnabled() || !nextFire.every(minFireDelay, clock())) return nullptr;
    SceneObject* tube = canFireAt(point) ? chooseShotSpawn(point) : nullptr;
    if (!tube) return nullptr;

    WeaponMagazine* weapon = getCurrentWeapon();
    // Loaded rounds and the whole stock go down together: 4 loaded of 20 become 3 of 19. Reloading
    // later raises only the first number.
    --weapon->currentMagazineSize;
    --weapon->currentAmmoCount;
    MissileLaunch launch = prepareLaunch(weapon->projectile, *tube, point);
    launch.showsCursor = true;
    if (auto* tracking = BattleTrackingService::instance())
        tracking->session.projectilesFired.push_back(weapon->projectile.prefabName);
    BattleChatterService::playShip(ChatterInfo::Situation::MissileLaunch);
    return &fire(std::move(launch));
}

SceneObject* PlayerWeaponController::chooseShotSpawn(Vector3 point) {
    const auto& tubes = ship()->shotSpawns();
    if (tubes.empty()) return nullptr;
    // Pairs compare their first part first, and false comes before true, so the tube used last
    // loses to any other. With tubes 5 and 9 units away and the nearer one used last, the one at 9
    // fires. A lone tube is simply taken again.
    previouslyUsedShotSpawn = *std::ranges::min_element(tubes, {}, [&](Handle<SceneObject> tube) {
        return std::pair(tube == previouslyUsedShotSpawn, distance(tube->transform.position(), point));
    });
    return previouslyUsedShotSpawn.get();
}

void PlayerWeaponController::setComboCount(int count) {
    if (count == combo) return;
    combo = count;
    // The session keeps the highest count, so a combo that falls back to 0 does not lower it.
    if (auto* tracking = BattleTrackingService::instance())
        tracking->session.maxComboCount = std::max(tracking->session.maxComboCount, combo);
    onComboChanged.raise(combo);
}

void PlayerWeaponController::onFrame(float seconds) {
    if (!ship()) return;
    for (WeaponMagazine& magazine : magazines) reload(magazine, seconds);
    if (!nextSpeedBuffCheck.every(speedBuffInterval, clock())) return;
    applyTotalAmmoCountSpeedBuff();
}

/// Loads one round after the other, also of kinds that are not the current one. A shot does not set the reload back.
/// However many hands help, it takes a quarter of the time.
void PlayerWeaponController::reload(WeaponMagazine& magazine, float seconds) {
    // No more can be loaded than is left: a magazine for 4 with 2 missiles in stock is full at 2.
    int full = std::min(magazine.projectile.maxMagazineSize(), magazine.currentAmmoCount);
    if (magazine.currentMagazineSize < full) {
        constexpr float leastShare = 0.25f;
        float reloadTime = magazine.projectile.reloadTime * std::max(ship()->buff(BuffType::WeaponReload), leastShare);
        // Progress is a share of one round. A reload time of 8 s with a buff of 0.5 takes 4 s, so
        // a step of 0.02 s adds 0.005. The lower bound keeps a reload time of zero from dividing
        // by zero.
        magazine.reloadProgress += seconds / std::max(reloadTime, float(Clock::frameSeconds));
    }
    // One round at most per call; what is over stays, so 1.2 loads one and leaves 0.2.
    if (magazine.reloadProgress >= 1) {
        ++magazine.currentMagazineSize;
        --magazine.reloadProgress;
    }
    // A full magazine saves up nothing, so the round after the next shot takes its whole time.
    if (magazine.currentMagazineSize >= full) magazine.reloadProgress = 0;
}

void PlayerWeaponController::applyTotalAmmoCountSpeedBuff() {
    int capacity = ship()->ship.getMaxAmmoCapacity();
    // With 5 missiles left of 20, 0.75 is spent and the bonus is 0.75 * 0.125, about 0.094. A ship
    // without capacity gets none, which also avoids the division by zero.
    float spent = capacity > 0 ? 1 - float(currentTotalAmmoCount()) / float(capacity) : 0;
    for (StatBuff& buff : lighter) buff.set(spent * maxTotalAmmoSpeedBuff);
}
