/*
 * Chooses when, with what and at whom a unit without a player fires. Each frame throws the dice
 * between attack and defend, and both wait for the same nextFire, so an interceptor delays the
 * next volley and a volley the next interceptor. Both also pass through load, which refuses a bad
 * shot, starts the reload and picks the tube. The target stays until it becomes invalid or an
 * attack finds the switch interval over.
 */
#include "npc/npc_weapon_controller.h"

#include <algorithm>

#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "npc/npc_targets.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/missiles/zigzag_projectile_controller.h"
#include "weapons/target_prediction_controller.h"

static const RegisterComponent<NPCWeaponController> registered;

/// However eager a ship is, it fires at most so many seconds before it has reloaded.
static constexpr float mostHaste = 1;
// The oldest number is dropped as soon as the list reaches this size, so between shots it holds at
// most 99. A missile whose number was dropped counts as unanswered again.
static constexpr size_t mostRememberedMissiles = 100;
/// About the seconds in which the ring takes a new range.
static constexpr float ringSmoothing = 0.5f;

void NPCWeaponController::fields(Fields& f) {
    f("startDelay", startDelay);
    f("targetSwitchInterval", targetSwitchInterval);
    f("playerFocusPriority", playerFocusPriority);
    f("maxOrvikMultiplier", maxOrvikMultiplier);
    f("ignoreWeaponRanges", ignoreWeaponRanges);
    f("debug", debug);
    f("interceptorProjectileEnemy", interceptorProjectileEnemy);
    f("interceptorProjectileFriendly", interceptorProjectileFriendly);
    f("attackRangeVisualized", attackRangeVisualized);
    f("activeColor", activeColor);
    f("inactiveColor", inactiveColor);
}

const NPCBehavior& NPCWeaponController::npcBehavior() const {
    return ownBehavior ? *ownBehavior : require<ShipController>().ship.npcBehavior();
}

// The selection is an index into the magazines, so it is dropped before they are set up anew.
// Until the next selectCurrentWeapon, selectedWeapon gives null and the range is 0.
void NPCWeaponController::setupWeaponPrefabs() {
    hasSelection = false;
    setup(require<ShipController>());
}

void NPCWeaponController::onEnable() { start = {clock(), startDelay}; }

void NPCWeaponController::onDisable() {
    if (areaVisualizer) areaVisualizer->object().destroy();
}

void NPCWeaponController::onStart() {
    // This copies the behaviour that holds now, so a later change to the unit's record does not
    // reach it. One that was set before the start is kept.
    setup(npcBehavior());
    setupWeaponPrefabs();
    require<ShipController>().onSetup.subscribe(*this, &NPCWeaponController::setupWeaponPrefabs);
    // Former enemies may now be friends. Without a target, the next attack looks for one at once
    // and does not wait for the switch interval.
    require<ShipController>().onFactionChanged.subscribe(*this, [this](Faction) { setTarget(nullptr); });
    setClosestShipAsTarget();
}

void NPCWeaponController::onFrame(float seconds) {
    if (seconds <= 0 || ship()->isDeadOrDestroyed()) return;
    // The delay is restarted in each frame in which weaponsOff is held, so it counts in full from
    // the release.
    if (ship()->weaponsOff.held()) start = {clock(), startDelay};
    if (!start.isDue(clock())) return;
    // With an aggression of 0.7, about 70 of 100 frames attack. A defending frame without a threat
    // leaves nextFire alone, so the next attacking frame can still fire.
    currentMode = Random::chance(npcBehavior().aggression) ? NPCAttackMode::Attack : NPCAttackMode::Defend;
    if (currentMode == NPCAttackMode::Attack) attack();
    else defend();
    updateAreaVisualization(seconds);
}

bool NPCWeaponController::isTargetShipValid() const {
    return target && !target->isDeadOrDestroyed() && isHostile(target->faction(), ship()->faction());
}

