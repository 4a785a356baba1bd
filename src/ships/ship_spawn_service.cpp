#include "ships/ship_spawn_service.h"

#include "battle/mission_config_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_loot_drop_controller.h"
#include "weapons/player_weapon_controller.h"

/// Room that a ship needs around it.
static constexpr float safeRadius = 10;

ShipController& ShipSpawnService::spawnPlayerShip(Vector3 place, const Ship* record) {
    const Ship& ship = record ? *record : PrefsService::currentPlayerShip();
    SceneObject& object = Engine::current().scene().instantiate(ship.prefabName, {.position = place});
    auto& unit = object.require<ShipController>();
    unit.isPlayerPrimaryUnit = true;
    unit.setup(ship);
    PlayerWeaponController::current().setup(unit);
    if (auto* mission = MissionConfigService::instance()) mission->shipManager().setPlayerShip(unit);
    return unit;
}

std::vector<ShipController*> ShipSpawnService::spawnUnits(Faction faction, const std::vector<Ship>& records,
                                                          const std::vector<Pose>& locations, const Options& options) {
    std::vector<ShipController*> units;
    for (size_t i = 0; i < records.size(); ++i) {
        bool hasOwn = i < locations.size() && !options.shuffleLocations;
        units.push_back(
            &spawnUnit(faction, records[i], locations.at(hasOwn ? i : size_t(Random::whole(0, int(locations.size())))), options));
    }
    return units;
}

ShipController& ShipSpawnService::spawnUnit(Faction faction, const Ship& record, const Pose& location, const Options& options) {
    Scene& scene = Engine::current().scene();
    Vector3 place = options.spawnSafely ? ShipArrival::getSafeSpawnPoint(location.position, safeRadius) : location.position;
    auto& unit = scene.instantiate(record.prefabName, {.position = place, .rotation = location.rotation}).require<ShipController>();
    unit.setup(record);
    unit.setFaction(faction);
    if (faction == Faction::Enemy && !unit.get<ShipLootDropController>()) unit.object().add<ShipLootDropController>();
    if (auto* mission = MissionConfigService::instance()) {
        mission->shipManager().onSpawned.raise(unit);
        if (options.addToInstances) mission->shipManager().add(unit, faction);
        else mission->shipManager().remove(unit);
    }
    if (options.animate)
        ShipArrival::animateShipSpawn(unit, place, {.delay = 0}, [unit = Handle<ShipController>(unit), onArrived = options.onArrived] {
            if (unit && onArrived) onArrived(*unit);
        });
    return unit;
}
