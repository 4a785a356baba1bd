#include "ships/flight/ship_movement_controller.h"

#include <algorithm>

#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/constants.h"
#include "foundation/helpers/collider_extensions.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipMovementController> registered;

/// A turn begins with this part of the turn rate, and has all of it after so many seconds.
static constexpr float firstTurnRate = 0.35f, fullTurnRateAfter = 1.5f;
/// Under way, a ship is never slower than this part of its top speed while its target is at least so far away.
static constexpr float slowestInTurn = 0.35f, farTarget = 50;
/// Degrees by which a nose points up or down at most.
static constexpr float steepest = 25;
/// About how many seconds it coasts.
static constexpr float coastPlayer = 0.5f, coastOthers = 1.5f;
static constexpr float exitSpeed = 7.5f, exitAcceleration = 50;
/// Seconds after its last step in which a turn counts as going on.
static constexpr double turnLingers = 0.1;
/// Hulls that touch part at this speed, and up to the other one when they lie in each other.
static constexpr float shoveSpeed = 3, fastestShove = 10;
/// Fewer degrees in a step are no turn. Each degree costs this much speed, for every second that the turn has lasted.
static constexpr float leastTurn = 0.05f, turnCost = 0.001f;
/// A ship that coasts slower than this stands. One that is stopped hard keeps its speed so many seconds for a new
/// order.
static constexpr float standingSpeed = 0.1f, speedKeptFor = 0.25f;
/// Ships float to this many times the battle's elevation, and are never beyond this part of its height.
static constexpr float elevationMargin = 1.25f, highestPart = 0.8f;

void ShipMovementController::fields(Fields& f) {
    f("moveTargetErrorMargin", moveTargetErrorMargin);
    f("disableRotation", disableRotation);
    f("shouldAutoAlign", shouldAutoAlign);
    f("shouldConstrainByBounds", shouldConstrainByBounds);
    f("maxBoundsFromOrigin", maxBoundsFromOrigin);
}

float ShipMovementController::buff(BuffType type) const { return leaving ? 1 : ship().buff(type); }

bool ShipMovementController::canFly() const { return enabled() && (leaving || !ship().steeringOff.held()); }

RotationType ShipMovementController::currentRotationType() const {
    return clock().gameSeconds - turnedAt < turnLingers ? rotationType : RotationType::None;
}

float ShipMovementController::maxSpeed() const {
    return ship().ship.getMaxForwardSpeed() * buff(BuffType::ForwardSpeed) * forwardSpeedFactor;
}
float ShipMovementController::acceleration() const {
    return ship().ship.getForwardAccel() * buff(BuffType::ForwardSpeed) * forwardAccelFactor;
}
float ShipMovementController::turnRate() const {
    return ship().ship.getRotateSpeed() * buff(BuffType::RotateSpeed) * rotateSpeedFactor;
}

float ShipMovementController::distanceTo(Vector3 point) const {
    Vector3 way = point - transform().position();
    if (shouldAutoAlign && !disableRotation && !ship().isPlayerOwned()) way.y = 0;
    return length(way);
}

Vector3 ShipMovementController::placeAfter(float seconds) const {
    const Vector3 here = transform().position(), way = moving ? destination - here : Vector3();
    const float whole = length(way), flown = length(velocity()) * seconds;
    return here + (flown < whole ? way * (flown / whole) : way);
}

void ShipMovementController::moveTo(Vector3 point) {
    followed = nullptr;
    destination = point;
    if (hasReachedTarget()) return;
    moving = true;
    moveDuration = 0;
    onMoveStart.raise();
}

void ShipMovementController::moveTo(SceneObject& target) {
    moveTo(target.transform.position());
    followed = target;
}

void ShipMovementController::cancelMove(bool slowToStop) {
    if (leaving) return;
    moving = false;
    followed = nullptr;
    destination = transform().position();
    stopping = slowToStop;
    if (slowToStop) return;
    if (!smoothResetSpeed) speed = 0;
    else
        after(*this, speedKeptFor, [this] {
            if (!moving) speed = 0;
        });
}

