#include "battle_ui/battle_ui_repo.h"

#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"

static const RegisterComponent<BattleUIRepo> registered;

void BattleUIRepo::onCreate() {
    findDisplays();
    findControls();
    install();
    find(canvasUIController);
    find(alertUIController);
    find(pauseUIController);
    find(resultsUIController);
}

void BattleUIRepo::toggleGameplayCanvas(bool visible) {
    if (canvasUIController) canvasUIController->toggleGameplayCanvasWithFlicker(*this, visible);
}

void BattleUIRepo::presentRedAlert() {
    if (alertUIController) alertUIController->presentRedAlert();
}

void BattleUIRepo::dismissAlerts() {
    if (canvasUIController) canvasUIController->screen.hidden.set(*this, true);
    if (!alertUIController) return;
    alertUIController->screen.hidden.set(*this, true);
    alertUIController->dismissAll();
}

void BattleUIRepo::presentResults(BattleEndResult result, float delay) {
    if (resultsUIController) resultsUIController->presentResults(result, delay);
}

Routine BattleUIRepo::presentTitleOnly(BattleEndResult result, float delay) {
    return resultsUIController ? resultsUIController->presentTitleOnly(result, delay) : Routine();
}
