/*
 * Keeps the player's way through the episodes and the session of an Outlaws run. Episodes start
 * from the defaults at loading, take over the saved progress and then get the unlocks that follow
 * from it. Missions are matched by path and not by position, so their progress follows them when
 * they move to another episode. The session is stored whole in a file of its own; each update may
 * also raise the money signal or mark the tutorial as completed.
 */
#include "engine/base/log.h"
#include "foundation/defaults_service.h"
#include "foundation/find_by.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_list.h"

using Rows = std::vector<MissionProgressItem>;

static MissionProgressItem* findRow(Rows& rows, const MissionProgressItem& row) {
    return findBy(rows, row.missionPath, &MissionProgressItem::missionPath);
}

/// Progress only grows: what was won once stays won, and the best score stays.
static void addProgress(Rows& rows, const MissionProgressItem& row) {
    auto* known = findRow(rows, row);
    if (!known) return rows.push_back(row);
    // A known score of 300 with a victory stays so when a row with 200 and no victory comes in.
    known->highScore = std::max(known->highScore, row.highScore);
    known->isUnlocked |= row.isUnlocked;
    known->isCompleted |= row.isCompleted;
}

/// The episode that lists the mission, else the hidden one, which keeps what no other lists.
static Episode* episodeFor(std::vector<Episode>& episodes, const MissionProgressItem& row) {
    // The result is null when no episode lists the mission and there is no hidden one either;
    // callers then leave the row out.
    for (Episode& episode : episodes)
        if (findRow(episode.missionItems, row)) return &episode;
    return findBy(episodes, Episode::CATEGORY_HIDDEN, &Episode::id);
}

/// An episode that the player could play stays open, even when one before it has got a mission that he has not won.
static void takeOver(std::vector<Episode>& episodes, const std::vector<Episode>& saved) {
    for (const Episode& old : saved) {
        // An episode that is gone from the defaults has no availability to pass on, but its
        // missions below still find the episode that lists them now.
        if (Episode* episode = findBy(episodes, old.id, &Episode::id)) episode->isAvailable |= old.isAvailable;
        for (const MissionProgressItem& row : old.missionItems)
            if (Episode* episode = episodeFor(episodes, row)) addProgress(episode->missionItems, row);
    }
}

/// What a victory unlocks is unlocked, also when the campaign has grown since.
static void unlockNext(std::vector<Episode>& episodes) {
    for (Episode& episode : episodes) {
        Rows& rows = episode.missionItems;
        // Finds the first won mission that is followed by one not yet won, and points at the won
        // one, so gap[1] exists whenever there is a match. With won, won, open it stops at the
        // second and unlocks the third. When the first is open and no later one is won, nothing
        // matches.
        auto gap = std::ranges::adjacent_find(
            rows, [](auto& row, auto& next) { return row.isCompleted && !next.isCompleted; });
        if (gap != rows.end() && !gap[1].isUnlocked) {
            logInfo("DEBUG - syncEpisodesFromDefaults: unlocking " + gap[1].missionPath + " in " + episode.id);
            gap[1].isUnlocked = true;
        }
        if (!episode.isCompleted() || episode.nextEpisode.empty()) continue;
        // The comparison comes before the |=, so the episode named as next opens and the others
        // keep what they have.
        for (Episode& next : episodes) next.isAvailable |= next.id == episode.nextEpisode;
    }
}

static SavedList<Episode> episodes(PrefsData::DataFile::progress("EpisodesData", "5"),
                                   [](const DataDto<Episode>* saved) {
                                       std::vector<Episode> episodes = DefaultsService::defaultEpisodes();
                                       if (saved) {
                                           // The order matters: unlocks are worked out from
                                           // victories, which are in the list only after the saved
                                           // progress has been taken over. Without a save the
                                           // defaults stay untouched.
                                           takeOver(episodes, saved->list);
                                           unlockNext(episodes);
                                       }
                                       return episodes;
                                   });

const std::vector<Episode>& PrefsService::playableEpisodes() { return episodes.get(); }

std::vector<Episode> PrefsService::nonHiddenPlayableEpisodes() {
    // A copy, so that removing the hidden episodes leaves the player's list whole.
    std::vector<Episode> shown = playableEpisodes();
    std::erase_if(shown, &Episode::isHidden);
    return shown;
}

static const MissionProgressItem* findRow(const Rows& rows, const std::string& partOfPath) {
    // Every text contains the empty one, so without this check an empty path would match the first
    // row.
    if (partOfPath.empty()) return nullptr;
    auto row =
        std::ranges::find_if(rows, [&](auto& row) { return row.missionPath.find(partOfPath) != row.missionPath.npos; });
    return row == rows.end() ? nullptr : &*row;
}

