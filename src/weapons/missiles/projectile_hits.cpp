// What a missile meets, and how it ends.

#include <algorithm>

#include "combat/battle_mission.h"
#include "combat/battle_tracking_service.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "ships/hull/damage.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/player_weapon_controller.h"

/// What is left of a missile of the own side, below the hard difficulty.
static constexpr float friendlyFire = 0.05f;
/// An impact is seen this far ahead of the missile's middle.
static constexpr float impactAhead = 2.5f;

/// A side spares its own people in their boats, and the player all boats that he can fetch: they lie where he clicks.
static bool sparesBoat(const ProjectileController& missile, const ShipController& unit) {
    const bool isOwn = unit.unitType == UnitType::EscapePod && unit.faction() == missile.faction();
    return isOwn || (missile.isPlayerOwned() && unit.canBeFetched());
}

void ProjectileController::onContactEnter(const Contact& contact) {
    if (auto* obstacle = ObstacleController::of(contact.other)) return collideWithObstacle(*obstacle);
    if (distanceTravelled() < projectile.minArmingDistance) return;
    if (auto* missile = contact.other.get<ProjectileController>()) {
        if (missile->faction() != faction() && meetsFirst(missile->object())) collideWithProjectile(*missile);
        return;
    }
    auto* ship = ShipController::of(contact.other);
    if (!ship || ship->object().number() == firedBy.id || sparesBoat(*this, *ship) || !meetsFirst(ship->object()))
        return;
    const bool isAfterIt = targetTransform && (targetTransform == ship->object() || targetTransform == ship->squadron);
    if (ship->unitType != UnitType::Fighter || (isAfterIt && !isDestroyed)) {
        collideWithShip(*ship);
        onDestroyProjectile();
    } else if (isDestroyed) {  // fighters slip past a missile that is not after them, but not past its blast
        hurt(*ship);
        if (isPlayerOwned()) registerAsCombo();
    }
}

bool ProjectileController::meetsFirst(const SceneObject& other) {
    if (std::ranges::count(excludeIds, other.number())) return false;
    excludeIds.push_back(other.number());
    return true;
}

void ProjectileController::collideWithShip(ShipController& ship) {
    if (firedBy.isFlagshipOwned && !ship.isDeadOrDestroyed()) registerAsCombo();
    hurt(ship);
    Vector3 ahead = transform().forward(), place = transform().position() + ahead * impactAhead;
    if (!impactEffect.empty())
        engine().effects.play(impactEffect,
                              {.position = place, .rotation = looking(-ahead), .scale = transform().scale().x});
    if (!impactSound.empty() && ship.isPlayerOwned()) engine().sound.play(impactSound, {.position = place});
    onDidCollideWithShip.raise(ship);
}

/// Allies of the player are not his own side: what he does to them hurts in full.
static bool isOwnSide(const MissileOwner& owner, const ShipController& ship) {
    return owner.side == Faction::Enemy ? ship.isEnemyNPC() : owner.side == Faction::Friendly && ship.isPlayerOwned();
}

void ProjectileController::hurt(ShipController& ship) {
    if (isDestroyed && !isBlastSeen) showBlast();
    Damage damage{.type = ShipDamageResult::DamageType::Projectile,
                  .roll = projectile.calculateFinalDamage(),
                  .minDamage = projectile.minDamage,
                  .maxDamage = projectile.maxDamage,
                  .position = transform().position(),
                  .sourceId = firedBy.id ? std::optional(firedBy.id) : std::nullopt,
                  .isPlayerOwned = isPlayerOwned(),
                  .armorDamage = ship.unitType == UnitType::Fighter ? 0 : projectile.armorDamage};
    if (!isOwnSide(firedBy, ship))
        damage.subsystemDamage =
            DamageUtils::calculateSubsystemDamage(projectile.minSubsystemDamage, projectile.maxSubsystemDamage,
                                                  projectile.subsystemDmgBiases, projectile.subsystemDmgChance);
    else if (BattleMission::difficulty() != MissionDifficulty::Hard) damage.share = friendlyFire;
    ship.receive(damage);
}

