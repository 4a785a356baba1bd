#pragma once

#include "missions/bosses/boss_mission_controller.h"

/// Maxim dies for a living, and a witness of the Mews counts the shots. He is alone as long as the player is: whoever
/// launches squadrons meets his fleet. His boats leave the wreck unharmed, and all others go home.
class BossMaximMissionController : public BossMissionController {
protected:
    std::string getStringResPrefix() const override { return "boss_maxim_"; }
    Routine story() override;

private:
    Routine flyIn();
    void loadVolley();
    /// Sends the rest of the mission's enemies, once.
    void spawnEnemyReinforcements();
    void letGo(const std::vector<ShipController*>& pods);

    bool areReinforcementsCalled = false;
};