void NPCWeaponController::setClosestShipAsTarget() {
    setTarget(NPCTargets::closestHostileShip(*ship(), playerFocusPriority));
}

// The event goes out before target is replaced: a handler that asks targetShip() meanwhile still
// gets the old ship and has to use the argument. Setting the same ship again raises nothing.
void NPCWeaponController::setTarget(ShipController* unit) {
    if (unit != target.get()) onTargetChanged.raise(unit);
    target = unit;
}

/// Each missile of a volley has its own kind and its own point; those that would fall out of range stay aboard.
void NPCWeaponController::attack() {
    // This comes before the check of nextFire, so the target is kept up to date during a reload,
    // too.
    if (!isTargetShipValid() || nextTargetSwitch.isDue(clock())) {
        nextTargetSwitch = {clock(), targetSwitchInterval};
        setClosestShipAsTarget();
    }
    if (!nextFire.isDue(clock())) return;
    // The number of shots is the draw rounded up: with a count of 4 and a multiplier of 1, a draw
    // of 2.3 gives three. Reloading is checked once, before the volley; each missile then sets
    // nextFire again, so the last one to leave decides the pause. A shot that load refuses still
    // counts towards the volley.
    float volley = Random::real(1, maxOrvikMultiplier * float(npcBehavior().maxOrvikCount));
    for (int shots = 0; float(shots) < volley && isTargetShipValid(); ++shots) {
        selectCurrentWeapon();
        fireCurrentWeaponAt(aimPoint());
    }
}

/// The missile goes somewhere about its target; or, if the ship can aim ahead and the player shows it the way, to where
/// they meet.
Vector3 NPCWeaponController::aimPoint() {
    const NPCBehavior& behavior = npcBehavior();
    std::optional<Vector3> ahead;
    // Without a selected weapon or a solution, ahead stays empty and the point is scattered about
    // the target instead.
    if (const WeaponMagazine* weapon = selectedWeapon(); weapon && behavior.canAimbot)
        ahead = TargetPredictionController::getPredictionSolution(*ship(), *target, weapon->projectile);
    return ahead ? *ahead : addVarianceToPoint(target->transform().position(), behavior.targetVariance);
}

void NPCWeaponController::defend() {
    if (!nextFire.isDue(clock())) return;
    ProjectileController* threat = closestUnansweredProjectile();
    if (!threat) return;
    const Projectile* kind =
        Projectile::named(ship()->isFriendlyNPC() ? interceptorProjectileFriendly : interceptorProjectileEnemy);
    // The position of the threat serves load for its checks of range and hull. The launch then
    // gets the missile itself as its target, so that the interceptor follows it.
    std::optional<MissileLaunch> launch = kind ? load(*kind, threat->transform().position()) : std::nullopt;
    if (!launch) return;
    launch->targetPoint.reset();
    launch->targetTransform = threat->object();
    if (auto* path = fire(std::move(*launch)).get<ZigzagProjectileController>()) path->lookaheadHoming = true;
    // The threat is remembered only after a launch. One that was out of range stays unanswered and
    // is tried again in a later frame.
    excludeProjectileIDs.push_back(threat->number());
    if (excludeProjectileIDs.size() >= mostRememberedMissiles) excludeProjectileIDs.pop_front();
}

/// Enemies answer the player's missiles alone, not those of his allies.
ProjectileController* NPCWeaponController::closestUnansweredProjectile() const {
    const WeaponSpawnController& sky = WeaponSpawnController::current();
    Vector3 here = transform().position();
    for (ProjectileController* missile :
         ship()->isEnemyNPC() ? sky.findPlayerProjectiles(here) : sky.findEnemyProjectiles(here))
        if (!std::ranges::count(excludeProjectileIDs, missile->number())) return missile;
    return nullptr;
}

