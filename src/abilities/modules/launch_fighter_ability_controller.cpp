/*
 * The open list is a running routine: choose() only holds the slowed time and the switched-off
 * controls, and cancel() ends it and gives both back. launch() and dockAll() are the player's
 * answers; the button again, or a state in which he cannot choose, closes the list with nothing
 * done. Only a launch that succeeds goes on to the base class's activate(). The docking is a free
 * function, shared with a second module that has no list.
 */
#include "abilities/modules/launch_fighter_ability_controller.h"

#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "foundation/records/fighter.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<LaunchFighterAbilityController> registered;

using namespace ChatterInfo;

void LaunchFighterAbilityController::fields(Fields& f) {
    AbilityController::fields(f);
    f("fighterGroups", fighterGroups);
}

ShipCarrierController* LaunchFighterAbilityController::carrierController() const {
    return ShipCarrierController::of(ship());
}

bool LaunchFighterAbilityController::use() {
    if (!isAiming()) return AbilityController::use();
    cancel();
    return true;
}

/// Only a player chooses the squadron.
void LaunchFighterAbilityController::activate() {
    // Does not call the base class: opening the list is not yet a use, and launch() calls it once
    // a squadron has started.
    if (!isAutoUse && carrierController()) choosing = choose();
}

void LaunchFighterAbilityController::onFrame(float seconds) {
    AbilityController::onFrame(seconds);
    const BattleView& view = BattleView::current();
    const bool isBusy = view.displaysOff.held() || view.paused.held();
    // Checked each frame, since choose() never ends by itself and would keep the battle slow
    // during a pause or after the ship's death.
    if (isAiming() && (isBusy || isDisabled() || ship().isDeadOrDestroyed())) cancel();
}

Routine LaunchFighterAbilityController::choose() {
    PlayerCommand::current().cancelAwaited();
    // Owns both changes below. The loop has no end of its own; stopping the routine destroys this
    // scope, which undoes them.
    Scope list;
    TimeScaleService::halfTime(list);
    toggleControls(list, false);
    while (true) co_await nextFrame();
}

float LaunchFighterAbilityController::getFighterLaunchInterval(int craft) const {
    constexpr float spare = 0.1f, least = 0.1f;
    const float usual = carrierController()->fighterLaunchInterval;
    // With a cooldown of 12 seconds and 10 craft, 1.2 - 0.1 leaves 1.1 seconds, or the carrier's
    // usual interval if that is shorter. std::clamp needs that interval to be at least 0.1. Zero
    // craft would divide by zero and get the usual one.
    return craft > 0 ? std::clamp(cooldownDuration() / float(craft) - spare, least, usual) : usual;
}

void LaunchFighterAbilityController::launch(const std::string& kind) {
    ShipCarrierController* carrier = carrierController();
    const Fighter* record = Fighter::findPlayableFighter(kind);
    const auto error = carrier ? carrier->launchError() : std::nullopt;
    // The list closes whether or not the launch succeeds; after a refusal the player has to open
    // it again.
    cancel();
    if (carrier && record && !error &&
        carrier->launchSquadron(kind, {.interval = getFighterLaunchInterval(record->count)})) {
        AbilityController::activate();
        BattleChatterService::playAny(Situation::LaunchFighters);
        return;
    }
    // An error implies a carrier, since without one it stays empty. A missing record, or a refusal
    // by launchSquadron() itself, gives only the sound.
    if (error) carrier->presentError(*error);
    engine().sound.play("Sound/ui_error", {.channel = SoundChannel::Interface});
}

void LaunchFighterAbilityController::dockAll() {
    if (const ShipCarrierController* carrier = carrierController()) dockAllSquadrons(*carrier);
    cancel();
}

void dockAllSquadrons(const ShipCarrierController& carrier) {
    constexpr double messageSeconds = 2;
    if (!carrier.ship()->isPlayerOwned()) return;
    BattleChatterService::playAny(Situation::DockFighters);
    const auto squadrons = FighterGroups::current().ofPlayer();
    // The list holds the squadrons of all the player's carriers, so those of the others have to be
    // passed over.
    for (FighterGroupController* squadron : squadrons)
        if (squadron->carrierController == carrier) squadron->docking.startDocking();
    if (!squadrons.empty()) BattleNews::current().onReport.raise("ability_dock_fighters_alert", messageSeconds);
}

/// Calls all squadrons of a carrier home.
class DockAllFightersAbilityController : public AbilityController {
protected:
    Routine perform() override {
        if (auto* carrier = ShipCarrierController::of(ship())) dockAllSquadrons(*carrier);
        return {};
    }
};
static const RegisterComponent<DockAllFightersAbilityController> registeredDocking;
