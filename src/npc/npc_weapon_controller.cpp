#include "npc/npc_weapon_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/engine.h"
#include "engine/math/random.h"
#include "npc/npc_targets.h"
#include "ships/ship_controller.h"
#include "weapons/projectile_controller.h"
#include "weapons/weapon_spawn_controller.h"

static const RegisterComponent<NPCWeaponController> registered;

static constexpr double targetSwitchInterval = 5;
/// However eager a ship is, it fires at most this much earlier than it has reloaded, in seconds.
static constexpr float earliest = -1;

void NPCWeaponController::fields(Fields& f) { f("startDelay", startDelay), f("playerFocusPriority", playerFocusPriority); }

void NPCWeaponController::onStart() {
    setup(require<ShipController>());
    nextFire = clock().gameSeconds + startDelay;
}

void NPCWeaponController::onFrame(float) {
    if (ship()->isDeadOrDestroyed() || ship()->weaponsOff.held() || ship()->shotSpawns().empty() || clock().gameSeconds < nextFire) return;
    if (DamageUtils::getRandomBool(ship()->ship.npcBehavior().aggression)) attack();
    else defend();
}

/// In the order of its slots, each as likely as the missile is common; any when none of them came up.
bool NPCWeaponController::selectWeapon() {
    std::vector<int> ready;
    for (size_t i = 0; i < magazines.size(); ++i)
        if (magazines[i].canBeFired()) ready.push_back(int(i));
    if (ready.empty()) return false;
    auto chosen =
        std::ranges::find_if(ready, [&](int i) { return DamageUtils::getRandomBool(magazines[size_t(i)].projectile.fireFrequency); });
    setCurrentWeaponIndex(chosen != ready.end() ? *chosen : Random::pick(ready));
    return true;
}

void NPCWeaponController::attack() {
    if (!target || target->isDeadOrDestroyed() || clock().gameSeconds >= nextTarget) {
        nextTarget = clock().gameSeconds + targetSwitchInterval;
        target = NPCTargets::closestHostileShip(*ship(), playerFocusPriority);
    }
    if (!target || !selectWeapon()) return;
    const NPCBehavior& behavior = ship()->ship.npcBehavior();
    const Projectile& missile = getCurrentWeapon()->projectile;
    Vector3 place = target->transform().position();
    if (distance(place, transform().position()) > missile.range * behavior.rangeMultiplier) return;

    nextFire = clock().gameSeconds +
               std::max(0.f, missile.reloadTime * ship()->buff(BuffType::WeaponReload) + std::max(earliest, behavior.minFireDelay));
    int volley = int(std::ceil(Random::real(1, std::max(1.f, float(behavior.maxOrvikCount)))));
    for (int shot = 0; shot < volley && selectWeapon(); ++shot) fire(spendRound(addVarianceToPoint(place, behavior.targetVariance)));
}

MissileLaunch NPCWeaponController::spendRound(Vector3 point) {
    const auto& tubes = ship()->shotSpawns();
    --getCurrentWeapon()->currentAmmoCount;
    return prepareLaunch(getCurrentWeapon()->projectile, *Random::pick(tubes), point);
}

void NPCWeaponController::defend() {
    ProjectileController* nearest = nullptr;
    float nearestDistance = 999;
    for (ProjectileController* missile : scene().all<ProjectileController>()) {
        float away = distance(missile->transform().position(), transform().position());
        if (missile->isDeadOrDestroyed() || missile->faction() == ship()->faction() || away >= nearestDistance ||
            std::ranges::find(intercepted, missile->number()) != intercepted.end())
            continue;
        nearest = missile, nearestDistance = away;
    }
    if (!nearest || !selectWeapon()) return;
    nextFire = clock().gameSeconds + getCurrentWeapon()->projectile.reloadTime;
    fire(spendRound(nearest->transform().position()));
    intercepted.push_back(nearest->number());
    if (intercepted.size() > 100) intercepted.erase(intercepted.begin());
}
