#include "battle_ui/battle_ui_repo.h"

#include "battle_ui/results/results_ui_controller.h"

static const RegisterComponent<BattleUIRepo> registered;

Routine BattleUIRepo::presentTitleOnly(BattleEndResult result, float delay) {
    auto* results = ResultsUIController::instance();
    return results ? results->presentTitleOnly(result, delay) : Routine();
}
