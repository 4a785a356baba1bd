#pragma once

#include "missions/frame/generated_mission_controller.h"
#include "missions/frame/stall.h"

/// A harbour that asks no questions. Its people mend the player's ship for money and let him into their hangar, as long
/// as nobody else is about. On Hard, somebody may be. Whoever fires at the harbour too often has it for an enemy.
class FreeportMissionController : public GeneratedMissionController {
public:
    /// Below it stand harbours, of which one is there.
    Handle<SceneObject> structureOptions;
    /// Credits for each hit point that is mended.
    float repairCostPerHp = 50;
    /// How likely there is an ambush, from 0 to 1.
    float enemySpawnChance = 0;
    /// The template of what shows around the harbour while nobody there will talk.
    std::string warningField;

    /// The harbour; null when it is gone.
    ShipController* structure() const { return harbour.get(); }
    /// What a repair up to that part of the hull costs in credits; 0 when the ship has as much, or will by her repair
    /// kits.
    int calculateRepairCost(float targetHpRatio) const;

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;
    void onFrame(float seconds) override;

protected:
    std::string getStringResPrefix() const override { return "freeport_"; }
    Routine story() override;
    void onBattleDidEnd() override;

private:
    void setupStructure();
    void onProvoked();
    bool isInteractable() const;

    Routine ambush();
    Routine talk();
    void performRepair(int cost);
    Routine openHangar();

    Handle<ShipController> harbour;
    Handle<SceneObject> closedSign;
    bool isInRun = false, isAmbushToCome = false;
};
