/*
 * Lists the player's squadrons that may land just now and passes a pressed button on to its
 * squadron. The squadrons hold the offers themselves; the list is rebuilt each frame, so a
 * forgotten offer vanishes by itself.
 */
#include "battle_ui/controls/dock_ui_controller.h"

#include "combat/player_command.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/ship_carrier_controller.h"

static const RegisterComponent<DockUIController> registered;

void DockOffer::fields(Fields& f) {
    f("squadron", squadron);
    f("carrier", carrier);
}

void DockUIController::onStart() {
    PlayerCommand::current().onSelectedUnitChanged.subscribe(*this, [](PlayerUnit&) {
        for (FighterGroupController* squadron : FighterGroups::current().ofPlayer()) squadron->docking.forgetOffer();
    });
}

void DockUIController::onFrame(float) {
    model.offers.clear();
    for (FighterGroupController* squadron : FighterGroups::current().ofPlayer())
        if (squadron->docking.isOffered()) model.offers.push_back({*squadron, squadron->carrierController->object()});
}

void DockUIController::dock(const DockOffer& offer) {
    // The handle may be empty by the time the button is pressed.
    if (offer.squadron) offer.squadron->docking.acceptOffer();
}
