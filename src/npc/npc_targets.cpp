#include "npc/npc_targets.h"

#include "foundation/records/damage_utils.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static ShipController* playerShipUnless(const ShipController& self) {
    ShipController* player = ShipInstanceManager::flagship();
    return player && player != &self && !player->isDeadOrDestroyed() ? player : nullptr;
}

static ShipController* closestAmong(bool enemies, const ShipController& self, float playerFocus) {
    auto* registry = ShipInstanceManager::instance();
    if (!registry) return nullptr;
    if (ShipController* player = playerShipUnless(self); player && !enemies && DamageUtils::getRandomBool(playerFocus))
        return player;
    const ShipInstanceManager& units = *registry;
    Vector3 here = self.transform().position();
    for (ShipController* unit :
         enemies ? units.findEnemyShipsByDistance(here) : units.findFriendlyShipsByDistance(here))
        if (unit != &self) return unit;
    return enemies ? nullptr : playerShipUnless(self);
}

ShipController* NPCTargets::closestHostileShip(const ShipController& self, float playerFocus) {
    return closestAmong(!self.isEnemyNPC(), self, playerFocus);
}

ShipController* NPCTargets::getClosestShipAsTarget(const ShipController& self, float playerFocus, float aggression) {
    ShipController* choice = DamageUtils::getRandomBool(aggression)
                                 ? closestHostileShip(self, playerFocus)
                                 : closestAmong(self.isEnemyNPC(), self, playerFocus);
    return choice ? choice : playerShipUnless(self);
}
