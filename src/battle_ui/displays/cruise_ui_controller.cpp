/*
 * Asks the CruiseService each frame about the selected unit; without a service, a unit or leave to
 * cruise, the display is hidden and its progress is 0.
 */
#include "battle_ui/displays/cruise_ui_controller.h"

#include "battle/cruise_service.h"
#include "combat/player_command.h"

static const RegisterComponent<CruiseUIController> registered;

void CruiseUIController::onFrame(float) {
    const CruiseService* cruise = CruiseService::instance();
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    model.isShown = cruise && unit && cruise->canCruise();
    model.progress = model.isShown ? cruise->progress(*unit) : 0;
    model.isCruising = model.isShown && cruise->isCruising(*unit);
}