// A part of the path is enough, and the first episode with a match wins. The pointer leads into
// the player's list.
const Episode* PrefsService::findEpisode(const std::string& missionPath) {
    auto& all = playableEpisodes();
    auto found = std::ranges::find_if(all, [&](auto& episode) { return findRow(episode.missionItems, missionPath); });
    return found == all.end() ? nullptr : &*found;
}

// Unlike the search by text, this one needs the whole path to be equal, and it looks through
// hidden episodes too.
const MissionProgressItem* PrefsService::findMissionProgress(const Mission& mission) {
    for (const Episode& episode : playableEpisodes())
        if (auto* row = findBy(episode.missionItems, mission.assetPath, &MissionProgressItem::missionPath)) return row;
    return nullptr;
}

const MissionProgressItem* PrefsService::findMissionProgress(const Episode* episode, const std::string& missionPath) {
    return episode ? findRow(episode->missionItems, missionPath) : nullptr;
}

// Goes through addProgress, so a worse attempt takes nothing away. Only the row of this mission
// changes; unlockNext runs when the list is loaded.
void PrefsService::saveMissionProgress(const Mission& mission) {
    if (mission.assetPath.empty()) return;
    MissionProgressItem row{mission.assetPath, mission.display.highScore, mission.isUnlocked, mission.isCompleted};
    episodes.change([&](auto& list) {
        if (Episode* episode = episodeFor(list, row)) addProgress(episode->missionItems, row);
    });
}

void PrefsService::saveEpisodeProgress(const Episode& episode) { updateIn(episodes, {episode}); }

/// A one-shot run has a purse of its own, and whoever shows one purse shows the other from now on.
static void changePurse(const Outlaws::Session& before, const Outlaws::Session& now) {
    // Only a step into or out of a one-shot run changes the purse. Going from one other mode to
    // another raises no signal.
    if ((before.gameMode == OutlawsGameMode::OneShot) == (now.gameMode == OutlawsGameMode::OneShot)) return;
    PrefsService::onMoneyUpdated.raise(PrefsService::playerCurrencies()[ResourceType::Money]);
}

static Outlaws::Session loadRun(const Outlaws::Session* saved) {
    Outlaws::Session run = saved ? *saved : Outlaws::Session();
    // A run without a sector has no map to check. Otherwise the ships of both sides in each
    // mission come from the file as they were saved, so their counts are limited here, as
    // loadShips does for the player's own.
    if (!run.currentSector) return run;
    for (Outlaws::MapNode& node : run.currentSector->map)
        if (node.mission)
            for (auto* side : {&node.mission->enemies, &node.mission->friendlies})
                for (Ship& ship : *side) ship.limitCounts();
    return run;
}

/// The file of the run, which is empty between two runs.
static PrefsData::DataFile fileOfRun() {
    PrefsData::DataFile file = PrefsData::DataFile::progress("OutlawsSessionData", "8");
    // Without this, PrefsData would take the blank record between two runs for damage and bring
    // back the backup.
    file.canBeEmpty = true;
    return file;
}

static SavedStore<Outlaws::Session> session(fileOfRun(), loadRun, changePurse);

const Outlaws::Session& PrefsService::playableOutlawsSession() { return session.get(); }

void PrefsService::updatePlayableOutlawsSession(const Outlaws::Session& now) {
    session.set(now);
    // The tutorial counts as completed once enough sectors are behind the player and the ship
    // still has hit points. Later sessions do not take the mark back here.
    const bool isAcross = now.totalSectors >= Outlaws::Sector::MAX_SECTORS_TUTORIAL && now.currentShipHp > 0;
    if (now.gameMode == OutlawsGameMode::Tutorial && isAcross) setDidCompleteOutlawsTutorial(true);
}

void PrefsService::updateProfileBestData(const Outlaws::Session& run) {
    PlayerProfile profile = playerProfile();
    // Refers into the local copy of the profile, so nothing is kept until setPlayerProfile at the
    // end. Each value has its own maximum: after a run with 5 sectors and 10 kills, one with 3 and
    // 20 leaves 5 and 20.
    OutlawsStats::Best& best = profile.outlaws.best;
    best.sectors = std::max(best.sectors, run.totalSectors);
    best.missions = std::max(best.missions, run.missions);
    best.completeMissions = std::max(best.completeMissions, run.completeMissions);
    best.shipKills = std::max(best.shipKills, run.shipKills);
    best.earnings = std::max(best.earnings, run.totalMoney);
    setPlayerProfile(profile);
}
