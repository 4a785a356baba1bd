/*
 * Places a gunship at a distance from its target and lets missiles follow the shots of its gun.
 * chooseFlight() turns the target into a goal and a heading for the flock, or falls back to the
 * formation when there is none. Separately, the gun's onFiredAtShip event leads to onFired(),
 * which tries a missile and spends ammunition. Single and dual missiles share one reload timer.
 */
#include "npc/squadrons/gunship_controller.h"

#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<GunshipController> registered;

/// The part of its gun's range at which a gunship holds its place.
static constexpr float attackRangeMultiplier = 0.75f;
static constexpr int attackPosUpdateInterval = 60;

void GunshipController::fields(Fields& f) {
    FighterController::fields(f);
    f("missile", missile);
    f("missileDamageMultiplier", missileDamageMultiplier);
    f("missileReloadMultiplier", missileReloadMultiplier);
    f("isHomingMissile", isHomingMissile);
    f("attackMovePosJitter", attackMovePosJitter);
}

ShipController* GunshipController::attacked() const {
    // A ship that was ordered shuts out the dogfight target even when dead: the result is then
    // null, not the next foe.
    if (ShipController* ordered = group()->focusTargetShip()) return ordered->isDeadOrDestroyed() ? nullptr : ordered;
    SceneObject* foe = group()->dogfightTarget();
    return foe ? foe->get<ShipController>() : nullptr;
}

bool GunshipController::canFireMissileAt(const ShipController& target) const {
    return !target.isDeadOrDestroyed() && nextMissileFire.isDue(clock());
}

float GunshipController::attackRange() const { return gun().shipRange() * attackRangeMultiplier; }

/// A place somewhere beside the straight way to the target, but just as far from it.
Vector3 GunshipController::calculateAttackPosition(const ShipController& target) const {
    const Vector3 here = transform().position(), there = target.transform().position(), way = normalized(here - there);
    // Measured from the hull, not the centre. With a gun range of 100 the place is 75 from the
    // nearest hull point; if that point is 10 from the centre on the same line, the place is 85
    // from the centre.
    const Vector3 straight = target.nearestHull(here) + way * attackRange();
    auto jitter = [](float most) { return Random::real(-most, most); };
    Vector3 beside = straight + normalized(cross(way, upward)) * jitter(attackMovePosJitter.x);
    beside.y = there.y + jitter(attackMovePosJitter.y);
    // The jitter changes only the direction. Scaling back to the length of the straight way, 85 in
    // that example, keeps a sideways shift from carrying the craft farther out.
    return there + normalized(beside - there) * distance(straight, there);
}

void GunshipController::chooseFlight(Flock::Craft& craft) {
    const ShipController* target = attacked();
    if (!target) {
        lastAttackPos.reset();
        return keepFormation(craft);
    }
    // The place is kept between draws, as fresh jitter on each call would make the goal jump
    // about.
    if (!lastAttackPos || clock().everyGameFrames(attackPosUpdateInterval, ordinal()))
        lastAttackPos = calculateAttackPosition(*target);
    craft.flight = Flock::Flight::Place;
    // Hulls may move while the stored place stays, so it is cleared of them anew on each call.
    craft.goal = group()->flock.clearOfHulls(*lastAttackPos);
    const Vector3 way = target->transform().position() - craft.position;
    craft.heading = normalized(way);
    // Within twice the gun's range, 200 for a range of 100, the nose stays on the target and the
    // flock lets the craft slide to its place.
    craft.keepsHeading = length(way) < gun().shipRange() * 2;
}

/// A gunship's gun minds no missiles, and only its shots at ships cost ammunition.
void GunshipController::setupWeapons() {
    gun().turret.canTargetProjectiles = false;
    gun().onFiredAtShip.subscribe(*this, &GunshipController::onFired);
}

void GunshipController::onFired(ShipController& target) {
    fireSingleMissile(target);
    // The round is spent even if no missile left, since fireSingleMissile() returns quietly during
    // a reload.
    spendAmmo();
}

float GunshipController::launch(ShipController& target, const SceneObject& tube) {
    const Projectile* kind = RuntimePrefabService::findSimilarWeapon(
        missile, unit().isEnemyNPC() ? Constants::PREFIX_ENEMY : Constants::PREFIX_PLAYER);
    // Without a matching projectile nothing is fired, and 0 seconds leave the timer with no wait.
    if (!kind) return 0;
    MissileLaunch shot{
        .projectile = *kind, .owner = unit(), .from = tube.transform.position(), .heading = tube.transform.rotation()};
    shot.projectile.minDamage *= missileDamageMultiplier;
    shot.projectile.maxDamage *= missileDamageMultiplier;
    shot.projectile.countAsCombo = false;
    if (isHomingMissile) shot.targetTransform = target.object();
    else shot.targetPoint = target.transform().position();
    BaseWeaponController::tryPlayShotSpawnAnimator(tube);
    WeaponSpawnController::current().spawnProjectile(std::move(shot));
    // Read from the template, because shot has been moved from by now.
    return kind->reloadTime;
}

void GunshipController::fireSingleMissile(ShipController& target) {
    const auto& tubes = unit().shotSpawns();
    if (!canFireMissileAt(target) || tubes.empty()) return;
    // A reload time of 8 seconds and a multiplier of 0.5 give a wait of 4.
    nextMissileFire = {clock(), launch(target, *Random::pick(tubes)) * missileReloadMultiplier};
}

void GunshipController::fireDualMissiles(ShipController& target) {
    // Asked once, before the loop: the first launch starts the timer, and a check for each tube
    // would hold back the second missile.
    if (!canFireMissileAt(target)) return;
    for (const auto& tube : unit().shotSpawns()) nextMissileFire = {clock(), launch(target, *tube)};
}
