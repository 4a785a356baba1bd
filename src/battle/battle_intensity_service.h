#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

NAMED_ENUM(BattleIntensity, Low, Moderate, High);

/// How hot the fight is around the flagship, from how near the nearest enemy is and whether the player has just fired.
/// The music follows it, and the crew talks about it.
class BattleIntensityService : public Component, public SceneService<BattleIntensityService> {
public:
    /// The intensity as it was at the last look; it looks every few seconds.
    BattleIntensity intensity() const { return level; }
    /// The intensity goes from the first to the second.
    Event<BattleIntensity, BattleIntensity> onIntensityChanged;

    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// In units. None without a flagship, or without enemy ships.
    std::optional<float> distToClosestEnemy() const;
    bool hasJustFired() const;
    void updateIntensity();
    void updateChatter() const;

    BattleIntensity level = BattleIntensity::Low;
    GameTimer nextIntensityUpdate;
    /// Until this is due, the player has just fired.
    GameTimer ceasefire;
};
