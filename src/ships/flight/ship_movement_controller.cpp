#include "ships/flight/ship_movement_controller.h"

#include <algorithm>

#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/constants.h"
#include "foundation/helpers/collider_extensions.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/hitbox.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipMovementController> registered;

/// The part of the turn rate with which a turn begins, and the seconds after which it has all of it.
static constexpr float firstTurnRate = 0.35f, fullTurnRateAfter = 1.5f;
/// Under way, a ship is never slower than this part of its top speed while its target is at least so far away.
static constexpr float slowestInTurn = 0.35f, farTarget = 50;
/// Degrees by which a nose points up or down at most.
static constexpr float steepest = 25;
/// A ship looks out for hulls on its course as many seconds ahead as it needs for a turn of `turnAhead` radians, but
/// between the least and the most. `berth` is the room that it leaves them beside its own length.
static constexpr int framesBetweenLookouts = 10;
static constexpr float turnAhead = 2, leastAhead = 6, mostAhead = 15, berth = 4;
/// About how many seconds a ship coasts.
static constexpr float coastPlayer = 0.5f, coastOthers = 1.5f;
static constexpr float exitSpeed = 7.5f, exitAcceleration = 50;
/// Seconds after its last step in which a turn counts as going on.
static constexpr double turnLingers = 0.1;
/// How fast hulls part for each unit that they lie in each other, at least and at most. Those that only just touch part,
/// too, or they would grind each other down.
static constexpr float partingRate = 12, slowestParting = 1, fastestParting = 15;
/// A ship that touches a hull is wedged when its bow has moved less than this in that many seconds.
static constexpr float leastWay = 2, wedgedAfter = 3;
/// Fewer degrees in a step are no turn. Each degree of a turn costs this much speed, for every second that the turn has
/// lasted.
static constexpr float leastTurn = 0.05f, turnCost = 0.001f;
/// A ship that coasts slower than this stands. One that is stopped hard keeps its speed for a moment, in case a new
/// order comes.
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
    return turnEnd.isDue(clock()) ? RotationType::None : rotationType;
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
    lastBow = bow();
    nextPlaceAfter = wedgedAfter;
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
    if (clock().everyGameFrames(framesBetweenLookouts, ordinal())) giveWay();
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
        const Vector3 here = transform().position();
        turnTowards(here + aroundAxis(upward, sheer) * (destination - here), seconds);
    }
    if (hasReachedTarget()) arrive();
}

namespace {
/// A hull on the course of a ship.
struct Neighbour {
    Hitbox hull;
    Vector3 velocity;
    /// The room between the ship's middle and that hull.
    float room;
};
}  // namespace

/// Enemies under way are fought, and not avoided.
static std::vector<Neighbour> neighboursOf(const ShipController& ship, Vector3 destination, float reach) {
    const Vector3 here = ship.transform().position();
    const float enough = ship.radius() + berth, touching = ship.extent().x;
    std::vector<Collider*> hulls;
    ship.engine().physics.around({here - reach, here + reach}, {}, hulls);
    std::vector<Neighbour> found;
    for (const Collider* hull : hulls) {
        const ShipController* other = ShipController::of(*hull);
        if (!other || other == &ship || !other->needsRoom()) continue;
        const auto* theirs = other->movementController();
        const bool isUnderWay = theirs && theirs->isMoving();
        if (isUnderWay && isHostile(other->faction(), ship.faction())) continue;
        const Hitbox box = Hitbox::of(*other);
        // The room that the other ship gets: no more than it has, nor than it will have where this ship is going.
        float room = std::clamp(box.distanceTo(here), touching, enough);
        if (!isUnderWay) room = std::min(room, box.distanceTo(destination));
        found.push_back({box, theirs ? theirs->velocity() : Vector3(), room});
    }
    return found;
}

/// How much room is left to the neighbour who would have the least if the ship sailed on from here with that velocity
/// for so long: 1 is enough.
static float roomLeft(Vector3 here, Vector3 velocity, float seconds, const std::vector<Neighbour>& others) {
    float least = 1;
    for (const Neighbour& other : others) {
        const Vector3 closing = velocity - other.velocity;
        const float pace = dot(other.hull.centre - here, closing);
        if (pace <= 0 || other.room <= 0) continue;
        const Vector3 nearest = here + closing * std::min(pace / dot(closing, closing), seconds);
        least = std::min(least, other.hull.distanceTo(nearest) / other.room);
    }
    return least;
}

/// Of all courses the ship takes one that leaves everybody enough room and is near both to the straight one and to
/// where its nose points. Of two alike it is the right one, so that ships which meet pass each other.
void ShipMovementController::giveWay() {
    sheer = 0;
    if (leaving || disableRotation) return;
    const Vector3 here = transform().position(), way = destination - here;
    const Vector3 velocity = normalized({way.x, 0, way.z}) * maxSpeed();
    const float lookAhead = std::clamp(turnAhead / turnRate(), leastAhead, mostAhead);
    const float seconds = std::min(lookAhead, length(way) / maxSpeed());
    const std::vector<Neighbour> others = neighboursOf(ship(), destination, maxSpeed() * lookAhead);
    if (others.empty()) return;
    const float nose = toAngles(transform().rotation()).y - glm::degrees(std::atan2(way.x, way.z));
    constexpr float alike = 0.001f;
    float best = std::numeric_limits<float>::lowest();
    for (float degrees : {0, 20, -20, 40, -40, 60, -60, 90, -90}) {
        const float detour = (std::abs(degrees) + std::abs(std::remainder(degrees - nose, 360.f))) / 360;
        const float worth = roomLeft(here, aroundAxis(upward, degrees) * velocity, seconds, others) - detour;
        if (worth <= best + alike) continue;
        best = worth;
        sheer = degrees;
    }
}

