/*
 * Switches the player's control off and on, one hold per owner: what one owner has blocked,
 * another cannot allow again.
 */
#include "battle/player_input.h"

#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

void togglePlayerInput(const Owner& owner, bool allow) {
    Input& input = Engine::current().input;
    for (Holds* holds : {&input.keyboardOff, &input.mouseOff, &input.touchOff}) holds->set(owner, !allow);
    if (auto* tracking = BattleTrackingService::instance()) tracking->clockOff.set(owner, !allow);
    // The flagship cannot be hurt while the player is unable to steer it.
    if (auto* flagship = MissionConfigService::flagship()) flagship->damageOff.set(owner, !allow);
}

// One held device is enough for false.
bool isPlayerInputEnabled() {
    const Input& input = Engine::current().input;
    return !input.keyboardOff.held() && !input.mouseOff.held() && !input.touchOff.held();
}
