/*
 * Passes what happens to the player's ship on to the movement controls, and does nothing where
 * findControls() has found none.
 */
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/movement_ui_controller.h"
#include "battle_ui/controls/unit_select_ui_controller.h"

void BattleUIRepo::findControls() {
    find(unitSelectUIController);
    find(movementUIController);
}

void BattleUIRepo::showMaxRadius() {
    if (movementUIController) movementUIController->showMaxRadius();
}

void BattleUIRepo::playerShipLost() {
    if (movementUIController) movementUIController->setMovementMode(false);
}

// Unlike the loss of the ship, an escape also drops the way points already set.
void BattleUIRepo::playerEscapes() {
    if (!movementUIController) return;
    movementUIController->clearAllWayPoints();
    movementUIController->setMovementMode(false);
}
