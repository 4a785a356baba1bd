#include "foundation/debug_utils.h"
#include "foundation/defaults_service.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_list.h"

using Rows = std::vector<MissionProgressItem>;

static MissionProgressItem* findRow(Rows& rows, const MissionProgressItem& row) {
    return findSame(rows, row, &MissionProgressItem::missionPath);
}

static void putRow(Rows& rows, const MissionProgressItem& row) {
    if (auto* known = findRow(rows, row)) *known = row;
    else rows.push_back(row);
}

/// Rows of missions that the campaign does not have any more are dropped. The hidden episode lists none of its
/// missions, so it keeps all that it has.
static void takeOver(std::vector<Episode>& episodes, const std::vector<Episode>& saved) {
    for (const Episode& old : saved)
        for (const MissionProgressItem& row : old.missionItems)
            for (Episode& episode : episodes)
                if (findRow(episode.missionItems, row) || (episode.isHidden() && old.isHidden())) {
                    putRow(episode.missionItems, row);
                    break;
                }
}

/// What a victory unlocks is unlocked, also when the campaign has grown since.
static void unlockNext(std::vector<Episode>& episodes) {
    for (Episode& episode : episodes) {
        Rows& rows = episode.missionItems;
        auto gap = std::ranges::adjacent_find(
            rows, [](auto& row, auto& next) { return row.isCompleted && !next.isCompleted; });
        if (gap != rows.end()) {
            DebugUtils::print("DEBUG - syncEpisodesFromDefaults: unlocking " + gap[1].missionPath + " in " +
                              episode.id);
            gap[1].isUnlocked = true;
        }
        if (!episode.isCompleted() || episode.nextEpisode.empty()) continue;
        for (Episode& next : episodes) next.isAvailable |= next.id == episode.nextEpisode;
    }
}

static SavedList<Episode> episodes(PrefsData::DataFile::progress("EpisodesData", "5"),
                                   [](const DataDto<Episode>* saved) {
                                       std::vector<Episode> episodes = DefaultsService::defaultEpisodes();
                                       if (saved) {
                                           takeOver(episodes, saved->list);
                                           unlockNext(episodes);
                                       }
                                       return episodes;
                                   });

const std::vector<Episode>& PrefsService::playableEpisodes() { return episodes.get(); }

std::vector<Episode> PrefsService::nonHiddenPlayableEpisodes() {
    std::vector<Episode> shown = playableEpisodes();
    std::erase_if(shown, &Episode::isHidden);
    return shown;
}

static const MissionProgressItem* findRow(const Rows& rows, const std::string& partOfPath) {
    auto row =
        std::ranges::find_if(rows, [&](auto& row) { return row.missionPath.find(partOfPath) != std::string::npos; });
    return row == rows.end() ? nullptr : &*row;
}

const Episode* PrefsService::findEpisode(const std::string& missionPath) {
    auto& all = playableEpisodes();
    auto found = std::ranges::find_if(all, [&](auto& episode) { return findRow(episode.missionItems, missionPath); });
    return found == all.end() ? nullptr : &*found;
}

const MissionProgressItem* PrefsService::findMissionProgress(const Mission& mission) {
    for (const Episode& episode : playableEpisodes())
        if (auto* row = findSame(episode.missionItems, MissionProgressItem{mission.assetPath},
                                 &MissionProgressItem::missionPath))
            return row;
    return nullptr;
}

const MissionProgressItem* PrefsService::findMissionProgress(const Episode* episode, const std::string& missionPath) {
    return episode ? findRow(episode->missionItems, missionPath) : nullptr;
}

void PrefsService::saveMissionProgress(const Mission& mission) {
    if (mission.assetPath.empty()) return;
    MissionProgressItem row{mission.assetPath, mission.display.highScore, mission.isUnlocked, mission.isCompleted};
    if (const MissionProgressItem* known = findMissionProgress(mission)) {
        row.highScore = std::max(row.highScore, known->highScore);
        row.isUnlocked |= known->isUnlocked;
        row.isCompleted |= known->isCompleted;
    }
    std::string id = mission.episode ? mission.episode->id : Episode::CATEGORY_HIDDEN;
    episodes.change([&](auto& list) {
        auto episode = std::ranges::find(list, id, &Episode::id);
        if (episode != list.end()) putRow(episode->missionItems, row);
    });
}

void PrefsService::saveEpisodeProgress(const Episode& episode) { updateIn(episodes, {episode}, &Episode::id); }

static SavedStore<Outlaws::Session> session(PrefsData::DataFile::progress("OutlawsSessionData", "8"),
                                            [](const Outlaws::Session* saved) {
                                                return saved ? *saved : Outlaws::Session();
                                            });

const Outlaws::Session& PrefsService::playableOutlawsSession() { return session.get(); }

/// The best run is the one that came farthest, and of those the one that won most.
static void rememberIfBest(const Outlaws::Session& run) {
    PlayerProfile profile = PrefsService::playerProfile();
    OutlawsStats::Best& best = profile.outlaws.best;
    if (std::tuple(run.totalSectors, run.completeMissions, run.totalMoney) <=
        std::tuple(best.sectors, best.completeMissions, best.earnings))
        return;
    best = {run.totalSectors, run.missions, run.completeMissions, run.shipKills, run.totalMoney};
    PrefsService::setPlayerProfile(profile);
}

void PrefsService::updatePlayableOutlawsSession(const Outlaws::Session& now) {
    session.set(now);
    rememberIfBest(now);
    if (now.gameMode == OutlawsGameMode::Tutorial && now.totalSectors >= Outlaws::Sector::MAX_SECTORS_TUTORIAL)
        setDidCompleteOutlawsTutorial(true);
}
