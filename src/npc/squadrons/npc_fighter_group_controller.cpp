/*
 * Gives orders to a squadron that the player does not own, switching between attacking and moving
 * about. Each frame chooseTargets() settles on a ship or a squadron as the target, and onFrame()
 * then picks the order by two timers, attackStop and nextMoveOrder. An attack needs a target
 * within moveBoundary that is not the squadron's own carrier; otherwise move() sends it to a place
 * near the target or within its area.
 */
#include "npc/squadrons/npc_fighter_group_controller.h"

#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/time/clock.h"
#include "npc/npc_movement_controller.h"
#include "npc/npc_targets.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<NPCFighterGroupController> registered;

/// Seconds between two looks for a better target.
static constexpr double targetCheckInterval = 3;

void NPCFighterGroupController::fields(Fields& f) {
    f("playerFocusPriority", playerFocusPriority);
    f("shipFocusPriority", shipFocusPriority);
    f("aggression", aggression);
    f("minDistFromMoveTarget", minDistFromMoveTarget);
    f("attackOrderDurationMin", attackOrderDurationMin);
    f("attackOrderDurationMax", attackOrderDurationMax);
    f("moveOrderDurationMin", moveOrderDurationMin);
    f("moveOrderDurationMax", moveOrderDurationMax);
}

FighterGroupController& NPCFighterGroupController::group() const { return require<FighterGroupController>(); }
bool NPCFighterGroupController::isAttacking() const { return !attackStop.isDue(clock()); }

/// An empty squadron goes home, or stays where it is.
void NPCFighterGroupController::onFrame(float seconds) {
    FighterGroupController& own = group();
    if (seconds == 0 || own.isPlayerOwned() || own.behaviorsOff.held() || own.fighters().empty() ||
        own.docking.isDocking() || own.totalAmmo() <= 0)
        return;
    chooseTargets();
    if (!target) return;
    own.setCurrentStance(UnitStance::Aggressive);

    const bool isInReach = isWithinReach(*target);
    const bool isHome = own.carrierController && target == own.carrierController->object();
    // A failed roll falls through to the move below, which sets nextMoveOrder, so the dice are
    // cast once for each move order and not in each frame. With an aggression of 0.3, about three
    // rolls in ten start an attack.
    if (!isAttacking() && nextMoveOrder.isDue(clock()) && Random::chance(aggression))
        attackStop = {clock(), Random::real(attackOrderDurationMin, attackOrderDurationMax)};
    if (isAttacking() && isInReach && !isHome) {
        // The order is given only when the focus differs, not again in each frame of the attack.
        if (own.focusTarget() != target.get()) own.attack(*target);
    } else if (nextMoveOrder.isDue(clock())) {
        // Set before move(), which may reject its place: the next try then waits for the timer,
        // too.
        nextMoveOrder = {clock(), Random::real(moveOrderDurationMin, moveOrderDurationMax)};
        move();
    }
}

void NPCFighterGroupController::chooseTargets() {
    // A ship that changes sides is lost like a dead one, which is why its faction was noted when
    // it was chosen.
    const bool isShipLost = ship && (ship->isDeadOrDestroyed() || ship->faction() != sideOfShip);
    const bool isLost = isShipLost || (squadron && squadron->currentHp() <= 0);
    // A lost or missing target is replaced at once; otherwise the search waits for the timer.
    if (target && !isLost && !nextTargetCheck.isDue(clock())) return;
    nextTargetCheck = {clock(), targetCheckInterval};
    FighterGroupController& own = group();
    const bool isEnemy = own.faction() == Faction::Enemy;
    squadron = FighterGroups::current().closest(isEnemy ? Faction::Friendly : Faction::Enemy, own.middle());
    // A ship that is still good is kept, while the nearest squadron is looked up at every check.
    if (!ship || isShipLost) {
        NPCTargets::Seeker seeker(isEnemy, own.middle());
        for (FighterController* craft : own.fighters()) seeker.exclude.push_back(&craft->unit());
        ShipController* carrier = own.carrierController ? own.carrierController->ship() : nullptr;
        // Without a carrier the leader stands in as home. This relies on onFrame() having turned
        // away squadrons without fighters.
        seeker.home = carrier ? carrier : &own.leaderFighter()->unit();
        ship = NPCTargets::getClosestShipAsTarget(seeker, playerFocusPriority,
                                                  carrier ? carrier->ship.npcBehavior().aggression : 1);
        if (ship) sideOfShip = ship->faction();
    }
    chooseMoveTarget();
}

void NPCFighterGroupController::chooseMoveTarget() {
    // With both at hand and a shipFocusPriority of 0.7, the ship is taken about seven times in
    // ten. The roll is repeated at each check, so the target can change while both are still
    // alive.
    const bool prefersShip = ship && (!squadron || Random::chance(shipFocusPriority));
    SceneObject* chosen = prefersShip ? &ship->object() : squadron ? &squadron->object() : nullptr;
    if (target.get() == chosen) return;
    target = chosen;
    // Raised only on a change, and with null when nobody is left.
    onMoveTargetChanged.raise(chosen);
}

/// A squadron without an area of its own follows anybody anywhere.
bool NPCFighterGroupController::isWithinReach(const SceneObject& other) const {
    return !moveBoundary || NPCMovementController::isPointInNPCBoundary(other.transform.position(), moveBoundary.get());
}

void NPCFighterGroupController::move() {
    Vector3 place;
    if (isWithinReach(*target)) {
        // The place lies on a circle around the target, at the target's own height, so the
        // squadron does not head for its very middle.
        const Vector2 beside = Random::onCircle(minDistFromMoveTarget);
        place = target->transform.position() + Vector3{beside.x, 0, beside.y};
    } else {
        const Bounds area = moveBoundary ? moveBoundary->bounds() : Bounds{group().middle(), group().middle()};
        place = {Random::real(area.lowest.x, area.highest.x), 0, Random::real(area.lowest.z, area.highest.z)};
    }
    // The bounds are a box and the area may fill only part of it, so a drawn place can lie
    // outside. It is dropped before cancelAttack(), and the present orders go on.
    if (!NPCMovementController::isPointInNPCBoundary(place, moveBoundary.get())) return;
    group().cancelAttack();
    group().moveTo(place);
}
