/*
 * Keeps the squadrons of a computer-controlled carrier in flight. At regular frame intervals it
 * asks the carrier component for a squadron of a random kind, hands that squadron's commander the
 * area to stay in, and remembers it in a list of handles. The launch limit, the recall, the
 * connector lines and the loss of the squadrons read that list through one filter, which leaves
 * out those without hit points. The carrier component keeps the stock and does the launching and
 * landing itself.
 */
#include "npc/squadrons/npc_ship_carrier_controller.h"

#include <algorithm>

#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/time/clock.h"
#include "foundation/effects/curve_line_renderer.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/npc_fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"

static const RegisterComponent<NPCShipCarrierController> registered;

static constexpr int framesBetweenLaunches = 120;

void NPCShipCarrierController::fields(Fields& f) {
    f("fighterGroups", fighterGroups);
    f("maxSquadronCount", maxSquadronCount);
    f("activeArea", activeArea);
}

ShipCarrierController& NPCShipCarrierController::carrierController() const { return require<ShipCarrierController>(); }

/// The squadrons are lost before the deck lets go of craft on their way out or in: nobody could hurt those, and they
/// would live on.
void NPCShipCarrierController::onCreate() {
    carrierController().ship()->onBreakingApart.subscribe(*this, &NPCShipCarrierController::loseSquadrons);
}

void NPCShipCarrierController::onDestroy() {
    // An unloading scene needs no losses, and a dead ship is left to the event subscribed in
    // onCreate. What remains is a carrier that is taken out alive.
    if (!scene().unloading() && !carrierController().ship()->isDeadOrDestroyed()) loseSquadrons();
}

void NPCShipCarrierController::loseSquadrons() {
    for (FighterGroupController* group : launchedSquadrons())
        for (FighterController* craft : group->fighters())
            craft->unit().onPureDamageReceived(craft->unit().ship.getMaxHp() + 1);
}

std::vector<FighterGroupController*> NPCShipCarrierController::launchedSquadrons() const {
    std::vector<FighterGroupController*> living;
    // A squadron at 0 hit points frees its place before its object is gone: with 3 in the list,
    // one of them at 0, this returns 2.
    for (auto& group : launched)
        if (group && group->currentHp() > 0) living.push_back(group.get());
    return living;
}

void NPCShipCarrierController::onFrame(float seconds) {
    const ShipController& ship = *carrierController().ship();
    std::erase_if(launched, [](auto& group) { return !group; });
    // Set anew each frame, so the limit of this component replaces the one in the carrier's own
    // template.
    carrierController().maxActiveSquadronCount = maxSquadronCount;
    if (seconds > 0 && ship.npcEnabled() && clock().everyGameFrames(framesBetweenLaunches, ordinal()))
        launchRandomSquadron();
    showConnectors();
}

// A squadron on its way home still counts here until the deck has destroyed its object, so its
// successor has to wait for that.
bool NPCShipCarrierController::canLaunchSquadron() const {
    return carrierController().enabled() && std::ssize(launchedSquadrons()) < maxSquadronCount &&
           carrierController().squadronsRemaining > 0;
}

FighterGroupController* NPCShipCarrierController::launchRandomSquadron() {
    if (!canLaunchSquadron() || fighterGroups.empty()) return nullptr;
    FighterGroupController* group = carrierController().launchSquadron(Random::pick(fighterGroups));
    if (!group) return nullptr;
    if (auto* commander = group->get<NPCFighterGroupController>()) commander->moveBoundary = activeArea;
    launched.emplace_back(*group);
    return group;
}

void NPCShipCarrierController::dockAllSquadrons() {
    for (FighterGroupController* group : launchedSquadrons()) {
        group->setCurrentStance(UnitStance::Defensive);
        group->docking.startDocking();
    }
}

/// Draws lines to the squadrons, if the carrier's template has any.
void NPCShipCarrierController::showConnectors() const {
    auto* lines = get<CurveLineRenderer>();
    if (!lines) return;
    lines->targets.clear();
    for (FighterGroupController* group : launchedSquadrons())
        lines->targets.push_back(
            {group->leaderFighter()->object(), SideColours::sign(group->faction(), !group->isPlayerOwned())});
}
