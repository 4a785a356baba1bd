/*
 * Stuns are held in the truce's own name; enemies who come after its construction are not stunned
 * by it.
 */
#include "missions/frame/truce.h"

#include "missions/frame/mission_helper_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

Truce::Truce() {
    for (ShipController* enemy : MissionHelperController::units().units(Faction::Enemy)) enemy->stun(*this);
    if (ShipController* flagship = MissionHelperController::playerInstance()) flagship->stun(*this);
}
