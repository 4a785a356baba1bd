/*
 * Decides when a squadron returns to its carrier, and hands it over there. The order comes from a
 * direct call, from the player accepting a timed offer, or from update() once the rounds are
 * spent. update() has to run each frame, because it measures the distance and calls
 * dockSquadron(). Without a living carrier, canDock() fails and the order and the offer both
 * lapse.
 */
#include "npc/squadrons/fighter_group_docking_controller.h"

#include "combat/battle_chatter_service.h"
#include "engine/time/clock.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"

/// How near to its carrier a click means the carrier.
static constexpr float clickRange = 5;
/// Seconds in which the player can say that a squadron shall land.
static constexpr double offerSeconds = 2.5;

ShipController* FighterGroupDockingController::carrier() const {
    return squadron.carrierController ? squadron.carrierController->ship() : nullptr;
}

bool FighterGroupDockingController::canDock() const {
    const ShipController* ship = carrier();
    return ship && !ship->isDeadOrDestroyed() && !isLanding;
}

// Call this only while there is a carrier controller: the pointer is not checked here. update()
// asks canDock() first.
Vector3 FighterGroupDockingController::home() const { return squadron.carrierController->transform().position(); }

void FighterGroupDockingController::startDocking() {
    if (!canDock()) return;
    squadron.forgetOrders();
    forgetOffer();
    isOrdered = true;
}

void FighterGroupDockingController::cancelDock() {
    isOrdered = false;
    forgetOffer();
}

void FighterGroupDockingController::offerAt(Vector3 point) {
    if (squadron.isPlayerOwned() && canDock() && !carrier()->isPointOutsideShip(point, clickRange))
        offerEnd = {squadron.clock(), offerSeconds};
}

bool FighterGroupDockingController::isOffered() const { return canDock() && !offerEnd.isDue(squadron.clock()); }

void FighterGroupDockingController::acceptOffer() {
    if (!isOffered()) return;
    BattleChatterService::play({squadron.speaker(), ChatterInfo::Situation::DockFighters});
    startDocking();
}

void FighterGroupDockingController::update(Vector3 station) {
    if (!canDock()) return cancelDock();
    // hasComeForAmmo stops this from repeating each frame, which would wipe out later orders to an
    // empty squadron. One whose maxAmmo() is 0 never counts as empty.
    if (dockWhenOutOfAmmo && !hasComeForAmmo && squadron.maxAmmo() > 0 && squadron.totalAmmo() <= 0) {
        hasComeForAmmo = true;
        startDocking();
    }
    if (isOrdered && distance(home(), station) <= autoDockDistance) squadron.carrierController->dockSquadron(squadron);
}
