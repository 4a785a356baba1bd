/*
 * Rates the fight by the distance to the nearest enemy and by how recently the player fired, and
 * lets the crew remark on it. Each frame drives two separate rhythms: a slow one renews the level
 * and raises the event when it changes, and a quicker one tries for a remark, but only while a
 * shot still counts as recent. Both measure the distance afresh, so remarks do not depend on the
 * stored level.
 */
#include "battle/battle_intensity_service.h"

#include "combat/battle_chatter_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<BattleIntensityService> registered;

/// Distances to the nearest enemy.
static constexpr float highIntensityThreshold = 75, moderateIntensityThreshold = 150;
/// Seconds: for which a launch counts, between two looks, and between two remarks of the crew.
static constexpr float lastPlayerWeaponFireThreshold = 10, updateInterval = 5, chatterInterval = 30;
static constexpr int framesBetweenRemarks = 30;

static bool isModerate(float distance) {
    return distance > highIntensityThreshold && distance < moderateIntensityThreshold;
}

void BattleIntensityService::onStart() {
    PlayerWeaponController::current().onProjectileFired.subscribe(
        *this, [this](ProjectileController&) { ceasefire = {clock(), lastPlayerWeaponFireThreshold}; });
}

void BattleIntensityService::onFrame(float) {
    if (nextIntensityUpdate.every(updateInterval, clock())) updateIntensity();
    if (hasJustFired() && clock().everyGameFrames(framesBetweenRemarks)) updateChatter();
}

std::optional<float> BattleIntensityService::distToClosestEnemy() const {
    const auto& units = require<ShipInstanceManager>();
    if (!units.playerShip() || !units.hasActiveEnemyShips()) return {};
    return units.findClosestEnemyShipDistance(units.playerShip()->transform().position());
}

bool BattleIntensityService::hasJustFired() const { return !ceasefire.isDue(clock()); }

void BattleIntensityService::updateIntensity() {
    BattleIntensity now = BattleIntensity::Low;
    if (std::optional<float> away = distToClosestEnemy()) {
        // A recent shot makes it High at any distance, even 400; without a flagship or enemies it
        // stays Low all the same.
        if (*away < highIntensityThreshold || hasJustFired()) now = BattleIntensity::High;
        else if (isModerate(*away)) now = BattleIntensity::Moderate;
    }
    // Raised while the field still holds the old level, which is the event's first argument.
    if (now != level) onIntensityChanged.raise(level, now);
    level = now;
}

void BattleIntensityService::updateChatter() const {
    using namespace ChatterInfo;
    std::optional<float> away = distToClosestEnemy();
    if (!away) return;
    // Distance alone decides here: 100 gives the moderate remark, 40 and 200 both the high one.
    Situation situation = isModerate(*away) ? Situation::BattleIntensityModerate : Situation::BattleIntensityHigh;
    BattleChatterService::play({Speaker::Any, situation}, 1, chatterInterval);
}
