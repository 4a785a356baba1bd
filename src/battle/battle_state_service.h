#pragma once

#include "foundation/scenes/services.h"

NAMED_ENUM(BattleState, Unknown, Idle, WillPrepare, DidPrepare, WillStart, DidStart, WillEnd, DidEnd);

/// How far the battle is: before it, in it, or over.
class BattleStateService : public Component, public SceneService<BattleStateService> {
public:
    BattleState currentState() const { return state; }
    bool gameDidStart() const { return state == BattleState::DidStart; }
    bool gameWillEnd() const { return state == BattleState::WillEnd; }
    bool gameDidEnd() const { return state == BattleState::DidEnd; }

    void setBattleState(BattleState next);
    /// From the old state to the new one. While it is told, the old one still holds.
    Event<BattleState, BattleState> onBattleStateChanged;

private:
    BattleState state = BattleState::Unknown;
};
