/*
 * Turns ship records into units in the current scene. Whoever is spawned goes through the same
 * steps: a template is instantiated, the record is handed to setup, and in one-shot runs an
 * ability object is hung below the unit. Only then does the ShipInstanceManager, if there is one,
 * hear of it. The mission calls take their records from that manager and go through spawnUnits,
 * which picks a place for each record and leaves the rest to spawnUnit.
 */
#include "ships/ship_spawn_service.h"

#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"

// A given prefab name beats the one in the record. An unknown name throws before anything has been
// put into the scene.
static ShipController& instantiate(const Ship& record, const std::string& prefabName, const Placement& placement) {
    const std::string& name = prefabName.empty() ? record.prefabName : prefabName;
    const SceneObject* original = Engine::current().templates.find(name);
    if (!original) throw std::runtime_error("Prefab " + name + " not found! ");
    return Engine::current().scene().instantiate(*original, placement).require<ShipController>();
}

void ShipSpawnService::prepare(const std::vector<Ship>& records) {
    Engine& engine = Engine::current();
    // A missing template is passed over here, as this only loads ahead; for a ship, instantiate
    // throws when it is asked for that name.
    auto readModels = [&engine](const std::string& kind) {
        const SceneObject* original = engine.templates.find(kind);
        if (!original) return;
        for (const ModelRenderer* part : original->allInChildren<ModelRenderer>(Which::All))
            if (!part->model.empty()) engine.models.get(part->model);
    };
    for (const Ship& record : records) {
        readModels(record.prefabName);
        for (const TurretInventoryItem& gun : record.turretLoadout)
            readModels(Constants::withoutPrefix(gun.prefabName));
    }
}

static void addOneShotAbility(ShipController& unit) {
    if (SceneLoadingService::isOutlawsOneShotContext())
        unit.scene().instantiate("OneShotShipAbilityController", {.parent = &unit.object()});
}

ShipController& ShipSpawnService::spawnPlayerShip(Vector3 place, const Ship* record, const std::string& prefabName) {
    Ship ship = record ? *record : PrefsService::currentPlayerShip();
    // Only the saved ship has its loadouts validated; a record that is passed in is used as it is.
    if (!record) ShipExtensions::validateLoadouts(ship);
    ShipController& unit = instantiate(ship, prefabName, {.position = place});
    // The flag comes before setup, so that code which runs during setup already sees it.
    unit.isPlayerPrimaryUnit = true;
    unit.setup(ship);
    addOneShotAbility(unit);
    if (auto* registry = ShipInstanceManager::instance()) registry->setPlayerShip(unit);
    return unit;
}

// Any side but Enemy gets the friendly points. Without a manager the list stays empty, and
// spawnUnits throws if it has records to place.
static std::vector<Pose> spawnPointsOf(Faction faction) {
    std::vector<Pose> poses;
    if (auto* registry = ShipInstanceManager::instance())
        for (auto& point : faction == Faction::Enemy ? registry->enemySpawnPoints : registry->friendlySpawnPoints)
            poses.push_back({point->transform.position(), point->transform.rotation()});
    return poses;
}

std::vector<ShipController*> ShipSpawnService::spawnUnits(Faction faction, const std::vector<Ship>& records,
                                                          const std::vector<Pose>& locations, const Options& options) {
    const std::vector<Pose> places = locations.empty() ? spawnPointsOf(faction) : locations;
    if (places.empty() && !records.empty())
        throw std::runtime_error("there is no place to spawn " + records[0].prefabName);
    std::vector<ShipController*> units;
    for (size_t i = 0; i < records.size(); ++i) {
        // With 3 records and 2 places, the first two units take places 0 and 1, and the third gets
        // a random one that is already taken. When shuffling, each unit draws from all places, so
        // two can get the same one.
        bool hasOwn = i < places.size() && !options.shuffleLocations;
        units.push_back(&spawnUnit(faction, records[i], hasOwn ? places[i] : Random::pick(places), options));
    }
    return units;
}

std::vector<ShipController*> ShipSpawnService::spawnEnemyUnitsForMission(const std::vector<Pose>& locations,
                                                                         const Options& options) {
    return spawnUnits(Faction::Enemy, ShipInstanceManager::instance()->enemyShipConfigs, locations, options);
}

std::vector<ShipController*> ShipSpawnService::spawnFriendlyUnitsForMission(const std::vector<Pose>& locations,
                                                                            Options options) {
    // The options are a copy, so the caller's own stay as they were.
    options.spawnSafely = true;
    return spawnUnits(Faction::Friendly, ShipInstanceManager::instance()->friendlyShipConfigs, locations, options);
}

ShipController& ShipSpawnService::spawnUnit(Faction faction, const Ship& record, const Pose& location,
                                            const Options& options) {
    Vector3 place =
        options.spawnSafely ? ShipArrival::getSafeSpawnPoint(location.position, safeRadius) : location.position;
    ShipController& unit = instantiate(record, options.prefabName, {.position = place, .rotation = location.rotation});
    unit.setup(record);
    addOneShotAbility(unit);
    // A unit that changes sides is registered in any case.
    unit.setFaction(faction);
    if (auto* registry = ShipInstanceManager::instance()) {
        // Listeners hear of the unit even when the options keep it out of the manager's lists.
        registry->onSpawned.raise(unit);
        if (options.addToInstances) registry->add(unit, faction);
    }
    // The unit may be gone before it arrives, so the callback holds a Handle and checks it. It
    // also takes its own copy of onArrived, because the options are only a reference. Without
    // animate, onArrived is not called.
    if (options.animate)
        ShipArrival::animateShipSpawn(unit, place, {.delay = 0},
                                      [unit = Handle<ShipController>(unit), onArrived = options.onArrived] {
                                          if (unit && onArrived) onArrived(*unit);
                                      });
    return unit;
}
