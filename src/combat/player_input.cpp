/*
 * Each switch sets or withdraws holds in the name of one owner, and input counts as enabled only
 * while none of the three devices is held by anybody.
 */
#include "combat/player_input.h"

#include "combat/battle_tracking_service.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"

void toggleControls(const Owner& owner, bool allow) {
    Input& input = Engine::current().input;
    for (Holds* holds : {&input.keyboardOff, &input.mouseOff, &input.touchOff}) holds->set(owner, !allow);
}

void togglePlayerInput(const Owner& owner, bool allow) {
    toggleControls(owner, allow);
    // Tracking service and flagship may both be absent; the controls are switched all the same.
    if (auto* tracking = BattleTrackingService::instance()) tracking->clockOff.set(owner, !allow);
    if (PlayerUnit* flagship = PlayerCommand::current().flagship()) flagship->damageOff().set(owner, !allow);
}

bool isPlayerInputEnabled() {
    const Input& input = Engine::current().input;
    return !input.keyboardOff.held() && !input.mouseOff.held() && !input.touchOff.held();
}
