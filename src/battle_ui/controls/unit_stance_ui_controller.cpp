/*
 * Shows a card for the selected squadron and passes the player's choice of stance on to it. Both
 * the buttons and onFrame ask selectedSquadron anew, so an order goes to whoever is selected at
 * that moment. The list of cards is rebuilt in each frame and holds one card or none.
 */
#include "battle_ui/controls/unit_stance_ui_controller.h"

#include "battle_ui/controls/unit_select_ui_controller.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<UnitStanceUIController> registered;

void SquadronCard::fields(Fields& f) {
    f("squadron", squadron);
    f("isAggressive", isAggressive);
    f("name", name);
    f("model", model);
    f("guards", guards);
    f("craft", craft);
    f("most", most);
    f("hull", hull);
    f("ammo", ammo);
}

UnitStanceUIController::UnitStanceUIController() : UIController("BattleStance") {
    screen.on("defensive", [this] { choose(UnitStance::Defensive); });
    screen.on("aggressive", [this] { choose(UnitStance::Aggressive); });
    screen.on("toggleStance", [this] { toggle(); });
}

FighterGroupController* UnitStanceUIController::selectedSquadron() {
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    // A selected unit that has died counts as none, so it gets no more orders and its card
    // disappears.
    return unit && !unit->isDead() ? unit->get<FighterGroupController>() : nullptr;
}

void UnitStanceUIController::choose(UnitStance stance) {
    auto* squadron = selectedSquadron();
    // Leaving here also keeps the sound from playing when there is nobody to take the stance.
    if (!squadron) return;
    squadron->setCurrentStance(stance);
    playSound(stance == UnitStance::Aggressive ? "Sound/ui_stance_aggressive" : "Sound/ui_stance_defensive");
}

void UnitStanceUIController::toggle() {
    auto* squadron = selectedSquadron();
    if (!squadron) return;
    const bool isAggressive = squadron->currentStance() == UnitStance::Aggressive;
    // The new stance follows from the squadron's present one, not from the card, which may be a
    // frame old.
    squadron->orderStance(isAggressive ? UnitStance::Defensive : UnitStance::Aggressive);
}

/// Names whom the squadron guards: a ship or another squadron.
static std::string aboutGuard(const SceneObject& friendly) {
    // A friend without a ShipController must have a PlayerUnit, since its name is then taken from
    // there.
    const auto* ship = friendly.get<ShipController>();
    const std::string name = ship ? ship->ship.display.nameOrUnknown() : friendly.require<PlayerUnit>().shownName();
    return StringExtensions::fillIn(DefaultsService::getDefaultString("squadron_guards"), {{"name", name}});
}

void UnitStanceUIController::onFrame(float) {
    auto* squadron = selectedSquadron();
    auto* list = UnitSelectUIController::instance();
    // Cleared before the checks, so that no old card stays when the squadron is gone or the rows
    // are hidden. Without a list in the scene the card is still shown.
    model.cards.clear();
    if (!squadron || (list && !list->hasRows())) return;
    const PlayerUnit& unit = squadron->require<PlayerUnit>();
    // A squadron that reports no ammo gets a full bar, and one that guards nobody an empty text.
    model.cards.push_back({.squadron = *squadron,
                           .isAggressive = squadron->currentStance() == UnitStance::Aggressive,
                           .name = unit.shownName(),
                           .model = unit.model(),
                           .guards = squadron->guarded() ? aboutGuard(*squadron->guarded()) : "",
                           .craft = int(squadron->fighters().size()),
                           .most = squadron->flockSize(),
                           .hull = unit.hull(),
                           .ammo = unit.ammo().value_or(1)});
}
