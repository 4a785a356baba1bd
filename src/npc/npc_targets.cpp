#include "npc/npc_targets.h"

#include "battle/mission_config_service.h"
#include "foundation/records/damage_utils.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

ShipController* NPCTargets::closestShip(const ShipController& self, float playerFocus, float aggression) {
    auto* mission = MissionConfigService::instance();
    if (!mission) return nullptr;
    const ShipInstanceManager& units = mission->shipManager();
    Vector3 place = self.transform().position();
    auto first = [&](const ShipInstanceManager::Units& candidates) -> ShipController* {
        for (ShipController* unit : candidates)
            if (unit != &self) return unit;
        return nullptr;
    };
    ShipController *enemy = first(units.findEnemyShipsByDistance(place)), *ours = first(units.findFriendlyShipsByDistance(place)),
                   *player = units.playerShip();
    if (player && player != &self && !player->isDeadOrDestroyed() && DamageUtils::getRandomBool(playerFocus)) ours = player;
    bool attacks = DamageUtils::getRandomBool(aggression);
    return self.isEnemyNPC() == attacks ? ours : enemy;
}
