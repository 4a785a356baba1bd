/*
 * Counts the progress in an episode and turns its list of progress items into playable missions.
 * Each mission is read from its resource when it is asked for and then gets the episode and the
 * player's progress from the item. Nothing is kept between calls, so each call of missions() reads
 * them all again.
 */
#include "foundation/records/episode.h"

#include <algorithm>

#include "engine/base/log.h"
#include "foundation/records/mission.h"

void Episode::fields(Fields& f) {
    f("title", id);
    f("_name", names);
    f("skybox", skybox);
    f("imagePath", imagePath);
    f("isAvailable", isAvailable);
    f("nextEpisode", nextEpisode);
    f("missions", missionItems);
}

// An episode without missions counts as completed, since all_of holds for an empty list.
bool Episode::isCompleted() const { return std::ranges::all_of(missionItems, &MissionProgressItem::isCompleted); }

int Episode::missionTotalCount() const {
    // Items without a path are left out of the total.
    return int(std::ranges::count_if(missionItems, [](auto& item) { return !item.missionPath.empty(); }));
}

int Episode::missionCompletedCount() const {
    return int(std::ranges::count_if(missionItems, &MissionProgressItem::isCompleted));
}

/// None when its text is missing or broken: the rest of the episode can still be played.
static std::optional<Mission> load(const Episode& episode, const MissionProgressItem& item) {
    std::optional<Mission> mission;
    guarded([&] { return "episode " + episode.id; }, [&] { mission = Mission::fromJson(item.missionPath); });
    if (!mission) return {};
    mission->episode = episode;
    mission->isUnlocked = item.isUnlocked;
    mission->isCompleted = item.isCompleted;
    mission->display.highScore = item.highScore;
    return mission;
}

std::vector<Mission> Episode::missions() const {
    std::vector<Mission> missions;
    for (auto& item : missionItems)
        if (auto mission = load(*this, item)) missions.push_back(*std::move(mission));
    return missions;
}

std::optional<Mission> Episode::missionAfter(const std::string& missionPath) const {
    auto item = std::ranges::find(missionItems, missionPath, &MissionProgressItem::missionPath);
    if (item == missionItems.end()) return {};
    // Steps over missions that can't be loaded: if the second of three is broken, the third
    // follows the first. An unknown path has returned above, so the iterator can be advanced here.
    while (++item != missionItems.end())
        if (auto mission = load(*this, *item)) return mission;
    return {};
}

const Episode* Episode::getNext(const std::vector<Episode>& episodes) const {
    auto next = std::ranges::find(episodes, nextEpisode, &Episode::id);
    // Without the check for an empty name, a last episode could match a record whose id is empty.
    // The pointer leads into the caller's vector and lasts only as long as that stays unchanged.
    return next == episodes.end() || nextEpisode.empty() ? nullptr : &*next;
}
