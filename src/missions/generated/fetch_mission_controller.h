#pragma once

#include "missions/frame/generated_mission_controller.h"

class Countdown;
class PickupController;

NAMED_ENUM(FetchItemType, Intel, Engine, LifeSupport);

/// Open the wrecks and find what somebody needs. That is a part for a family whose boat is stuck, which must be brought
/// to them, or a log, which is enough to have. One wreck has it, one is a trap, and the others hold ammunition or
/// repairs; the FetchScan beside this script tells them apart. Enemies take the thing, too, and must be sunk to get it
/// back. A family without air gives the player as long as they can breathe, and pays for each second that is left.
class FetchMissionController : public GeneratedMissionController {
public:
    /// Below it stand the wrecks.
    Handle<SceneObject> itemPiles;
    /// Below it stand boats, of which one is stuck here. Where nobody is, the log is looked for.
    Handle<SceneObject> civilianOptions;
    bool enableCivilian = true;
    /// What they need; drawn by lot unless the map says it.
    FetchItemType fetchItem = FetchItemType::Intel;

    /// Seconds that a family without air can breathe.
    float fetchLifeSupportTimerSeconds = 300;
    /// Credits for each of these seconds that is left when they are saved.
    float bonusPerSecond = 100;
    /// How likely others have waited for somebody to find the thing, from 0 to 1.
    float ambushChance = 0.5f;
    /// Those who have waited, and those of the trap, are fewer than this.
    int maxAmbushEnemyCount = 3;
    /// Seconds from the end of the hint to scan to the first wave.
    float initialEnemySpawnDelay = 25;
    /// The template of what marks whoever has stolen it. The thing itself is called by its kind, "fetch_item_Engine".
    std::string thiefMarker;

    /// The boat that is stuck; null when nobody waits for the thing.
    ShipController* civilian() const { return stranded.get(); }
    bool didPickupObjectiveItem() const { return isAboard; }

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "fetch_"; }
    Routine story() override;

private:
    void setupCivilian();
    void setupItemPilesObjectives();
    void fill(ShipController& wreck, const std::string& pickup);
    /// The next thing that this unit leaves behind is the one that is looked for.
    void hideItemIn(ShipController& unit);

    Routine briefing();
    Routine hearFamily();
    /// The player is to find the thing; the hint says what a scan tells him.
    void showSearch(const std::string& hint);
    /// Enemies come, once the player was told how to find the thing.
    Routine sendWaves();
    Routine findAndDeliver();
    /// Only missiles open a wreck, because guns would open each one that they reach. Without any, that is a help.
    Routine leaveWrecksToGuns();
    Routine breatheOut(Handle<Countdown> air);
    /// Whatever becomes of the wrecks and the thing from now on, nobody waits for it.
    void endSearch();
    Routine thank(float secondsLeft);

    void spawnEnemyAmbush(const ShipController& wreck);
    void spawnThief(const ShipController& wreck);
    void watch(PickupController& item);
    void onObjectivePickupConsumed(ShipController& unit);
    void throwBack(ShipController& thief);

    std::vector<Handle<ShipController>> wrecks;
    Handle<ShipController> stranded;
    bool isAboard = false, isOver = false;
};
