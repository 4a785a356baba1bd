#pragma once

#include "foundation/records/player_stats.h"
#include "foundation/scenes/services.h"

/// Counts what happens in a battle, for its results and for the player's statistics.
class BattleTrackingService : public Component, public SceneService<BattleTrackingService> {
public:
    BattleSession session;

    void onFrame(float seconds) override;
};
