#include "npc/npc_movement_controller.h"

#include <algorithm>

#include "combat/battle_environment_service.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "foundation/helpers/collider_extensions.h"
#include "foundation/helpers/transform_extensions.h"
#include "npc/npc_targets.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<NPCMovementController> registered;

/// Frames between two decisions where to go. Under way a ship only looks whom it would go for now.
static constexpr int framesBetweenDecisions = 5, framesBetweenLooks = 30;
/// A ship that the player aims at waits this part of its pauses.
static constexpr float hurryWhenTargeted = 0.4f;
/// How far apart two places in a row are at least.
static constexpr float nearestWayPoint = 20;
static constexpr size_t pathingAttemptLimit = 3;
/// A ship under way whose heading has changed by less than so many degrees in so many seconds is stuck.
static constexpr float stuckDegrees = 1;
static constexpr double moveTimeLimit = 7.5;
/// Seconds for which developers see a path that was blocked.
static constexpr double debugMarkSeconds = 9;

void NPCMovementController::fields(Fields& f) {
    f("pointsOfInterest", orders.places);
    f("choiceType", orders.choice);
    f("POIPriority", orders.placePriority);
    f("playerFocusPriority", orders.playerPriority);
    f("moveBoundary", moveBoundary);
    f("debug", debug);
}

ShipController& NPCMovementController::ship() const { return require<ShipController>(); }
ShipMovementController& NPCMovementController::pilot() const { return require<ShipMovementController>(); }
const NPCBehavior& NPCMovementController::npcBehavior() const {
    return ownBehavior ? *ownBehavior : ship().ship.npcBehavior();
}
bool NPCMovementController::isTargetedByPlayer() const { return PlayerTarget::is(ship()); }

void NPCMovementController::order(const ShipController& unit, const Orders& orders) {
    if (auto* pilot = unit.get<NPCMovementController>()) pilot->orders = orders;
}

ShipController* NPCMovementController::targetShipController() const {
    if (orders.ship) return orders.ship.get();
    return NPCTargets::getClosestShipAsTarget(ship(), orders.playerPriority, npcBehavior().aggression);
}

SceneObject* NPCMovementController::closestPointOfInterest() const {
    SceneObject* closest = nullptr;
    auto away = [&](const SceneObject& place) { return distance(place.transform.position(), transform().position()); };
    for (const Handle<SceneObject>& place : orders.places)
        if (place && (!closest || away(*place) < away(*closest))) closest = place.get();
    return closest;
}

SceneObject* NPCMovementController::chooseMoveTarget() const {
    ShipController* unit = targetShipController();
    SceneObject* place = closestPointOfInterest();
    if (!unit || unit->isDeadOrDestroyed()) return place;
    if (!place) return &unit->object();
    Vector3 here = transform().position();
    bool prefersPlace = orders.choice == POIChoiceType::Priority ? Random::chance(orders.placePriority)
                                                                 : distance(here, place->transform.position()) >
                                                                       distance(here, unit->transform().position());
    return prefersPlace ? place : &unit->object();
}

SceneObject* NPCMovementController::moveTarget() {
    SceneObject* target = chooseMoveTarget();
    if (std::exchange(lastMoveTarget, target).get() != target) onMoveTargetChanged.raise(target);
    return target;
}

void NPCMovementController::onFrame(float seconds) {
    // What it was about to do is out of date when it has the helm again.
    if (ship().isDeadOrDestroyed() || ship().steeringOff.held()) return plan.stop();
    if (debug && seconds > 0 && pilot().isMoving())
        ProjectileDebugUtils::drawDebugLine(transform().position(), pilot().destinationPoint(),
                                            ProjectileDebugUtils::green)
            .destroyAfter(Clock::frameSeconds);
    if (pilot().isMoving()) {
        if (clock().everyGameFrames(framesBetweenLooks, ordinal())) moveTarget();
        return checkStuck();
    }
    if (plan.running()) return;
    if (clock().everyGameFrames(framesBetweenDecisions, ordinal())) decide();
    if (isTargetedByPlayer()) matchPlayerElevation(seconds);
}

void NPCMovementController::onDisable() { plan.stop(); }

/// To a place the ship always moves. Towards another ship it first turns, at once; later it turns or moves, as its
/// behaviour has it.
void NPCMovementController::decide() {
    SceneObject* target = moveTarget();
    if (!target) return;
    const NPCBehavior& behavior = npcBehavior();
    float hurry = isTargetedByPlayer() ? hurryWhenTargeted : 1;
    float delay = hasMoved ? Random::real(behavior.minMoveInterval, behavior.maxMoveInterval) * hurry : 0;
    bool isPlace = std::ranges::count(orders.places, Handle<SceneObject>(target)) > 0;
    bool turns = !isPlace && (!std::exchange(hasMoved, true) || Random::chance(behavior.rotateMoveRatio));
    plan = turns ? performStandAloneRotation(target->transform.position(), delay) : performMoveTo(delay);
}

