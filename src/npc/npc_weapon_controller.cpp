#include "npc/npc_weapon_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/timing/timing_extensions.h"
#include "npc/npc_targets.h"
#include "ships/ship_controller.h"
#include "weapons/projectile_controller.h"
#include "weapons/ship_weapon_controller.h"

static const RegisterComponent<NPCWeaponController> registered;

static constexpr double targetSwitchInterval = 5;
/// However eager a ship is, it fires at most this much earlier than it has reloaded, in seconds.
static constexpr float earliest = -1;
/// Between two missiles of a volley, so that one sees each leave its tube.
static constexpr double volleyStep = 0.15;

void NPCWeaponController::fields(Fields& f) { f("startDelay", startDelay), f("playerFocusPriority", playerFocusPriority); }
ShipController& NPCWeaponController::ship() const { return require<ShipController>(); }
void NPCWeaponController::onStart() { nextFire = clock().gameSeconds + startDelay; }

void NPCWeaponController::onFrame(float) {
    auto* weapons = get<ShipWeaponController>();
    if (!weapons || ship().isDeadOrDestroyed() || ship().weaponsOff.held() || clock().gameSeconds < nextFire) return;
    if (DamageUtils::getRandomBool(ship().ship.npcBehavior().aggression)) attack(*weapons);
    else defend(*weapons);
}

/// In the order of its slots, each as likely as the missile is common; any when none of them came up.
bool NPCWeaponController::selectWeapon(ShipWeaponController& weapons) {
    std::vector<int> ready;
    for (size_t i = 0; i < weapons.magazines.size(); ++i)
        if (weapons.magazines[i].canBeFired()) ready.push_back(int(i));
    if (ready.empty()) return false;
    auto chosen =
        std::ranges::find_if(ready, [&](int i) { return DamageUtils::getRandomBool(weapons.magazines[size_t(i)].record.fireFrequency); });
    weapons.selectWeapon(chosen != ready.end() ? *chosen : Random::pick(ready));
    return true;
}

void NPCWeaponController::attack(ShipWeaponController& weapons) {
    if (!target || target->isDeadOrDestroyed() || clock().gameSeconds >= nextTarget) {
        nextTarget = clock().gameSeconds + targetSwitchInterval;
        target = NPCTargets::closestHostileShip(ship(), playerFocusPriority);
    }
    if (!target || !selectWeapon(weapons)) return;
    const NPCBehavior& behavior = ship().ship.npcBehavior();
    const Projectile& missile = weapons.currentWeapon()->record;
    Vector3 place = target->transform().position();
    if (distance(place, transform().position()) > missile.range * behavior.rangeMultiplier) return;

    nextFire = clock().gameSeconds +
               std::max(0.f, missile.reloadTime * ship().buff(BuffType::WeaponReload) + std::max(earliest, behavior.minFireDelay));
    int volley = int(std::ceil(Random::real(1, std::max(1.f, float(behavior.maxOrvikCount)))));
    int shots = 0;
    while (shots < volley && weapons.currentWeapon()->canBeFired()) {
        float side = Random::chance(0.5f) ? 1.f : -1.f;
        auto aside = [&] { return Random::real(behavior.targetVariance.min, behavior.targetVariance.max) * side; };
        TimingExtensions::postDelayed(
            weapons, [&weapons, point = place + Vector3{aside(), 0, aside()}] { weapons.fire(point); }, float(shots * volleyStep));
        ++shots;
        if (shots >= weapons.currentWeapon()->loaded) break;
    }
}

void NPCWeaponController::defend(ShipWeaponController& weapons) {
    ProjectileController* nearest = nullptr;
    float nearestDistance = 999;
    for (ProjectileController* missile : scene().all<ProjectileController>()) {
        float away = distance(missile->transform().position(), transform().position());
        if (missile->isDeadOrDestroyed() || !missile->isEnemyOf(ship()) || away >= nearestDistance ||
            std::ranges::find(intercepted, missile->number()) != intercepted.end())
            continue;
        nearest = missile, nearestDistance = away;
    }
    if (!nearest || !selectWeapon(weapons)) return;
    nextFire = clock().gameSeconds + weapons.currentWeapon()->record.reloadTime;
    if (weapons.fire(nearest->transform().position(), &nearest->object())) intercepted.push_back(nearest->number());
    if (intercepted.size() > 100) intercepted.erase(intercepted.begin());
}
