/*
 * Turns the JSON text of a mission into a Mission and answers questions that need a lookup, such
 * as its successor. fromJson() reads the resource and fromJsonString() parses it as a
 * WrittenMission, whose fields() ties keys to members. A base mission is fetched through
 * WrittenMission::named(), which calls fromJson() again, so a chain of missions loads recursively.
 */
#include "foundation/records/mission.h"

#include "engine/base/letters.h"
#include "engine/base/log.h"
#include "engine/data/enum_values.h"
#include "engine/data/json.h"
#include "engine/files/resources.h"

void MissionAudio::fields(Fields& f) {
    f("ambience", ambiencePath);
    f("battle", battleMusicPath);
    f("intense", intenseMusicPath);
    f("random", useRandomMusic);
}

void MissionObstacles::fields(Fields& f) {
    f("startDelay", startDelay);
    f("minSpawnDelay", minSpawnDelay);
    f("maxSpawnDelay", maxSpawnDelay);
    f("maxPerWave", maxPerWave);
    f("prefabNames", prefabNames);
}

void MissionPickups::fields(Fields& f) {
    f("startDelay", startDelay);
    f("minSpawnDelay", minSpawnDelay);
    f("maxSpawnDelay", maxSpawnDelay);
    f("prefabNames", prefabNames);
}

void Mission::Display::fields(Fields& f) {
    f("code", code);
    f("_name", names);
    f("_description", descriptions);
    f("_tasks", allTasks);
    f("imagePath", imagePath);
    f("highScore", highScore);
}

// episode, isUnlocked, isCompleted, assetPath and isScaled have no key here, so they must be set
// separately after loading.
void Mission::fields(Fields& f) {
    f("outlawsMission", outlawsMission);
    f("display", display);
    f("rewards", rewards);
    f("parTime", parTime);
    f("skipAllIntro", skipAllIntro);
    f("skipResults", skipResults);
    f("skipHangar", skipHangar);
    f("applyDifficultyScaling", applyDifficultyScaling);
    f("allowSupportPowers", allowSupportPowers);
    f("difficulty", difficulty);
    f("objective", objective);
    f("preScenario", preScenarioPath);
    f("scenario", initialScenarioPath);
    f("skybox", skyboxPath);
    f("skyboxMobile", mobileSkyboxPath);
    f("map", mapPaths);
    f("canEscape", canEscape);
    f("escapeTimer", escapeTimerSeconds);
    f("showRedAlert", showRedAlert);
    f("audio", audio);
    f("obstacle", obstacle);
    f("pickup", pickup);
    f("spawnEnemiesOnStart", spawnEnemiesOnStart);
    f("enemies", enemies);
    f("spawnFriendliesOnStart", spawnFriendliesOnStart);
    f("friendlies", friendlies);
    f.derived("isOutlaws", &Mission::isOutlaws);
}

std::vector<std::string> Mission::Display::tasks() const {
    // A language that is present wins even when its list is empty; English is a fallback only when
    // the current language has no entry.
    for (DisplayLanguage language : {currentLanguage, DisplayLanguage::English})
        if (allTasks.contains(language)) return allTasks.at(language);
    return {};
}

std::optional<Mission> Mission::nextMission() const {
    return episode ? episode->missionAfter(assetPath) : std::nullopt;
}

/// A mission as it is written: {"extends": "Levels/Outlaws/boss"} starts from another one.
struct WrittenMission : Mission {
    /// Good until the next call.
    static const WrittenMission* named(const std::string& textAssetPath) {
        static thread_local WrittenMission last;
        auto found = fromJson(textAssetPath);
        if (!found) return nullptr;
        // WrittenMission adds no data members, so assigning the Mission part replaces everything.
        // This comes after fromJson() has returned, so a nested call that used the same slot does
        // not disturb the result.
        static_cast<Mission&>(last) = std::move(*found);
        return &last;
    }
};

std::optional<Mission> Mission::fromJson(const std::string& textAssetPath) {
    std::string file = textAssetPath + ".json";
    auto text = resources::read(file);
    if (!text) {
        logWarning("WARNING - fromJson: cannot load asset at " + textAssetPath);
        return {};
    }
    Mission mission = fromJsonString(*text, file);
    // Must follow the parsing: the path has no key in the text, and nextMission() looks the
    // mission up by it.
    mission.assetPath = textAssetPath;
    return mission;
}

Mission Mission::fromJsonString(const std::string& json, const std::string& place) {
    // The leading :: picks the global template; without it the name would resolve to
    // Mission::fromJson.
    return ::fromJson<WrittenMission>(json, place);
}

Outlaws::HazardType Mission::getHazardType() const {
    // Only the first matching map counts. In "Maps/Hazard/SolarFlare/flare_wall_map" the segments
    // "Maps" and "Hazard" equal no hazard name, then "SolarFlare" does, whatever its letter case.
    const auto map =
        std::ranges::find_if(mapPaths, [](const std::string& path) { return path.starts_with("Maps/Hazard"); });
    if (map == mapPaths.end()) return Outlaws::HazardType::None;
    std::istringstream segments(*map);
    for (std::string segment; std::getline(segments, segment, '/');)
        for (Outlaws::HazardType hazard : valuesOf<Outlaws::HazardType>())
            if (lowerCase(segment) == lowerCase(nameOf(hazard))) return hazard;
    return Outlaws::HazardType::None;
}
