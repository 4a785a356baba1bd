#include "battle_ui/battle_ui_repo.h"

#include "battle_ui/dialogue/scenario.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_mission.h"
#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/widgets/widget.h"

static const RegisterComponent<BattleUIRepo> registered;

bool BattleUIRepo::hasValidScenario() const {
    auto* battle = BattleMission::instance();
    return battle && !Scenario::load(battle->missionConfig.initialScenarioPath).contentBlocks.empty();
}

Routine BattleUIRepo::presentTitleOnly(BattleEndResult result, float delay) {
    auto* results = ResultsUIController::instance();
    return results ? results->presentTitleOnly(result, delay) : Routine();
}

/// The longer the list of units, the farther it reaches up beside the ships.
ui::Box BattleUIRepo::freePart() const {
    constexpr float widest = 16.f / 9;  // what a phone has more is taken by its larger buttons
    constexpr float halfAShip = 0.045f;
    const ui::Interface& interface = *engine().interface;
    const Vector2 size = interface.size();
    ui::Box free = BattleScreen::freePart();
    const float taken = std::max(0.f, 1 - widest * size.y / size.x) * free.size().x / 2;
    free.min.x += taken;
    free.max.x -= taken;
    if (const ui::Widget* list = interface.find("UnitList")) {
        const Vector2 corner = Vector2(list->box.max.x, list->box.min.y) / size;
        const float beside = std::clamp((free.max.y - corner.y) / free.size().y * 2, 0.f, 1.f);
        free.min.x = std::max(free.min.x, std::lerp(free.min.x, corner.x + halfAShip, beside));
    }
    return free;
}