/// Each takes what the other has left. The other one settles its own side of the meeting when it is told.
void ProjectileController::collideWithProjectile(ProjectileController& other) {
    float taken = other.isDestroyed ? other.projectile.maxHitPoints : std::max(other.hitPoints, 0.f);
    other.hitPoints -= std::max(hitPoints, 0.f);
    if (!receiveDamage(taken) || !isPlayerOwned()) return;
    if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.projectilesIntercepted;
    registerAsCombo();
}

/// Each takes what the other has left, also before the missile is armed, which ends in any case. A side spares its own
/// mines.
void ProjectileController::collideWithObstacle(ObstacleController& obstacle) {
    bool isOwnMine = faction() != Faction::Neutral && obstacle.faction() == faction();
    if (isOwnMine || obstacle.damageOff.held() || !meetsFirst(obstacle.object())) return;
    float taken = std::max(obstacle.currentHitPoints(), 0.f);
    obstacle.receiveDamage(std::max(hitPoints, 0.f));
    onDestroyProjectile();
    hitPoints -= taken;
}

void ProjectileController::registerAsCombo() {
    if (!projectile.countAsCombo || std::exchange(isComboRegistered, true)) return;
    if (auto* weapons = PlayerWeaponController::instance()) weapons->setComboCount(weapons->comboCount() + 1);
    if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.projectileHits;
}

bool ProjectileController::receiveDamage(float damage) {
    hitPoints -= damage;
    if (hitPoints > 0) return false;
    onDestroyProjectile();
    return true;
}

void ProjectileController::onDestroyProjectile() {
    if (isDestroyed) return;
    spawnExplosionEffect();
    isDestroyed = true;
    auto& blast = require<SphereCollider>();
    blast.radius = projectile.explosionRadius / transform().scale().x;
    // Switched off and on, the blast also meets the hull that the missile entered before it was armed.
    blast.setEnabled(false);
    blast.setEnabled(true);
    require<ModelRenderer>().setEnabled(false);
    stopAllTrailEffects();
    removeMarks();
    removal = after(object(), destroyDelay, [this] { object().destroy(); });
}

void ProjectileController::explodeAndFlyOn() {
    if (!std::exchange(isDestroyed, false)) return spawnExplosionEffect();
    removal.stop();
    require<SphereCollider>().setEnabled(false);
}

void ProjectileController::stopAllTrailEffects() {
    engine().effects.stop(trail);
    engine().sound.stop(hum);
}

/// A missile that was shot down bursts into sparks, so that the player sees his guns at work. Its blast is seen when
/// somebody is in it.
void ProjectileController::spawnExplosionEffect() {
    constexpr float shotDownVolume = 0.4f;
    if (hitPoints > 0 || shotDownEffect.empty()) {
        showBlast();
    } else {
        engine().effects.play(
            shotDownEffect,
            {.position = transform().position(), .scale = transform().scale().x, .velocity = velocity()});
        soundBlast(shotDownVolume);
    }
    onSpawnExplosionEffect.raise();
}

void ProjectileController::showBlast() {
    isBlastSeen = true;
    if (!explosionEffect.empty())
        engine().effects.play(explosionEffect, {.position = transform().position(),
                                                .scale = projectile.explosionRadius / explosionEffectReach});
    soundBlast(1);
}

void ProjectileController::soundBlast(float volume) {
    if (!explosionSound.empty())
        engine().sound.play(explosionSound,
                            {.volume = explosionSoundVolumeMultiplier * volume, .position = transform().position()});
}

void ProjectileController::removeMarks() {
    if (cursorInstance) cursorInstance->destroy();
    for (auto& marker : debugMarkers)
        if (marker) marker->destroy();
}

void ProjectileController::onDestroy() {
    if (scene().unloading()) return;
    removeMarks();
    auto* weapons = PlayerWeaponController::instance();
    if (weapons && isPlayerOwned() && projectile.countAsCombo && !isComboRegistered) weapons->setComboCount(0);
}
