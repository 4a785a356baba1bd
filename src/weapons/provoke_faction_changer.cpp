/*
 * Adds up what the player's flagship does to this unit and turns the unit against him when it is
 * too much. Blows arrive through the ship's damage event, from onStart until provoke ends the
 * subscription. On the way each crossed mark raises a protest in the battle news.
 */
#include "weapons/provoke_faction_changer.h"

#include "combat/battle_news.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/weapon_disguise_controller.h"

static const RegisterComponent<ProvokeFactionChanger> registered;

void ProvokeFactionChanger::fields(Fields& f) {
    f("newFaction", newFaction);
    f("dmgThreshold", dmgThreshold);
    f("triggerDisguisedWeapons", triggerDisguisedWeapons);
}

void ProvokeFactionChanger::onStart() {
    require<ShipController>().onDamageReceived.subscribe(*this, &ProvokeFactionChanger::onDamageReceived);
}

void ProvokeFactionChanger::onDamageReceived(const ShipDamageResult& blow) {
    constexpr float firstWarning = 0.1f, lastWarning = 0.8f;
    static const std::vector texts{1, 2, 3, 4, 5, 6};
    const auto& unit = require<ShipController>();
    const ShipController* player = ShipInstanceManager::flagship();
    // Blows from others, and those on a unit that is dead or already on the new side, do not add
    // to the sum.
    if (!player || blow.sourceId != player->object().number() || !unit.running() || unit.isDeadOrDestroyed() ||
        unit.faction() == newFaction)
        return;
    const float before = std::exchange(currentDmg, currentDmg + blow.damageValue);
    for (float part : {firstWarning, lastWarning})
        if (before < part * dmgThreshold && currentDmg > part * dmgThreshold)
            BattleNews::current().onProtest.raise(
                unit, "friendly_fire_msg_" + std::to_string(Random::another(texts, lastText)));
    // The sum before this blow decides. At a threshold of 100, a blow from 90 to 120 is let pass,
    // and the next one provokes.
    if (before > dmgThreshold) provoke();
}

void ProvokeFactionChanger::provoke() {
    auto& unit = require<ShipController>();
    unit.onDamageReceived.unsubscribe(*this);
    unit.setFaction(newFaction);
    unit.toggleAllShipBehaviors(*this, true);
    auto* disguise = unit.get<WeaponDisguiseController>();
    if (disguise && triggerDisguisedWeapons) disguise->ejectDisguisesAndSpawnWeapons();
    // Raised last, so that listeners find the unit on its new side.
    onProvokeFactionChanged.raise(newFaction);
}
