#pragma once

#include "combat/battle_state.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

/// How far the battle has come, for all who only ask. Who makes it go on is the BattleStateService, which is one.
class BattleStage : public Component, public SceneService<BattleStage> {
public:
    BattleState currentState() const { return state; }
    bool gameDidStart() const { return state == BattleState::DidStart; }
    bool gameWillEnd() const { return state == BattleState::WillEnd; }
    bool gameDidEnd() const { return state == BattleState::DidEnd; }
    /// The battle goes from the old state to the new one; nothing has changed yet.
    Event<BattleState, BattleState> onBattleStateChanged;
    /// The new state holds, and its own work is done: the moment for missions to prepare their scene.
    Event<BattleState> onBattleStateEntered;

    /// The mission's own cut-scene plays, before anything of the battle itself.
    bool isCutsceneBefore() const { return isPreMission; }

    /// Whether there is a battle, and it is being fought.
    static bool isFought() { return instance() && instance()->gameDidStart(); }
    /// Whether there is a battle, and it is over.
    static bool isOver() { return instance() && instance()->gameDidEnd(); }
    /// Whether there is a battle whose end is certain, though it may take two more seconds.
    static bool isDecided() { return isOver() || (instance() && instance()->gameWillEnd()); }

protected:
    BattleState state = BattleState::Unknown;
    bool isPreMission = false;
};
