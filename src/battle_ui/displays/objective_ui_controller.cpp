/*
 * Keeps the mission's objectives and mirrors them into the rows of the model, index for index.
 * setData() refills the rows, and onLateFrame() adds the hull and side of the unit that an
 * objective is about. When the list comes on, a routine reveals the rows one after another; while
 * it is not running, onFrame() keeps them all shown.
 */
#include "battle_ui/displays/objective_ui_controller.h"

#include "battle/battle_state_service.h"
#include "battle_ui/unit_looks.h"
#include "combat/battle_tracking_service.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ObjectiveUIController> registered;

static constexpr double secondsBetweenRows = 0.15;

ObjectiveUIController::ObjectiveUIController() : UIController("BattleObjectives") {
    screen.on("fold", [this] { setExpanded(!isExpanded()); });
}

void ObjectiveUIController::onCreate() {
    auto* state = BattleStateService::instance();
    if (!state) return;
    state->onBattleStateChanged.subscribe(*this, [this](BattleState, BattleState next) {
        if (next != BattleState::DidEnd) return;
        clear();
        setUIVisible(false);
    });
}

void ObjectiveUIController::setData(const std::vector<Objective>& next, bool animate) {
    if (next == objectives) return;
    objectives = next;
    // Rows are reused by position, so their presentation counts survive a new list. An added row
    // starts hidden, until the routine or the next onFrame() shows it.
    model.rows.resize(objectives.size());
    for (size_t i = 0; i < objectives.size(); ++i) {
        ObjectiveRow& row = model.rows[i];
        // Adds 1 if the text differs, so it must come before the text is overwritten. A change of
        // type alone does not count.
        row.presentations += animate && row.text != objectives[i].text;
        row.text = objectives[i].text;
        row.type = objectives[i].type;
    }
    // While the routine runs it announces each row itself, so no further sound is made here.
    if (animate && model.isShown && !presenting.running() && !objectives.empty()) announce();
}

bool ObjectiveUIController::isObjective(const SceneObject& thing) {
    const ObjectiveUIController* list = instance();
    auto subject = [](const Objective& objective) { return objective.target.get(); };
    return list && std::ranges::count(list->objectives, &thing, subject) > 0;
}

void ObjectiveUIController::setUIVisible(bool visible) {
    // Asking for the present state again does nothing, so a running reveal is not restarted.
    if (std::exchange(model.isShown, visible) == visible) return;
    presenting.stop();
    if (visible) presenting = presentRows();
}

Routine ObjectiveUIController::presentRows() {
    for (ObjectiveRow& row : model.rows) row.isShown = false;
    // The size is read anew after each wait, since setData() may change the rows meanwhile. Three
    // rows come at about 0.15, 0.3 and 0.45 seconds.
    for (size_t i = 0;; ++i) {
        co_await seconds(secondsBetweenRows);
        if (i >= model.rows.size()) break;
        model.rows[i].isShown = true;
        announce();
    }
}

void ObjectiveUIController::announce() {
    if (isUIVisible()) playSound("Sound/ui_objective_new");
}

void ObjectiveUIController::onLateFrame(float) {
    for (size_t i = 0; i < objectives.size(); ++i) {
        const SceneObject* target = objectives[i].target.get();
        const auto* unit = target ? target->get<ShipController>() : nullptr;
        ObjectiveRow& row = model.rows[i];
        row.hasHull = unit != nullptr;
        if (!unit) continue;
        row.hull = UnitLooks::hullOf(*unit);
        row.side = nameOf(UnitLooks::sideOf(*unit));
    }
}

void ObjectiveUIController::onFrame(float) {
    if (!presenting.running())
        for (ObjectiveRow& row : model.rows) row.isShown = true;
    if (auto* tracking = BattleTrackingService::instance()) model.seconds = int(tracking->session.gameTime);
}
