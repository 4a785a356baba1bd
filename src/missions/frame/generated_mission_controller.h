#pragma once

#include "foundation/records/outlaws_types.h"
#include "missions/frame/mission_helper_controller.h"

/// What a run means for one of its battles. An instant action has none of it.
struct OutlawsMissionControllerData {
    OutlawsGameMode gameMode = OutlawsGameMode::Unknown;
    int threatLevel = 0;
    /// What waits at the node at which it is fought.
    std::vector<Outlaws::Modifier> modifiers;

    bool isInRun() const { return gameMode != OutlawsGameMode::Unknown; }
    bool isOneShot() const { return gameMode == OutlawsGameMode::OneShot; }
    bool has(Outlaws::Modifier modifier) const { return std::ranges::count(modifiers, modifier) > 0; }
    bool isHighRisk() const { return has(Outlaws::Modifier::HighRisk); }
    /// The sector's threat as a part of the highest, for chances. Outside of a run there is a little.
    float threatPart() const { return float(isInRun() ? threatLevel : 1) / 10; }
};

/// The script on the map of a generated mission. Each type of mission has one.
///
/// A new type begins with its name in Outlaws::MissionType and with maps in the folder of that name, resources/Maps/…:
/// then instant actions draw it, and `tools/bot 10 --mission …` plays it. outlaws/mission_content.cpp says what it pays
/// and has its picture, outlaws/sector_content.cpp brings it into runs, and SkirmishCreatorUIController offers it in
/// skirmishes. Its lines stand in campaign_script.json, like those of a story.
class GeneratedMissionController : public MissionHelperController {
public:
    /// Makes what its map says harder or richer, before any of its hooks has run.
    virtual void applyDifficultyScaling(const OutlawsMissionControllerData& run) = 0;

    // What a victory means for the run, besides money. The OutlawsMissionController sees to it, also when this map is
    // gone by then.

    /// Added to the sector's threat.
    int threatAdjust = 0;
    /// The bounty on the sector's boss is multiplied by this; 0 leaves it.
    float bossRewardAdjust = 0;

    void fields(Fields& f) override;

protected:
    /// What is said in this battle, for those who speak more than once: whoever has asked for help gives thanks, too.
    std::string scenario;

    /// On Hard, whoever it is about may have more aboard than money: a module and a gun.
    static Ship withPrizes(Ship record, float moduleChance, float turretChance);

    /// From now on the player sees with each wave of the EnemyWaves beside it how many there have been, and will be.
    void countWaves();
};
