#pragma once

#include "missions/frame/generated_mission_controller.h"

class Cutscene;
class ShipController;
class ZoneTickets;

/// Both sides fight for buoys. Who holds them eats up what the other may still land; whose allowance is gone has lost.
/// The enemy's ships go for buoys that he has not, guard those that he has, or hunt the player. When he has lost,
/// friends land, and what is left of him runs.
///
/// A mission of the story may derive from it.
class ZoneCaptureMissionController : public GeneratedMissionController {
public:
    /// Below it lie the zones, in the order of their letters.
    Handle<SceneObject> captureZones;
    /// How many of the mission's friends come at the end.
    int maxFriendlies = 2;
    /// The battle ends when the enemy has lost. Otherwise his ships run, and the player may hunt them.
    bool enemyLoseAt0Tk = true;
    /// The player has won with that, also when nobody is left to run. Otherwise the mission has an end of its own.
    bool winIfNoEnemiesOnReinforcement = true;
    /// The music of the hunt.
    std::string enemyDefeatPhaseBgm;
    /// Credits for each ship that was sunk, however the battle ends.
    float bonusPerEnemyDestroyed = 2500;
    /// Credits for each point of damage, however the battle ends.
    float bonusPerDmg = 1;
    /// The player is warned when a side has less than this part of its allowance.
    float lowTicketThreshold = 0.2f;

    /// How often his ships leave something, compared to others: many weak ones would drown the player in money and
    /// missiles.
    float lootPart = 1;

    ZoneTickets& tickets() const;
    /// Whether the enemy has lost, and his ships run.
    bool didSetupEnemyAlternateDefeat() const { return isEnemyBeaten; }

    void applyDifficultyScaling(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "zone_capture_"; }
    Routine story() override;

    /// The words before the fight.
    virtual Routine briefing();
    /// The player has lost, and may go.
    virtual Routine onDefeat();
    /// The player may hunt those who run, or go.
    virtual void onAlternatDefeatSetup();
    std::vector<class CaptureZoneController*> zones() const;
    void showZones(Cutscene& cutscene) const;
    void disableZones();

private:
    void showObjectives();
    void updateNPCZoneCaptureBehavior();
    Routine warnWhenLow(Faction side, const char* line);
    Routine onEnemyDefeatContinue();
    Routine flee(Handle<ShipController> enemy);

    bool isEnemyBeaten = false;
};