/// Turns until the target lies where the ship's behaviour wants it: ahead, astern or abeam.
Routine NPCMovementController::performStandAloneRotation(Vector3 target, float delay) {
    constexpr float degreesPerFacing = 90;
    float missing =
        npcBehavior().targetFacingValue() - dot(transform().forward(), normalized(target - transform().position()));
    float degrees = std::abs(missing) * degreesPerFacing;
    if (degrees < npcBehavior().minRotation) co_return;
    // To bring its nose nearer the ship turns towards the target, else away from it.
    float direction = transform().toLocal(target).x * missing >= 0 ? 1.f : -1.f;
    co_await pilot().rotateYByAmount(ship().ship.getRotateSpeed() * direction, degrees, delay);
}

Routine NPCMovementController::performMoveTo(float delay) {
    if (npcBehavior().minTargetRange <= 0) co_return;
    if (delay > 0) co_await seconds(delay);
    SceneObject* target = moveTarget();
    if (!target) co_return;

    Vector3 point = TransformExtensions::getRandomPointAround(target->transform, npcBehavior().minTargetRange);
    if (moveBoundary && !moveBoundary->contains(point)) {
        point = ColliderExtensions::randomPointInCollider(*moveBoundary);
        point.y = 0;
    } else if (!isPointInNPCBoundary(point, nullptr)) {
        co_return;
    }
    if (!isFarFromLastWayPoint(point) || tryPathTo(point)) co_return;
    failedPaths.push_back(point - transform().position());
    if (failedPaths.size() >= pathingAttemptLimit) tryRetryPoint(target->transform.position());
}

/// Tries one of the directions opposite to the blocked ones: that which ends nearest to the target.
void NPCMovementController::tryRetryPoint(Vector3 target) {
    explain("performMoveTo failed " + std::to_string(pathingAttemptLimit) +
            " times, trying a point near enemy instead");
    auto opposite = [&](Vector3 blocked) {
        return transform().position() - normalized(blocked) * npcBehavior().minTargetRange;
    };
    Vector3 point = opposite(
        std::ranges::min(failedPaths, {}, [&](Vector3 blocked) { return distance(opposite(blocked), target); }));
    if (!isPointInNPCBoundary(point, moveBoundary.get()) || !isFarFromLastWayPoint(point)) return;
    failedPaths.clear();
    tryPathTo(point);
}

bool NPCMovementController::isPointInNPCBoundary(Vector3 point, const Collider* boundary) {
    if (boundary) return boundary->contains(point);
    auto* field = BattleEnvironmentService::instance();
    return field && field->isPointInNPCMoveField(point);
}

bool NPCMovementController::isFarFromLastWayPoint(Vector3 point) const {
    if (distance(point, lastWayPoint) >= nearestWayPoint) return true;
    explain("isPointTooCloseToLast INVALID POINT, reason: too close to last valid point");
    return false;
}

/// Whether the path to a point is free. Rocks are in everybody's way, and the player's side in that of his enemies.
bool NPCMovementController::tryPathTo(Vector3 point) {
    using Layer = Constants::Layer;
    LayerMask layers =
        ship().isEnemyNPC() ? LayerMask{Layer::Obstacle, Layer::FriendlyShip} : LayerMask{Layer::Obstacle};
    Vector3 here = transform().position();
    if (auto hit = engine().physics.ray(here, normalized(point - here), distance(here, point), {.layers = layers})) {
        explain("isPathValid INVALID PATH, reason: path blocked by player or obstacle (first one is: " +
                hit->collider->title() + ")");
        if (debug)
            ProjectileDebugUtils::drawDebugLine(here, point, ProjectileDebugUtils::red).destroyAfter(debugMarkSeconds);
        return false;
    }
    pilot().moveTo(point);
    lastWayPoint = point;
    failedPaths.clear();
    return true;
}

/// A ship that has hardly turned for long is stuck. This also ends a long, straight run, after which the target is
/// hardly where it was.
void NPCMovementController::checkStuck() {
    if (!nextMoveTimeCheck.every(moveTimeLimit, clock())) return;
    auto before = std::exchange(lastRotation, transform().rotation());
    if (!before || angleBetween(*before, transform().rotation()) >= stuckDegrees) return;
    explain(
        "npc has been moving for some time (it might be stuck or moving over a big distance), cancelling current move "
        "order");
    pilot().cancelMove(false);
}

/// The ship floats as high as the player's, so that what he fires does not pass above or below it.
void NPCMovementController::matchPlayerElevation(float seconds) {
    ShipController* player = ShipInstanceManager::flagship();
    const float most = pilot().absElevationMax();
    if (!player || most <= 0 || seconds <= 0) return;
    float wanted = std::clamp(player->transform().position().y, -most, most);
    float height = follow(transform().position().y, wanted, elevationVelocity,
                          pilot().maxSpeed() * float(Clock::frameSeconds), seconds);
    TransformExtensions::setPosition(transform(), {.y = height});
}

void NPCMovementController::explain(const std::string& what) const {
    if (debug) logInfo("NPCMovementController (" + object().name + ") - " + what);
}
