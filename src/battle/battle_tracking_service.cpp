/*
 * Adds each frame's seconds to the session's game time while a BattleStateService reports the
 * fight as started.
 */
#include "battle/battle_tracking_service.h"

#include "battle/battle_state_service.h"

static const RegisterComponent<BattleTrackingService> registered;

void BattleTrackingService::onFrame(float seconds) {
    auto* state = BattleStateService::instance();
    if (state && state->gameDidStart()) session.gameTime += seconds;
}
