/*
 * Builds a unit's turrets from its loadout, pairing mounts and items by their index, and finds
 * them again among the unit's children.
 */
#include "weapons/ship_turrets_manager.h"

#include "engine/scene/scene.h"
#include "foundation/saves/prefs_service.h"
#include "weapons/turret_controller.h"

static const RegisterComponent<ShipTurretsManager> registered;

void ShipTurretsManager::spawnTurrets() {
    // Old turrets go first, or a second call would put new ones on top of them.
    for (TurretController* old : turrets()) old->object().destroy();
    auto& unit = require<ShipController>();
    auto mounts = unit.turretSpawns();
    // The shorter list decides: 4 mounts and 6 items give 4 turrets at most.
    for (size_t i = 0; i < std::min(mounts.size(), unit.ship.turretLoadout.size()); ++i) {
        const TurretInventoryItem& item = unit.ship.turretLoadout[i];
        // An empty entry leaves its mount bare without shifting those behind it.
        if (item.prefabName.empty()) continue;
        // The player's primary unit prefers the record he owns; without one, the record of that
        // name serves.
        const Turret* owned = unit.isPlayerPrimaryUnit ? PrefsService::getOwnedTurret(item.itemId) : nullptr;
        const Turret* record = owned ? owned : Turret::named(item.prefabName);
        if (!record) {
            logWarning("no turret " + item.prefabName);
            continue;
        }
        scene().create("turret", {.parent = mounts[i]}).add<TurretController>().setup(*record, unit);
    }
}

std::vector<TurretController*> ShipTurretsManager::turrets() const { return object().allInChildren<TurretController>(Which::All); }
