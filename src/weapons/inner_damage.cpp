/*
 * Puts a fixed, pure damage through the ship's own receive(), and goes on to the tally and the
 * number on screen if that took something.
 */
#include "weapons/inner_damage.h"

#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "ships/hull/damage.h"
#include "ships/ship_controller.h"

void damageInside(ShipController& ship, float damage, bool isPlayers, Vector3 place) {
    const float taken =
        ship.receive({.type = ShipDamageResult::DamageType::Pure, .fixedDamage = damage, .isPlayerOwned = isPlayers});
    if (taken <= 0) return;
    // Stays null for a blow that is not the player's, and the tally is then skipped.
    auto* tracking = isPlayers ? BattleTrackingService::instance() : nullptr;
    if (tracking) tracking->session.damageDealt += damage;
    BattleNews::current().onDamageNumber.raise({place, damage, damage, damage, DamageTextType::Secondary});
}
