/*
 * Adds the seconds of a frame to the session's game time from DidStart on, unless somebody holds
 * clockOff.
 */
#include "combat/battle_tracking_service.h"

#include "combat/battle_stage.h"

static const RegisterComponent<BattleTrackingService> registered;

void BattleTrackingService::onFrame(float seconds) {
    auto* stage = BattleStage::instance();
    if (stage && stage->currentState() >= BattleState::DidStart && !clockOff.held()) session.gameTime += seconds;
}
