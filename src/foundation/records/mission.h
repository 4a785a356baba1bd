#pragma once

#include "foundation/records/episode.h"
#include "foundation/records/outlaws_types.h"
#include "foundation/records/reward.h"
#include "foundation/records/ship.h"

class SceneObject;

NAMED_ENUM(MissionObjective, None, DestroyOrCaptureAll, DestroyShipsOnly);
NAMED_ENUM(MissionDifficulty, Unknown, Normal, Hard);

/// Paths of music; without any, it is picked at random.
struct MissionAudio {
    std::string ambiencePath, battleMusicPath, intenseMusicPath;
    bool useRandomMusic = false;
    void fields(Fields& f);
};

/// Rocks and the like that drift into the battle, in waves.
struct MissionObstacles {
    /// Seconds before the first wave.
    float startDelay = 0;
    /// Seconds from one wave to the next: drawn between these.
    float minSpawnDelay = 0, maxSpawnDelay = 0;
    /// The most obstacles in one wave.
    float maxPerWave = 0;
    /// The templates of the obstacles.
    std::vector<std::string> prefabNames;
    void fields(Fields& f);
};

/// Supplies that drift into the battle, one by one.
struct MissionPickups {
    /// Seconds before the first.
    float startDelay = 0;
    /// Seconds from one to the next: drawn between these.
    float minSpawnDelay = 0, maxSpawnDelay = 0;
    /// The templates of the pickups.
    std::vector<std::string> prefabNames;
    void fields(Fields& f);
};

/// All that a battle needs to know before it begins: what the player is told, where it takes place, who fights, how it
/// ends.
struct Mission {
    struct Display {
        std::string code;
        LocalizedText names;
        LocalizedText descriptions;
        OrderedMap<DisplayLanguage, std::vector<std::string>> allTasks;
        std::string imagePath;
        int highScore = 0;

        std::vector<std::string> tasks() const;
        void fields(Fields& f);
    };

    // Where it belongs and how far the player is. The mission's own text does not have them.
    std::optional<Episode> episode;
    bool isUnlocked = false;
    bool isCompleted = false;
    /// The resource it was read from.
    std::string assetPath;
    /// Difficulty has been worked into it, and must not be again.
    bool isScaled = false;

    /// Only missions of the Outlaws mode have one.
    std::optional<Outlaws::MissionType> outlawsMission;
    Display display;
    std::vector<Reward> rewards;
    int parTime = 0;  // seconds
    bool skipAllIntro = false;
    bool skipResults = false;
    bool skipHangar = false;
    bool applyDifficultyScaling = true;
    bool allowSupportPowers = true;
    MissionDifficulty difficulty = MissionDifficulty::Unknown;
    MissionObjective objective = MissionObjective::None;
    /// The cut-scene before the battle.
    std::string preScenarioPath;
    /// A dialogue whose `start` is heard before the mission's script begins, which plays only what follows.
    std::string initialScenarioPath;
    std::string skyboxPath;
    std::string mobileSkyboxPath;
    std::vector<std::string> mapPaths;
    bool canEscape = false;
    float escapeTimerSeconds = -1;  // below 0 there is no timer
    bool showRedAlert = false;
    std::optional<MissionAudio> audio;
    std::optional<MissionObstacles> obstacle;
    std::optional<MissionPickups> pickup;
    bool spawnEnemiesOnStart = false;
    std::vector<Ship> enemies;
    bool spawnFriendliesOnStart = false;
    std::vector<Ship> friendlies;

    /// The weather on its first hazard map, "Maps/Hazard/SolarFlare/flare_wall_map".
    Outlaws::HazardType getHazardType() const;
    bool isOutlaws() const { return outlawsMission.has_value(); }
    /// The one after it in its episode.
    std::optional<Mission> nextMission() const;
    /// Reads a resource; none, and a warning, when there is no such resource.
    static std::optional<Mission> fromJson(const std::string& textAssetPath);
    /// Reads what stands in such a resource. What is wrong throws, and names the place.
    static Mission fromJsonString(const std::string& json, const std::string& place = "mission");
    void fields(Fields& f);
};

NAMED_ENUM(ObjectiveType, Primary, Secondary);

/// A line among the objectives of a battle.
struct Objective {
    ObjectiveType type = ObjectiveType::Primary;
    std::string text;
    /// Where the player is sent: to any of these.
    std::vector<Vector3> places = {};
    /// Whom or what it is about: a unit to sink or to guard, a thing to fetch.
    Handle<SceneObject> target = {};
    bool operator==(const Objective&) const = default;
};
