#include "npc/npc_movement_controller.h"

#include <algorithm>

#include "battle/battle_environment_service.h"
#include "battle/battle_screen.h"
#include "battle/mission_config_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/records/damage_utils.h"
#include "npc/npc_targets.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"

static const RegisterComponent<NPCMovementController> registered;

/// Two places in a row are at least so far apart.
static constexpr float nearestWayPoint = 20;
static constexpr size_t pathingAttemptLimit = 3;
static constexpr double stuckCheckInterval = 7.5;
/// A ship that the player aims at thinks faster.
static constexpr float hurryWhenTargeted = 0.4f;

void NPCMovementController::fields(Fields& f) { f("POIPriority", POIPriority), f("playerFocusPriority", playerFocusPriority); }

ShipController& NPCMovementController::ship() const { return require<ShipController>(); }
const NPCBehavior& NPCMovementController::behavior() const { return ownBehavior ? *ownBehavior : ship().ship.npcBehavior(); }

void NPCMovementController::onFrame(float) {
    auto* pilot = ship().movementController();
    if (!pilot || ship().isDeadOrDestroyed() || ship().steeringOff.held()) return;
    if (pilot->isMoving()) return checkStuck();
    if (turning.running() || moving.running() || !clock().everyGameFrames(5, number())) return;
    if (SceneObject* target = chooseMoveTarget()) decide(*target);
}

SceneObject* NPCMovementController::chooseMoveTarget() const {
    std::vector<SceneObject*> places;
    for (auto& place : pointsOfInterest)
        if (place) places.push_back(place.get());
    ShipController* unit = NPCTargets::closestShip(ship(), playerFocusPriority, behavior().aggression);
    if (places.empty() || (unit && !DamageUtils::getRandomBool(POIPriority))) return unit ? &unit->object() : nullptr;
    return *std::ranges::min_element(places, {},
                                     [&](SceneObject* place) { return distance(place->transform.position(), transform().position()); });
}

/// The first time it always turns; then it turns or goes elsewhere, as its behaviour has it.
bool NPCMovementController::decide(SceneObject& target) {
    bool isPlace = !target.get<ShipController>();
    float hurry = BattleScreen::current().target() == &ship() ? hurryWhenTargeted : 1;
    float delay = hasDecided ? Random::real(behavior().minMoveInterval, behavior().maxMoveInterval) * hurry : 0;
    bool turns = !isPlace && (!hasDecided || DamageUtils::getRandomBool(behavior().rotateMoveRatio));
    hasDecided = hasDecided || !isPlace;
    if (turns) turning = turnToFace(target, delay);
    else moving = moveNear(target, delay);
    return turns;
}

Routine NPCMovementController::turnToFace(Handle<SceneObject> target, float delay) {
    Vector3 way = normalized(target->transform.position() - transform().position());
    float missing = behavior().targetFacingValue() - dot(transform().forward(), way), degrees = std::abs(missing) * 90;
    if (degrees < behavior().minRotation) co_return;
    // The shorter way to the wanted side: towards the target, or away from it.
    float side = dot(transform().right(), way) >= 0 ? 1.f : -1.f;
    float speed = glm::degrees(ship().movementController()->turnRate()) * float(Clock::frameSeconds);
    co_await ship().movementController()->rotateYByAmount(speed * side * (missing >= 0 ? 1.f : -1.f), degrees, delay);
}

Routine NPCMovementController::moveNear(Handle<SceneObject> target, float delay) {
    float range = behavior().minTargetRange;
    if (range <= 0) co_return;
    co_await seconds(delay);
    if (!target) co_return;
    Vector2 around = Random::onCircle(range);
    Vector3 centre = target->transform.position(), place = transform().position(), point = centre + Vector3{around.x, 0, around.y};
    if (!isPointAllowed(point)) co_return;
    if (isPathValid(point)) co_return goTo(point);

    failedPaths.push_back(point - place);
    if (failedPaths.size() < pathingAttemptLimit) co_return;
    // All ways there are blocked: one of those opposite, the nearest to the target.
    std::vector<Vector3> others;
    for (Vector3 blocked : failedPaths) others.push_back(place - normalized(blocked) * range);
    Vector3 retry = *std::ranges::min_element(others, {}, [&](Vector3 other) { return distance(other, centre); });
    if (!isPointAllowed(retry)) co_return;
    if (isPathValid(retry)) goTo(retry);
    else failedPaths.clear();
}

bool NPCMovementController::isPointAllowed(Vector3 point) const {
    auto* field = BattleEnvironmentService::instance();
    return (!field || field->isPointInNPCMoveField(point)) && distance(point, lastWayPoint) >= nearestWayPoint;
}

/// Rocks are in everybody's way, and the player's ships in that of his enemies.
bool NPCMovementController::isPathValid(Vector3 to) const {
    LayerMask layers = ship().isEnemyNPC() ? LayerMask{"Obstacle", "FriendlyShip"} : LayerMask{"Obstacle"};
    Vector3 from = transform().position();
    return !engine().physics.ray(from, normalized(to - from), distance(from, to), {.layers = layers});
}

void NPCMovementController::goTo(Vector3 point) {
    ship().movementController()->moveTo(point);
    lastWayPoint = point;
    failedPaths.clear();
}

/// A ship that has flown straight for long may be stuck, or far too far.
void NPCMovementController::checkStuck() {
    if (clock().gameSeconds < nextStuckCheck) return;
    nextStuckCheck = clock().gameSeconds + stuckCheckInterval;
    if (angleBetween(std::exchange(lastRotation, transform().rotation()), transform().rotation()) < 1)
        ship().movementController()->cancelMove(false);
}