void ShipMovementController::arrive() {
    moving = false;
    stopping = true;
    onMoveEnd.raise();
}

/// Whether the collider is a rock that stands: what drifts is pushed aside.
static bool isRock(const Collider& collider) {
    static const int obstacles = layerNumber(Constants::Layer::Obstacle);
    return collider.object().layer == obstacles && !collider.body() && !collider.isTrigger;
}

/// A rock leans, and its face shows the way out of it. Flat hulls that lie in each other would rather part upwards.
static ColliderExtensions::WayOut wayOutOf(const Contact& contact) {
    if (!isRock(contact.other)) return ColliderExtensions::wayOutOf(contact.other, contact.own);
    return {normalized({contact.normal.x, 0, contact.normal.z}), 0};
}

/// Two hulls that touch part, each by its share. The way that a ship makes into the other one leads it sideways, too,
/// so that it sails round what lies before it and pushes nobody far.
void ShipMovementController::onContactStay(const Contact& contact) {
    const float share = leaving || contact.own.isTrigger ? 0 : shareOfWay(contact.other);
    if (share == 0) return;
    const auto [away, deep] = wayOutOf(contact);
    const float inwards = std::max(0.f, -dot(velocity() + ship().drift(), away));
    const float parting = std::max(inwards, std::clamp(deep * partingRate, slowestParting, fastestParting));
    transform().move(away * share * parting * float(Clock::frameSeconds));
    if (!moving || !canFly()) return;
    if (isPlaceTaken(contact.other) || (!isRock(contact.other) && isWedged())) return arrive();
    // Its own way along the hull may lead back. That is made up for, or the two would hold it there for ever.
    const Vector3 round = sideRound(contact.other, away);
    const float back = std::max(0.f, -dot(velocity(), round));
    transform().move(round * (inwards + back) * float(Clock::frameSeconds));
}

float ShipMovementController::shareOfWay(const Collider& hull) const {
    if (isRock(hull)) return 1;
    const ShipController* other = ShipController::of(hull);
    if (!other || !other->needsRoom() || !ship().needsRoom() || ship().unitType == UnitType::Structure) return 0;
    if (other->unitType == UnitType::Structure) return 1;
    auto weight = [](const ShipController& unit) { return unit.radius() * unit.radius(); };
    return weight(*other) / (weight(*other) + weight(ship()));
}

/// The place is seen from above, as waypoints lie at many heights. A ship that only passes there will make room.
bool ShipMovementController::isPlaceTaken(const Collider& hull) const {
    const ShipController* other = ShipController::of(hull);
    const ShipMovementController* theirs = other ? other->movementController() : nullptr;
    const bool isPassing = theirs && theirs->moving && theirs->canFly() && !theirs->isBeside(theirs->destination);
    const Vector3 place{destination.x, hull.bounds().centre().y, destination.z};
    const bool isThere = other ? Hitbox::of(*other).distanceTo(place) == 0 : hull.contains(place);
    return !isPassing && (isThere || isBeside(destination));
}

bool ShipMovementController::isWedged() {
    if (moveDuration < nextPlaceAfter) return false;
    nextPlaceAfter = moveDuration + wedgedAfter;
    const Vector3 here = bow();
    return distance(std::exchange(lastBow, here), here) < leastWay;
}

Vector3 ShipMovementController::bow() const { return transform().position() + transform().forward() * ship().radius(); }

bool ShipMovementController::isBeside(Vector3 point) const {
    return distanceTo(point) <= ship().radius() + moveTargetErrorMargin;
}

Vector3 ShipMovementController::sideRound(const Collider& hull, Vector3 away) const {
    const Vector3 middle = hull.bounds().centre(), left = cross(away, upward);
    return cross(transform().position() - middle, destination - middle).y < 0 ? left : -left;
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

/// Pitch and yaw that bring the nose onto a way. The nose goes round on the ice: the shortest swing would be a
/// somersault when the way leads back and a little down.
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

    float turned = std::abs(swing.y) < leastTurn ? 0 : swing.y;
    requestRotation(turned == 0  ? RotationType::None
                    : turned > 0 ? RotationType::Clockwise
                                 : RotationType::CounterClockwise);
    float slowest = distanceToDestination() >= farTarget ? maxSpeed() * slowestInTurn : 0;
    setSpeed(std::max(speed - turnCost / seconds * sinceRotationChange * std::abs(turned), slowest));
}

/// Of the last three rotations that were asked for the commonest counts, so that the side engines do not flutter.
void ShipMovementController::requestRotation(RotationType type) {
    turnEnd = {clock(), turnLingers};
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

/// Past the edge a ship is turned to the middle and pushed back, no farther than it had gone.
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
