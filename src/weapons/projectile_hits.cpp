// What a missile meets, and how it ends.

#include <algorithm>

#include "combat/battle_mission.h"
#include "combat/battle_tracking_service.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/constants.h"
#include "ships/damage.h"
#include "ships/ship_controller.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/projectile_controller.h"

/// What is left of a missile of the own side, below the hard difficulty.
static constexpr float friendlyFire = 0.05f;
/// An impact is seen this far ahead of the missile's middle.
static constexpr float impactAhead = 2.5f;

// Contact with these leaves the missile flying.
static bool isScenery(const SceneObject& object) {
    return object.tag == Constants::Tag::Boundary || object.tag == Constants::Tag::Environment ||
           object.tag == Constants::Tag::UI;
}

static void countInterception() {
    if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.projectilesIntercepted;
}

void ProjectileController::onContactEnter(const Contact& contact) {
    SceneObject& other = contact.other.object();
    // Too early a contact is dropped without being noted in excludeIds, so the same hull can still
    // be met later, when the blast opens.
    if (distanceTravelled() < projectile.minArmingDistance || isScenery(other)) return;
    if (auto* missile = other.get<ProjectileController>()) {
        // meetsFirst stands last because asking it also notes the object. Missiles of the same
        // side are left unnoted and pass each other.
        if (missile->side != side && meetsFirst(other)) collideWithProjectile(*missile);
        return;
    }
    auto* ship = ShipController::of(contact.other);
    // The owner's number is compared, not a pointer, so this holds after the ship is gone. It also
    // keeps the blast off the ship that fired.
    if (!ship || ship->object().number() == owner || !meetsFirst(ship->object())) return;
    if (ship->unitType != UnitType::Fighter) {
        collideWithShip(*ship);
        // Hulls that the standing blast meets come this way too. They are hurt above, and this
        // call then returns at once.
        onDestroyProjectile();
    } else if (isDestroyed) {  // fighters slip past the missile itself, but not past its blast
        hurt(*ship);
        if (isPlayerOwned()) registerAsCombo();
    }
}

// Asking has an effect: the number is noted, and the next question about the same object gets
// false. A hull with several colliders is thereby hit once, since the ship's object is noted and
// not the collider's.
bool ProjectileController::meetsFirst(const SceneObject& other) {
    if (std::ranges::count(excludeIds, other.number())) return false;
    excludeIds.push_back(other.number());
    return true;
}

void ProjectileController::collideWithShip(ShipController& ship) {
    // Asked before the damage is dealt. Afterwards a ship killed by this very hit would count as
    // dead, and the combo would miss it.
    if (isFlagshipOwned && !ship.isDeadOrDestroyed()) registerAsCombo();
    hurt(ship);
    Vector3 ahead = transform().forward(), place = transform().position() + ahead * impactAhead;
    if (!impactEffect.empty())
        engine().effects.play(impactEffect,
                              {.position = place, .rotation = looking(-ahead), .scale = transform().scale().x});
    if (!impactSound.empty() && ship.isPlayerOwned()) engine().sound.play(impactSound, {.position = place});
    onDidCollideWithShip.raise(ship);
}

void ProjectileController::hurt(ShipController& ship) {
    Damage damage{.type = ShipDamageResult::DamageType::Projectile,
                  .roll = projectile.calculateFinalDamage(),
                  .minDamage = projectile.minDamage,
                  .maxDamage = projectile.maxDamage,
                  .position = transform().position(),
                  .sourceId = owner ? std::optional(owner) : std::nullopt,
                  .isPlayerOwned = isPlayerOwned(),
                  .armorDamage = ship.unitType == UnitType::Fighter ? 0 : projectile.armorDamage};
    // Sides are told apart by the objects' tags. Ships with the missile's own tag lose no
    // subsystems at any difficulty, and below hard their share is 0.05: 5 of 100.
    if (ship.object().tag != object().tag)
        damage.subsystemDamage =
            DamageUtils::calculateSubsystemDamage(projectile.minSubsystemDamage, projectile.maxSubsystemDamage,
                                                  projectile.subsystemDmgBiases, projectile.subsystemDmgChance);
    else if (BattleMission::difficulty() != MissionDifficulty::Hard) damage.share = friendlyFire;
    ship.receive(damage);
}