void ShipMovementController::performExitSequence(std::optional<Vector3> point) {
    ship().boundaryOff.hold(*this);
    shouldConstrainByBounds = shouldAutoAlign = false;
    forwardSpeedFactor = exitSpeed;
    forwardAccelFactor = exitAcceleration;
    rotateSpeedFactor = 1;
    leaving = true;
    setEnabled(true);
    moveTo(point.value_or(transform().position() + transform().forward() * 9999.f + upward * 999.f));
    if (auto* engines = ship().thrusterController()) engines->playAccelerationEffects();
    constexpr float othersVolume = 0.4f;
    engine().sound.play("Sound/ship_lift", {.volume = ship().isPlayerOwned() ? 1 : othersVolume, .on = object()});
}

Routine ShipMovementController::rotateYByAmount(float speedDegrees, float totalDegrees, float startDelay) {
    co_await seconds(startDelay);
    for (float turned = std::abs(speedDegrees); speedDegrees != 0 && totalDegrees != 0;
         turned += std::abs(speedDegrees)) {
        while (!canFly()) co_await physicsStep();
        Vector3 angles = toAngles(transform().rotation());
        angles.y += speedDegrees * along(Curve::CubicInOut, std::min(1.f, turned / std::abs(totalDegrees)));
        transform().setRotation(fromAngles(angles));
        requestRotation(speedDegrees > 0 ? RotationType::Clockwise : RotationType::CounterClockwise);
        if (turned >= std::abs(totalDegrees)) break;
        co_await physicsStep();
    }
    requestRotation(RotationType::None);
}

void ShipMovementController::onFrame(float seconds) {
    if (!canFly()) return;
    moveDuration = moving ? moveDuration + seconds : 0;
    if (shouldConstrainByBounds) {
        constrainByElevation(seconds);
        constrainByBounds(seconds);
    }
    if (shouldAutoAlign) constrainXZRotation(seconds);
    if (!moving) return;
    sinceRotationChange += seconds;
    if (followed) destination = followed->transform.position();
    onMoveUpdate.raise(transform().position());
}

void ShipMovementController::onPhysicsStep(float seconds) {
    if (!canFly()) return;
    if (!moving) {
        if (stopping) slowDown(seconds);
        return;
    }
    stopping = false;
    if (disableRotation) directMoveToTarget(destination, seconds);
    else {
        moveForward(seconds);
        turnTowards(destination, seconds);
    }
    if (hasReachedTarget()) arrive();
}

void ShipMovementController::arrive() {
    moving = false;
    stopping = true;
    onMoveEnd.raise();
}

/// One that stands: what drifts is pushed aside.
static bool isRock(const Collider& collider) {
    static const int obstacles = layerNumber(Constants::Layer::Obstacle);
    return collider.object().layer == obstacles && !collider.body() && !collider.isTrigger;
}

/// The two lie in each other, and do not only touch: flat hulls would then rather part upwards. The faces of a rock lean
/// by themselves.
static bool isDeep(const Contact& contact) {
    constexpr float steepForHulls = 0.4f, steepForRocks = 0.95f;
    return std::abs(contact.normal.y) > (isRock(contact.other) ? steepForRocks : steepForHulls);
}

void ShipMovementController::onContactStay(const Contact& contact) {
    if (leaving || contact.own.isTrigger) return;
    const ShipController* other = ShipController::of(contact.other);
    if (!isRock(contact.other) && !(other && givesWayTo(*other, isDeep(contact)))) return;
    const ShipMovementController* theirs = other ? other->movementController() : nullptr;
    const bool isPressed = theirs && theirs->pressesOn(ship());
    const Vector3 pressure = isPressed ? theirs->velocityOf(contact.point) : Vector3();
    const Vector3 away = giveWay(contact, pressure);
    if (!moving || !canFly()) return;

    const bool isUnderWay = theirs && theirs->moving && theirs->canFly();
    if (!isTakenBy(contact.other)) {
        if (!isUnderWay || isPressed) goRound(contact.other, away, pressure);
        return;
    }
    // It has come as near as it can: two that want the same place would wrestle for it for ever. But enemies may be
    // rammed, and who follows a ship stays at its side.
    const bool isShip = other && other->unitType == UnitType::Ship;
    const bool mayPush = isShip && (followed || isHostile(ship().faction(), other->faction()));
    if (!mayPush && (!isUnderWay || theirs->isBeside(theirs->destination))) arrive();
}