// The kinds roll in the order of the magazines, so earlier ones have an advantage. With two kinds
// at a frequency of 0.5, the first wins half of the time and the second a quarter; the last
// quarter is drawn evenly, which makes 62.5 to 37.5 percent.
void NPCWeaponController::selectCurrentWeapon() {
    std::vector<size_t> left;
    for (size_t i = 0; i < magazines.size(); ++i)
        if (magazines[i].currentAmmoCount > 0) left.push_back(i);
    hasSelection = !left.empty();
    if (!hasSelection) return;
    auto chosen =
        std::ranges::find_if(left, [&](size_t i) { return Random::chance(magazines[i].projectile.fireFrequency); });
    setCurrentWeaponIndex(int(chosen != left.end() ? *chosen : Random::pick(left)));
}

WeaponMagazine* NPCWeaponController::selectedWeapon() { return hasSelection ? getCurrentWeapon() : nullptr; }

float NPCWeaponController::currentWeaponRange() {
    WeaponMagazine* weapon = selectedWeapon();
    return weapon ? getWeaponRange(weapon->projectile) : 0;
}

ProjectileController* NPCWeaponController::fireCurrentWeaponAt(Vector3 point) {
    WeaponMagazine* weapon = selectedWeapon();
    if (!weapon || weapon->currentAmmoCount <= 0) return nullptr;
    std::optional<MissileLaunch> launch = load(weapon->projectile, point);
    if (!launch) return nullptr;
    // Ammunition is counted only after load has agreed, so a refused shot costs nothing. The name
    // is looked up first because the square brackets would add an entry to the loadout for a kind
    // that it does not list.
    --weapon->currentAmmoCount;
    auto& listed = ship()->ship.ammoLoadout;
    if (const std::string& name = weapon->projectile.prefabName; listed.contains(name)) --listed[name].ammoCount;
    return &fire(std::move(*launch));
}

// Refusals come before nextFire is set, so a shot that cannot be fired costs no reload time. The
// range is measured from the middle of the unit, not from the tube.
std::optional<MissileLaunch> NPCWeaponController::load(const Projectile& kind, Vector3 point) {
    if (!ignoreWeaponRanges && distance(transform().position(), point) > getWeaponRange(kind)) return {};
    const auto& tubes = ship()->shotSpawns();
    if (tubes.empty() || !ship()->isPointOutsideShip(point)) return {};
    float reload = kind.reloadTime * ship()->buff(BuffType::WeaponReload);
    // A negative minFireDelay shortens the pause, but by no more than mostHaste. A reload of 8
    // seconds with a delay of -3 gives 7 seconds, with a delay of 2 it gives 10.
    nextFire = {clock(), reload + std::max(npcBehavior().minFireDelay, -mostHaste)};
    if (debug) ProjectileDebugUtils::drawDebugCube(point, 10, ProjectileDebugUtils::red).destroyAfter(2);
    return prepareLaunch(kind, *Random::pick(tubes), point);
}

void NPCWeaponController::updateAreaVisualization(float seconds) {
    // The range is that of the kind selected last, so the ring changes with the selection and is
    // absent before the first one.
    float range = attackRangeVisualized && !ignoreWeaponRanges && target ? currentWeaponRange() : 0;
    if (range <= 0) {
        if (areaVisualizer) areaVisualizer->object().destroy();
        return;
    }
    if (!areaVisualizer) {
        areaVisualizer = scene().instantiate("mslRing", {.parent = &object()}).require<RingRenderer>();
        // A new ring starts at its full size; only later changes of range are smoothed.
        areaVisualizer->radius = range;
    }
    // The ring is a child of the unit and would tilt with it, so its rotation is reset in each
    // frame.
    areaVisualizer->transform().setRotation(Quaternion());
    areaVisualizer->radius = follow(areaVisualizer->radius, range, areaDampVelocity, ringSmoothing, seconds);
    areaVisualizer->colour =
        distance(transform().position(), target->transform().position()) <= range ? activeColor : inactiveColor;
}