/// Each takes what the other has left. The other one settles its own side of the meeting when it is told.
void ProjectileController::collideWithProjectile(ProjectileController& other) {
    // Read before either side loses anything. A missile already destroyed counts with its full hit
    // points, as those it has left may be zero and its blast would then take nothing.
    float taken = other.isDestroyed ? other.projectile.maxHitPoints : std::max(other.hitPoints, 0.f);
    // Held at zero from below, for taking away a negative number would give the other one hit
    // points back.
    other.hitPoints -= std::max(hitPoints, 0.f);
    if (!receiveDamage(taken) || !isPlayerOwned()) return;
    countInterception();
    registerAsCombo();
}

void ProjectileController::registerAsCombo() {
    // The exchange sets the flag and returns its old value, so one missile adds one at most,
    // however many ships its blast meets. The flag also tells onDestroy that the row is not
    // broken.
    if (!projectile.countAsCombo || std::exchange(isComboRegistered, true)) return;
    if (auto* weapons = PlayerWeaponController::instance()) weapons->setComboCount(weapons->comboCount() + 1);
    if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.projectileHits;
}

// Goes on returning true once the hit points are used up; onDestroyProjectile takes care of being
// called again.
bool ProjectileController::receiveDamage(float damage) {
    hitPoints -= damage;
    if (hitPoints > 0) return false;
    onDestroyProjectile();
    return true;
}

bool ProjectileController::onTurretDamageReceived(float damage) {
    bool hasEnded = receiveDamage(damage);
    if (hasEnded && isFlagshipOwned) countInterception();
    return hasEnded;
}

void ProjectileController::onDestroyProjectile() {
    if (isDestroyed) return;
    spawnExplosionEffect();
    // Set before the collider goes on again, since onContactEnter reads it to tell the blast from
    // the missile itself.
    isDestroyed = true;
    auto& blast = require<SphereCollider>();
    // The collider grows with its object, so the scale is divided out: an explosion radius of 6 at
    // scale 2 needs 3 here. Only x is read, which takes the scale to be even on all axes.
    blast.radius = projectile.explosionRadius / transform().scale().x;
    // Off and on, it also meets the hull that it entered before it was armed.
    blast.setEnabled(false);
    blast.setEnabled(true);
    require<ModelRenderer>().setEnabled(false);
    engine().effects.stop(trail);
    removeMarks();
    // The object has to outlive its picture, because the blast finds its victims through contacts
    // that arrive after this.
    object().destroyAfter(destroyDelay);
}

/// One that was shot down bursts into sparks, so that the player sees his guns at work.
void ProjectileController::spawnExplosionEffect() {
    constexpr float shotDownVolume = 0.4f;
    // Told by the hit points alone: one that ends at a hull or at its point with some left
    // explodes normally. So does one without a shotDownEffect, and at full volume.
    bool isShotDown = hitPoints <= 0 && !shotDownEffect.empty();
    Vector3 place = transform().position();
    if (isShotDown)
        engine().effects.play(shotDownEffect,
                              {.position = place, .scale = transform().scale().x, .velocity = velocity()});
    else if (!explosionEffect.empty())
        engine().effects.play(explosionEffect,
                              {.position = place, .scale = projectile.explosionRadius / explosionEffectReach});
    float volume = explosionSoundVolumeMultiplier * (isShotDown ? shotDownVolume : 1);
    if (!explosionSound.empty()) engine().sound.play(explosionSound, {.volume = volume, .position = place});
}

// Runs at the explosion and again from onDestroy, so each handle is tested before use.
void ProjectileController::removeMarks() {
    if (cursorInstance) cursorInstance->destroy();
    for (auto& marker : debugMarkers)
        if (marker) marker->destroy();
}

void ProjectileController::onDestroy() {
    // A closing scene takes missiles away that have not missed. They must not reset the combo.
    if (scene().unloading()) return;
    removeMarks();
    auto* weapons = PlayerWeaponController::instance();
    // Judged here and not at the explosion, because the blast can still earn the combo while it
    // stands.
    if (weapons && isPlayerOwned() && projectile.countAsCombo && !isComboRegistered) weapons->setComboCount(0);
}
