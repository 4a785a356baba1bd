#pragma once

#include "combat/battle_mission.h"

class ShipInstanceManager;

/// Marks a map that has work to do while the battle is still being introduced, such as the script that builds a
/// generated mission. All others sleep until the enemy shows.
class AwakeFromTheStart : public Component {};

/// The battle's mission, and the way to its units. When it is created it picks the mission and works the difficulty
/// into a copy of it; when the scene starts it brings the ships that are there from the beginning, the sky and the
/// maps.
class MissionConfigService : public BattleMission, public SceneService<MissionConfigService> {
public:
    using SceneService<MissionConfigService>::instance, SceneService<MissionConfigService>::current;

    /// The units of the battle.
    ShipInstanceManager& shipManager() const;

    /// Paths are those of templates, "Maps/Hazard/Minefield". One that does not exist is left out, with a warning.
    void spawnLevelMap(const std::vector<std::string>& mapPaths);
    std::vector<Handle<SceneObject>> mapInstances;
    /// Hides the maps, but for their scenery: children named "env" or "distant", in large or small letters.
    void prepareLevelMaps();
    void toggleLevelMaps(bool enabled);
    static std::vector<SceneObject*> findMapEnvObjects(const SceneObject& map);
    /// All missiles go off where they are, without a sound.
    void destroySpawnedProjectiles();

    // What the scene says.
    /// The resource of a mission, "Levels/Missions/e0m0/e0m0"; when it is missing or broken, the battle is empty.
    std::string missionAsset;
    Handle<SceneObject> playerSpawnPoint;
    /// A sandbox and a test bring their own flagship and sky.
    bool setsTheStage = true;

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;
};
