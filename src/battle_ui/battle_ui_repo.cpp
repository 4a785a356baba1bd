#include "battle_ui/battle_ui_repo.h"

#include "battle_ui/controls/movement_ui_controller.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/displays/armor_ui_controller.h"
#include "battle_ui/displays/aux_power_ui_controller.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/battle_warning_ui_controller.h"
#include "battle_ui/displays/enemy_ship_pointer_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/health_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/displays/ship_marks_ui_controller.h"
#include "battle_ui/displays/subsystem_status_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_magazine_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/displays/world_signs_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"

static const RegisterComponent<BattleUIRepo> registered;

void BattleUIRepo::onCreate() {
    find(canvasUIController, alertUIController, pauseUIController, resultsUIController);
    find(unitSelectUIController, movementUIController);
    find(targetUIController, weaponSelectUIController, weaponMagazineUIController, healthUIController,
         armorUIController);
    find(auxPowerUIController, subsystemStatusUIController, objectiveUIController, battleTimerUIController,
         escapeTimerUIController);
    find(warningUIController, shipMarksUIController, enemyShipPointerController, worldSignsUIController);
    install();
}

Routine BattleUIRepo::presentTitleOnly(BattleEndResult result, float delay) {
    return resultsUIController ? resultsUIController->presentTitleOnly(result, delay) : Routine();
}
