#pragma once

#include "missions/frame/generated_mission_controller.h"

class CaptureZoneController;

/// A house with a lamp stands on the ice, and wave after wave comes to put it out. Around it sleep gun platforms; each
/// fights for whoever holds its buoy. The people in the house throw the player missiles when he has few. He has won
/// with the last wave, and lost with the house.
class BaseDefenseMissionController : public GeneratedMissionController {
public:
    /// Below it stand houses, of which one is there.
    Handle<SceneObject> defenseStructureOptions;
    /// Below it lie the buoys with their zones; each has a platform.
    Handle<SceneObject> captureZones;
    /// What the platforms may be.
    std::vector<Ship> platforms;

    float baseStructureMaxHp = 3500;
    int maxStructureWeapons = 10;
    /// From 0 to 1: how much the waves care for the house, and not for the player.
    float enemyAggression = 0.5f;
    /// Seconds between two looks at how many missiles the player has.
    float resupplyInterval = 30;
    /// The player gets missiles when he has less than this part of his load.
    float resupplyThreshold = 0.5f;
    /// The template of the missiles that he gets.
    std::string resupplyPickup;
    /// The template of the ring that shows at the beginning which house it is about.
    std::string warningField;

    /// The house; null when it is gone.
    ShipController* defenseStructure() const { return house.get(); }
    /// The gun platforms, in the order of their zones.
    const std::vector<Handle<ShipController>>& spawnedFriendlyPlatforms() const { return guns; }

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "base_defense_"; }
    Routine story() override;

private:
    void setupDefenseStructure();
    void spawnPlatforms();
    void onOwnerChanged(ShipController& platform, Faction owner);
    void togglePlatformActivation(ShipController& platform, bool shouldActivate);
    void besiege(const std::vector<ShipController*>& wave);

    Routine briefing();
    Routine leadToGuns();
    CaptureZoneController* nextBuoy() const;
    Routine soundAlarm();
    Routine resupply();
    bool isHouseLost() const;

    Handle<ShipController> house;
    std::vector<Handle<ShipController>> guns;
};
