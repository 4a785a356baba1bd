#include "battle_ui/battle_ui_repo.h"

#include "battle_ui/dialogue/scenario.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_mission.h"
#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"

static const RegisterComponent<BattleUIRepo> registered;

bool BattleUIRepo::hasValidScenario() const {
    auto* battle = BattleMission::instance();
    return battle && !Scenario::load(battle->missionConfig.initialScenarioPath).contentBlocks.empty();
}

Routine BattleUIRepo::presentTitleOnly(BattleEndResult result, float delay) {
    auto* results = ResultsUIController::instance();
    return results ? results->presentTitleOnly(result, delay) : Routine();
}

/// The usual free part of the picture, without what the panels at the sides take of it.
ui::Box BattleUIRepo::freePart() const {
    constexpr float halfAShip = 40;  // across, in units of the interface
    constexpr float middle = 0.5f;   // of the picture
    ui::Box free = BattleScreen::freePart();
    if (!engine().interface) return free;
    const Vector2 size = engine().interface->size();
    for (const ui::Box& box : engine().interface->kit().panels) {
        const ui::Box panel{box.grown(halfAShip).min / size, box.grown(halfAShip).max / size};
        const bool isLeft = panel.max.x < middle;
        const bool isRight = panel.min.x > middle;
        const Vector2 centre = free.centre(), nearest = clamp(centre, panel.min, panel.max);
        const float high = (nearest.y - centre.y) / free.size().y * 2;
        if ((!isLeft && !isRight) || std::abs(high) >= 1) continue;
        // The panel's corner lies on the ellipse, or outside.
        const float reach = 1 + std::sqrt(1 - high * high);
        if (isLeft) free.min.x = std::max(free.min.x, free.max.x - 2 * (free.max.x - nearest.x) / reach);
        else free.max.x = std::min(free.max.x, free.min.x + 2 * (nearest.x - free.min.x) / reach);
    }
    return free;
}
