#include "battle_ui/battle_ui_repo.h"

#include "battle_ui/dialogue/scenario.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_mission.h"

static const RegisterComponent<BattleUIRepo> registered;

bool BattleUIRepo::hasValidScenario() const {
    auto* battle = BattleMission::instance();
    return battle && !Scenario::load(battle->missionConfig.initialScenarioPath).contentBlocks.empty();
}

Routine BattleUIRepo::presentTitleOnly(BattleEndResult result, float delay) {
    auto* results = ResultsUIController::instance();
    return results ? results->presentTitleOnly(result, delay) : Routine();
}
