#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

NAMED_ENUM(BattleIntensity, Low, Moderate, High);

/// How hot the fight is around the flagship, from how near the nearest enemy is and whether the player has just fired.
/// The music follows it, and the crew talks about it.
class BattleIntensityService : public Component, public SceneService<BattleIntensityService> {
public:
    /// As it was at the last look; it looks every few seconds.
    BattleIntensity intensity() const { return level; }
    /// From the old to the new.
    Event<BattleIntensity, BattleIntensity> onIntensityChanged;

    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// None without a flagship, or without enemy ships.
    std::optional<float> distToClosestEnemy() const;
    bool hasJustFired() const;
    void updateIntensity();
    void updateChatter() const;

    BattleIntensity level = BattleIntensity::Low;
    GameTimer nextIntensityUpdate;
    /// Until then the player has just fired.
    GameTimer ceasefire;
};