/// Seen from above: waypoints lie at many heights.
bool ShipMovementController::isTakenBy(const Collider& hull) const {
    return hull.contains({destination.x, hull.bounds().centre().y, destination.z}) || isBeside(destination);
}

bool ShipMovementController::isBeside(Vector3 point) const {
    return distanceTo(point) <= ship().radius() + moveTargetErrorMargin;
}

/// Two that stop each other would lie side by side for long.
bool ShipMovementController::pressesOn(const ShipController& other) const {
    constexpr float clearly = 1.2f;
    return canFly() && speed > 0 && ship().radius() > clearly * other.radius() && !isTakenBy(other.require<Collider>());
}

/// A structure stays where it is. Against a ship under way, a larger one keeps its way, and one that lies still its
/// place, unless the two lie in each other. But a larger friend takes it along.
bool ShipMovementController::givesWayTo(const ShipController& other, bool isDeep) const {
    const ShipMovementController* theirs = other.movementController();
    const bool isRammed = theirs && theirs->currentSpeed() > 0 && theirs->canFly();
    const bool areFriends = theirs && ship().faction() == other.faction();
    const bool keepsWay = (isRammed || areFriends) && pressesOn(other);
    const bool keepsPlace = isRammed && speed == 0 && !(areFriends && theirs->pressesOn(ship()));
    const bool holdsOut = !isDeep && (keepsWay || keepsPlace);
    return ship().needsRoom() && ship().unitType != UnitType::Structure && other.needsRoom() && !holdsOut;
}

/// In a turn, bow and stern sweep aside.
Vector3 ShipMovementController::velocityOf(Vector3 spot) const {
    const float turning = currentRotationType() == RotationType::None ? 0 : glm::radians(turnSpeed);
    return velocity() + ship().drift() + cross(upward, spot - transform().position()) * turning;
}

/// It loses the way that it makes into the other one, turns into it or is thrown, and slides along it.
Vector3 ShipMovementController::giveWay(const Contact& contact, Vector3 pressure) {
    Vector3 away = contact.normal;
    float speed = shoveSpeed;
    if (isDeep(contact)) {
        const auto wayOut = ColliderExtensions::wayOutOf(contact.other, contact.own);
        away = wayOut.direction;
        speed = std::clamp(wayOut.deep, shoveSpeed, fastestShove);
    }
    away = normalized({away.x, 0, away.z});
    speed += std::max(0.f, dot(pressure - velocityOf(contact.point), away));
    transform().move(away * speed * float(Clock::frameSeconds));
    return away;
}

/// The way that it has lost goes sideways, so that no flat face holds it for ever: astern of a ship that crosses its
/// way, and else the shorter way round. What leads it back counts twice, because the two touch in every other step
/// only.
void ShipMovementController::goRound(const Collider& hull, Vector3 away, Vector3 pressure) {
    constexpr float slowestCrossing = 2;
    const Vector3 middle = hull.bounds().centre(), across = cross(upward, away);
    const float crossing = dot(pressure, across);
    const float side = std::abs(crossing) > slowestCrossing
                           ? -crossing
                           : cross(transform().position() - middle, destination - middle).y;
    const Vector3 aside = side < 0 ? -across : across;
    const float lost = std::max(0.f, -dot(velocity(), away)), back = std::max(0.f, -dot(velocity(), aside));
    transform().move(aside * (lost + 2 * back) * float(Clock::frameSeconds));
}

void ShipMovementController::setSpeed(float value) { speed = std::min(value, maxSpeed()); }

void ShipMovementController::moveForward(float seconds, std::optional<float> fixedSpeed) {
    setSpeed(fixedSpeed.value_or(speed + acceleration() * seconds));
    transform().move(velocity() * seconds);
}

void ShipMovementController::directMoveToTarget(Vector3 point, float seconds) {
    setSpeed(speed + acceleration() * seconds);
    transform().setPosition(moveTowards(transform().position(), point, speed * seconds));
}

/// Pitch and yaw that bring the nose onto a way. It goes round on the ice: the shortest swing would be a somersault
/// when the way leads back and a little down.
static Vector3 swingTo(Vector3 way, Vector3 angles) {
    float pitch = glm::degrees(std::atan2(-way.y, std::hypot(way.x, way.z))),
          yaw = glm::degrees(std::atan2(way.x, way.z));
    return {std::clamp(pitch, -steepest, steepest) - angles.x, std::remainder(yaw - angles.y, 360.f), 0};
}

