#pragma once

#include "missions/bosses/boss_mission_controller.h"

/// Barracuda lies on the ice as a wreck with a white lamp, and two hunters come to help. Then he throws off what hides
/// him. He drops bombs around the player, as many at a time as the sector is dangerous, and when it goes badly he runs.
/// It is a victory either way, but he writes down which.
class BossBarracudaMissionController : public BossMissionController {
public:
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "boss_barracuda_"; }
    Routine story() override;
    void onBossDamageLevelUpdate(PersistentDamageLevel level) override;

private:
    void playWreck();
    Routine answerTheLamp();
    /// A signal of the film: Barracuda throws off what hides him, with about so much force.
    void ejectDisguises(float force);

    void spawnOthers();
    void tuneBombs();
    /// Barracuda keeps the missiles that split for single shots.
    void limitVolleys();
    Routine tryEscape();

    bool isFleeing = false, hasEscaped = false;
};
