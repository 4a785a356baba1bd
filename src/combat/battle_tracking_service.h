#pragma once

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/records/player_stats.h"
#include "foundation/scenes/services.h"

class PickupController;

/// Counts what happens in a battle, for its results and for the player's statistics. Units, weapons and missions write
/// into the session; nothing is saved before the battle has ended: see BattleStatistics.
class BattleTrackingService : public Component, public SceneService<BattleTrackingService> {
public:
    BattleSession session;
    /// While anybody holds this, the battle's time does not count: the player has not got the helm.
    Holds clockOff;
    /// A wreck has left this behind.
    Event<PickupController&> onItemDropped;

    void onFrame(float seconds) override;
};
