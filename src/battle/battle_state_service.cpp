#include "battle/battle_state_service.h"

static const RegisterComponent<BattleStateService> registered;

void BattleStateService::setBattleState(BattleState next) {
    if (next != state) onBattleStateChanged.raise(state, next);
    state = next;
}
