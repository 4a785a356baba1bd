#pragma once

#include "engine/data/fields.h"
#include "foundation/records/display_language.h"

struct Mission;

/// The player's progress in one mission.
struct MissionProgressItem {
    /// The resource that describes the mission, "Levels/Missions/e0m0/e0m0".
    std::string missionPath;
    int highScore = 0;
    bool isUnlocked = false;
    bool isCompleted = false;
    bool operator==(const MissionProgressItem&) const = default;
    void fields(Fields& f) {
        f("path", missionPath);
        f("highScore", highScore);
        f("isUnlocked", isUnlocked);
        f("isCompleted", isCompleted);
    }
};

/// An episode of the campaign with the player's progress in it.
struct Episode {
    static constexpr const char* listName = "episodes";
    /// The id of an episode that no menu shows. It keeps the progress in missions that belong to no other.
    static constexpr const char* CATEGORY_HIDDEN = "CATEGORY_HIDDEN";

    std::string id;
    LocalizedText names;
    std::string skybox;
    std::string imagePath;
    bool isAvailable = false;
    /// The id of the one that follows.
    std::string nextEpisode;
    std::vector<MissionProgressItem> missionItems;

    bool isHidden() const { return id == CATEGORY_HIDDEN; }
    bool isCompleted() const;
    int missionTotalCount() const;
    int missionCompletedCount() const;
    /// Reads them from the resources, with the player's progress in them.
    std::vector<Mission> missions() const;
    /// The one that follows another; none after the last.
    std::optional<Mission> missionAfter(const std::string& missionPath) const;
    /// Null when none follows.
    const Episode* getNext(const std::vector<Episode>& episodes) const;
    void fields(Fields& f);
};