void ShipMovementController::turnTowards(Vector3 point, float seconds) {
    Vector3 way = point - transform().position(), before = toAngles(transform().rotation());
    if (way == Vector3() || seconds <= 0) return;
    float grip = glm::mix(firstTurnRate, 1.f, std::min(sinceRotationChange / fullTurnRateAfter, 1.f));
    Vector3 swing = moveTowards(Vector3(), swingTo(way, before), glm::degrees(grip * turnRate() * seconds));
    transform().setRotation(fromAngles(before + swing));

    turnSpeed = swing.y / seconds;
    float turned = std::abs(swing.y) < leastTurn ? 0 : swing.y;
    requestRotation(turned == 0  ? RotationType::None
                    : turned > 0 ? RotationType::Clockwise
                                 : RotationType::CounterClockwise);
    float slowest = distanceToDestination() >= farTarget ? maxSpeed() * slowestInTurn : 0;
    setSpeed(std::max(speed - turnCost / seconds * sinceRotationChange * std::abs(turned), slowest));
}

/// Of the last three wishes the commonest counts, so that the side engines do not flutter.
void ShipMovementController::requestRotation(RotationType type) {
    turnedAt = clock().gameSeconds;
    if (type == rotationType) return;
    lastRotationTypes.push_back(type);
    if (lastRotationTypes.size() > 3) lastRotationTypes.erase(lastRotationTypes.begin());
    RotationType winner = *std::ranges::max_element(
        lastRotationTypes, {}, [&](RotationType wish) { return std::ranges::count(lastRotationTypes, wish); });
    if (std::exchange(rotationType, winner) != winner) sinceRotationChange = 0;
}

void ShipMovementController::slowDown(float seconds) {
    requestRotation(RotationType::None);
    speed = follow(speed, 0.f, stopVelocity, ship().isPlayerOwned() ? coastPlayer : coastOthers, seconds, maxSpeed());
    moveForward(seconds, speed);
    if (speed >= standingSpeed) return;
    speed = stopVelocity = 0;
    stopping = false;
}

float ShipMovementController::absElevationMax() {
    auto* environment = BattleEnvironmentService::instance();
    return environment ? environment->elevation * elevationMargin : 0;
}

/// Ships float back to the ice; one that was thrown far off it is set back at once.
void ShipMovementController::constrainByElevation(float seconds) {
    auto* environment = BattleEnvironmentService::instance();
    if (!environment) return;
    Vector3 place = transform().position();
    float most = absElevationMax(), end = environment->boundaryHeight * highestPart;
    if (std::abs(place.y) <= most) return;
    float side = place.y > 0 ? 1.f : -1.f;
    if (std::abs(place.y) > end) transform().setPosition({place.x, side * end, place.z});
    else transform().setPosition(follow(place, {place.x, side * most, place.z}, elevationVelocity, 1, seconds));
}

/// Past the edge it is turned to the middle and pushed back, no farther than it had gone.
void ShipMovementController::constrainByBounds(float seconds) {
    auto* environment = BattleEnvironmentService::instance();
    if (!environment) return;
    float most = maxBoundsFromOrigin > 0 ? maxBoundsFromOrigin : environment->boundary;
    Vector3 place = transform().position();
    float beyond = length(place) - most;
    if (beyond <= 0) return;
    if (ship().isPlayerOwned()) BattleNews::current().onEdgeReached.raise();
    Vector3 nose = ::turnTowards(transform().forward(), -place, glm::degrees((beyond + 1) * turnRate() * seconds));
    transform().setRotation(looking(nose, transform().up()));
    transform().setPosition(moveTowards(place, {}, std::min(beyond, (beyond + 1) * maxSpeed() * seconds)));
}

void ShipMovementController::constrainXZRotation(float seconds) {
    if (moving && ship().isPlayerOwned()) return;
    Quaternion level = fromAngles({0, toAngles(transform().rotation()).y, 0});
    transform().setRotation(::turnTowards(transform().rotation(), level, glm::degrees(turnRate() * seconds)));
}
