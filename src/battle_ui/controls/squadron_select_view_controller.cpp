/*
 * Shows the list of squadrons for as long as a launch module of the flagship is aiming. Each frame
 * looks for such a module: when one appears the list is filled and shown, and when none is left
 * the screen is hidden. The buttons only pass the choice on to the module and do not close the
 * screen themselves. The counts, and whether a launch is possible, are read anew from the carrier
 * each frame, while the list of kinds stays as it was at opening.
 */
#include "battle_ui/controls/squadron_select_view_controller.h"

#include "abilities/modules/launch_fighter_ability_controller.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "foundation/records/fighter.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SquadronSelectViewController> registered;

void SquadronChoice::fields(Fields& f) {
    f("id", id);
    f("name", name);
    f("about", about);
    f("model", model);
    f("size", size);
    f("durability", durability);
    f("range", range);
    f("antiStrike", antiStrike);
    f("antiCapital", antiCapital);
}

void SquadronSelectModel::fields(Fields& f) {
    f("squadrons", squadrons);
    f("selected", selected);
    f("info", info);
    f("left", left);
    f("capacity", capacity);
    f("active", active);
    f("most", most);
    f("isEmpty", isEmpty);
    f("isFull", isFull);
    f("canLaunch", canLaunch);
}

SquadronSelectViewController::SquadronSelectViewController() : UIController("BattleSquadronPicker") {
    on("choose", &SquadronSelectViewController::choose);
    screen.on("launch", [this] { launch(); });
    screen.on("dock", [this] { dock(); });
    screen.on("cancel", [this] { cancel(); });
}

// Gives the first aiming module among the flagship's children. The buttons ask again instead of
// keeping a pointer, so a press that comes when nothing aims any more does nothing.
LaunchFighterAbilityController* SquadronSelectViewController::waiting() const {
    const PlayerUnit* flagship = PlayerCommand::current().flagship();
    if (!flagship) return nullptr;
    for (auto* module : flagship->object().allInChildren<LaunchFighterAbilityController>())
        if (module->isAiming()) return module;
    return nullptr;
}

void SquadronSelectViewController::onFrame(float) {
    const LaunchFighterAbilityController* module = waiting();
    if (!module) {
        if (std::exchange(opened, false)) screen.hide();
        return;
    }
    // Opening comes before the counts, because canLaunch below needs the info that open() sets.
    if (!std::exchange(opened, true)) open(*module);
    const ShipCarrierController& carrier = *module->carrierController();
    model.left = carrier.squadronsRemaining;
    model.capacity = carrier.ship()->ship.maxSquadronCapacity;
    model.active = int(carrier.launchedSquadrons().size());
    model.most = carrier.maxActiveSquadronCount;
    model.isEmpty = model.left <= 0;
    model.isFull = model.active >= model.most;
    // With 3 left aboard but 2 of at most 2 in flight, isFull forbids the launch; with none left,
    // isEmpty does.
    model.canLaunch = !model.isEmpty && !model.isFull && model.info;
}

/// The list opens with the first squadron chosen.
void SquadronSelectViewController::open(const LaunchFighterAbilityController& module) {
    model.squadrons.clear();
    // If no kind can be listed, nothing gets chosen below. An info left from the last time would
    // then still allow a launch of the old selection.
    model.info.reset();
    for (const std::string& kind : module.fighterGroups) {
        const Fighter* record = Fighter::findPlayableFighter(kind);
        // A kind without a playable record is left out of the list.
        if (!record) continue;
        model.squadrons.push_back({.id = kind,
                                   .name = record->display.names.current(),
                                   .about = "squadron_" + kind + "_description",
                                   .model = kind,
                                   .size = module.carrierController()->getFighterBuffTotalCount(*record),
                                   .durability = record->display.statDurability,
                                   .range = record->display.statRange,
                                   .antiStrike = record->display.statAntiStrike,
                                   .antiCapital = record->display.statAntiCapital});
    }
    // The choice is copied into the model, so it does not depend on the entry in the list.
    if (!model.squadrons.empty()) choose(model.squadrons.front());
    if (engine().interface) screen.show(*engine().interface);
    playSound("Sound/ui_select");
}

void SquadronSelectViewController::choose(const SquadronChoice& choice) {
    model.selected = choice.id;
    model.info = choice;
}

void SquadronSelectViewController::launch() {
    // canLaunch is as the last frame left it; the module is looked up now.
    if (auto* module = waiting(); module && model.canLaunch) module->launch(model.selected);
}

void SquadronSelectViewController::dock() {
    // Does not ask for canLaunch, so craft can be called back also when the carrier is empty or
    // has its most in flight.
    if (auto* module = waiting()) module->dockAll();
}

void SquadronSelectViewController::cancel() {
    if (auto* module = waiting()) module->cancel();
}
