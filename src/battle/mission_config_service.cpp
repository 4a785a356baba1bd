/*
 * Chooses the battle's mission, hands its ships to the unit manager and builds the stage. onCreate
 * picks and scales the mission and subscribes to the manager's events, so that difficulty and loot
 * are ready to be applied when onStart spawns ships. onStart then sets the sky and creates the
 * maps, which stay in `mapInstances` for prepareLevelMaps and toggleLevelMaps to put to sleep and
 * wake.
 */
#include "battle/mission_config_service.h"

#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "battle/mission_difficulty_service.h"
#include "combat/battle_environment_service.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "foundation/cameras/skybox.h"
#include "foundation/constants.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<MissionConfigService> registered;
static const RegisterComponent<AwakeFromTheStart> registeredMark;

ShipInstanceManager& MissionConfigService::shipManager() const { return require<ShipInstanceManager>(); }

void MissionConfigService::fields(Fields& f) {
    f("missionAsset", missionAsset);
    f("setsTheStage", setsTheStage);
    f("playerSpawnPoint", playerSpawnPoint);
}

// No value means that this scene is not the battle's, which differs from a battle that is not of
// this kind.
static std::optional<bool> missionIsOutlaws(Scene& scene) {
    auto* battle = MissionConfigService::instance();
    return battle && &battle->scene() == &scene ? std::optional(battle->missionConfig.isOutlaws()) : std::nullopt;
}

/// Every enemy leaves something behind, also one who was a friend or a wreck at first.
static void stowLoot(ShipController& unit) {
    // Runs at the spawn and at each change of side; the check keeps a unit that turns enemy twice
    // from getting a second controller.
    if (unit.isEnemyNPC() && !unit.get<ShipLootDropController>()) unit.object().add<ShipLootDropController>();
}

void MissionConfigService::onCreate() {
    SceneLoadingService::missionIsOutlaws = missionIsOutlaws;
    const std::optional<Mission>& chosen = GameSession::instance()->missionOverride;
    // An override counts only where this service sets the stage; otherwise the scene's own asset
    // is read, and without one the mission stays as it was constructed.
    if (chosen && setsTheStage) missionConfig = *chosen;
    else if (!missionAsset.empty())
        guarded([&] { return title(); }, [&] { missionConfig = Mission::fromJson(missionAsset).value_or(Mission()); });
    // Enemies who are there from the start come as the mission's text has them; only what scripts send later is scaled.
    shipManager().enemyShipConfigs = missionConfig.enemies;
    shipManager().friendlyShipConfigs = missionConfig.friendlies;
    ShipSpawnService::prepare(missionConfig.enemies);
    ShipSpawnService::prepare(missionConfig.friendlies);
    // Has to follow the assignments above: where the mission asks for scaling, this multiplies the
    // hulls in its enemy list, by 0.9 on Normal, before the player's level is added.
    MissionDifficultyService::applyToMission(missionConfig);
    shipManager().onSpawned.subscribe(*this, [this](ShipController& unit) {
        MissionDifficultyService::applyToUnit(unit);
        stowLoot(unit);
        unit.onFactionChanged.subscribe(*this, [&unit](Faction) { stowLoot(unit); });
    });
    // Reaches units that did not come through onSpawned. Those that already have their difficulty
    // are passed over, so repeated updates do not multiply anything twice.
    shipManager().onUnitsUpdated.subscribe(*this, [this](Faction side) {
        for (ShipController* unit : shipManager().units(side)) MissionDifficultyService::applyToCrew(*unit);
    });
}

static void warn(const std::string& what) { logWarning("MissionConfigService WARNING - " + what); }

static const std::string& skyOf(const Mission& mission) {
    return Constants::isPC() || mission.mobileSkyboxPath.empty() ? mission.skyboxPath : mission.mobileSkyboxPath;
}

void MissionConfigService::onStart() {
    if (!setsTheStage) return;
    // The player's ship comes first because difficulty reads the flagship's levels when it is
    // applied to a unit; without a flagship the unit's weapons are not raised.
    ShipSpawnService::spawnPlayerShip(playerSpawnPoint ? playerSpawnPoint->transform.position() : Vector3());
    const ShipSpawnService::Options anywhere{.shuffleLocations = true, .spawnSafely = true};
    if (missionConfig.spawnEnemiesOnStart) ShipSpawnService::spawnEnemyUnitsForMission({}, anywhere);
    if (missionConfig.spawnFriendliesOnStart) ShipSpawnService::spawnFriendlyUnitsForMission({}, anywhere);
    setSky(*this, skyOf(missionConfig));
    spawnLevelMap(missionConfig.mapPaths);
    // Looked for after the maps are created, so a spawner that belongs to a map counts too.
    if (!scene().first<ObstacleSpawnController>(Which::All)) warn("could not find a obstacle spawner");
    if (!scene().first<PickupSpawnController>(Which::All)) warn("could not find a pickup spawner");
}

void MissionConfigService::spawnLevelMap(const std::vector<std::string>& mapPaths) {
    for (const std::string& path : mapPaths) {
        // Only the last part of the path is looked up: "Maps/Hazard/Minefield" finds "Minefield".
        // Without a slash, rfind gives npos, adding 1 wraps to 0, and the whole path is used.
        if (const SceneObject* map = engine().templates.find(path.substr(path.rfind('/') + 1)))
            mapInstances.push_back(scene().instantiate(*map));
        else warn("invalid level map at " + path);
    }
}

std::vector<SceneObject*> MissionConfigService::findMapEnvObjects(const SceneObject& map) {
    auto isCalled = [](const SceneObject& child, std::string_view name) {
        // Only the child's letters are lowered, so `name` must be given in small ones. "ENV"
        // matches, "environment" does not.
        return std::ranges::equal(child.name, name, {}, [](unsigned char letter) { return std::tolower(letter); });
    };
    std::vector<SceneObject*> found = map.children();
    std::erase_if(found, [&](SceneObject* child) { return !isCalled(*child, "env") && !isCalled(*child, "distant"); });
    return found;
}

void MissionConfigService::prepareLevelMaps() {
    for (auto& map : mapInstances) {
        if (!map) continue;
        // The scenery has to leave the map before the map is switched off, or it would vanish with
        // it.
        for (SceneObject* scenery : findMapEnvObjects(*map))
            require<BattleEnvironmentService>().addToSharedContainer(*scenery);
        if (!map->get<AwakeFromTheStart>()) map->setActive(false);
    }
}

void MissionConfigService::toggleLevelMaps(bool enabled) {
    // Goes through a copy, since waking a map can run scripts, and a call to spawnLevelMap from
    // one would grow the list under the loop.
    for (auto& map : std::vector(mapInstances))
        if (map) map->setActive(enabled);
}

void MissionConfigService::destroySpawnedProjectiles() { WeaponSpawnController::current().destroyAllProjectiles(true); }
