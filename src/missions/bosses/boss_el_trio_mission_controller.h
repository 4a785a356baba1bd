#pragma once

#include "missions/bosses/boss_mission_controller.h"

/// El Maestro and his two partners rob ships to music. Each of them that falls makes the others play louder. The
/// Maestro may lay down his guitar when it goes badly, the sooner the less threat there is; whoever then shoots at them
/// has asked for an encore.
class BossElTrioMissionController : public BossMissionController {
public:
    /// How likely the Maestro gives up each time that his hull gets into a bad way.
    float surrenderChance() const { return float(10 - run.threatLevel) / 10; }

protected:
    std::string getStringResPrefix() const override { return "boss_el_trio_"; }
    Routine story() override;
    void onBossDamageLevelUpdate(PersistentDamageLevel level) override;

private:
    Routine joinTheAudience();
    void detachGrapplerLines();

    void spawnTrio();
    void protectBoss(ShipController& escort);
    /// Those of the three who are left, the Maestro first.
    std::vector<ShipController*> players() const;
    bool isTruce() const;
    /// The objective is about the first one who is left, unless they have given up.
    void pointOut();
    void onEscortDestroyed(const std::string& kind);
    Routine mourn(std::string line);

    Routine surrender();
    /// Lasts until a ship of the player hurts one of them.
    Routine truce();
    Routine playEncore();

    std::vector<Handle<ShipController>> spawnedEnemies;
    bool hasSurrendered = false;
};
