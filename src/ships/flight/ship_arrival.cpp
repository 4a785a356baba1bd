#include "ships/flight/ship_arrival.h"

#include "combat/battle_environment_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/helpers/collider_extensions.h"
#include "foundation/helpers/transform_extensions.h"
#include "ships/crew_member.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_patrol_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<ShipArrival> registered;

static constexpr int lowestStart = 350, highestStart = 750;
static constexpr float shortestFlight = 8.5f, longestFlight = 17.5f, longestDelay = 3;
/// How far from its point a unit may come down, along each axis.
static constexpr int scatter = 10;
/// The part of its flight from which on a unit brakes.
static constexpr float brakesFrom = 0.5f;
/// How far from its landing place a unit looks who is there, how fast it passes them, and how much room it leaves them.
static constexpr float lastStretch = 100, asideSpeed = 15, roomBeside = 4;
/// Seconds: down to the ice or level on it, and from the exit point until it is gone.
static constexpr double sinkSeconds = 1.5, goneAfter = 5;
static constexpr int mostRedraws = 10;
static constexpr float landingVolume = 0.4f;

static BattleEnvironmentService& field() {
    auto* service = BattleEnvironmentService::instance();
    if (!service) throw std::runtime_error("ships come and go only where there is a battlefield");
    return *service;
}

static Among shipsAndRocks() {
    return {.layers = {Constants::Layer::FriendlyShip, Constants::Layer::EnemyShip, Constants::Layer::Obstacle}};
}

/// All ships come in towards the middle of the battle.
static Vector3 inwardsFrom(Vector3 point) { return point == Vector3() ? forward : normalized(-point); }

static Vector3 edgeBehind(Vector3 point) {
    return field().getClosestPointInPlayerMoveField(point - inwardsFrom(point) * field().playerMoveField);
}

ShipArrival& ShipArrival::begin(ShipController& unit) {
    auto* known = unit.get<ShipArrival>();
    ShipArrival& arrival = known ? *known : unit.object().add<ShipArrival>();
    arrival.manoeuvre.stop();
    arrival.place.reset();
    unit.damageOff.set(arrival, false);
    return arrival;
}

/// The nose comes up after the dive. A pilot sees to that himself, but a story may keep him from it.
static void levelOut(ShipController& unit) {
    const Quaternion dive = unit.transform().rotation(), level = fromAngles({0, toAngles(dive).y, 0});
    over(unit, sinkSeconds, [&unit, dive, level](float part) {
        const auto* pilot = unit.movementController();
        if (unit.steeringOff.held() || (pilot && pilot->enabled())) return;
        unit.transform().setRotation(glm::slerp(dive, level, along(Curve::CubicOut, part)));
    });
}

/// The flight belongs to the scene, so that it ends on time whatever becomes of the unit.
Routine ShipArrival::flyIn(Scene& scene, Handle<ShipArrival> arrival, Course course, float delay,
                           std::function<void()> onComplete) {
    const Handle<ShipController> unit = arrival->require<ShipController>();
    {
        Hold unharmed(unit->damageOff), unbounded(unit->boundaryOff), adrift(unit->steeringOff);
        Vector3 from = unit->transform().position();
        Handle<ShipThrusterController> engines = unit->thrusterController();
        if (delay > 0) co_await seconds(delay);
        if (engines) engines->playAccelerationEffects();
        co_await over(scene, course.seconds, [=, brakes = false](float part) mutable {
            if (!unit) return;
            const Vector3 to = *arrival->place;
            unit->transform().setPosition(glm::mix(from, to, along(course.curve, part)));
            unit->transform().setRotation(looking(to - from));
            if (part > brakesFrom && !std::exchange(brakes, true) && engines)
                engines->playDecelerationEffects(float(course.seconds) * (1 - brakesFrom));
        });
    }
    if (arrival) {
        arrival->place.reset();
        ++arrival->landings;
        levelOut(*unit);
        Engine::current().sound.play("Sound/ship_drop", {.volume = landingVolume, .on = unit->object()});
    }
    if (onComplete) onComplete();
}

Vector3 ShipArrival::wayDown() const { return place ? *place - transform().position() : Vector3(); }

/// On the last stretch a unit is led past those who lie where it comes down. Of two that come down in one place, each
/// makes room.
void ShipArrival::onFrame(float seconds) {
    const auto& unit = require<ShipController>();
    if (!place || !unit.needsRoom() || length(wayDown()) > lastStretch) return;
    const Vector3 around{lastStretch, lastStretch, lastStretch};
    std::vector<Collider*> hulls;
    engine().physics.around({*place - around, *place + around}, shipsAndRocks(), hulls);
    Vector3 aside;
    for (const Collider* hull : hulls) {
        const ShipController* other = ShipController::of(*hull);
        if (!other || other == &unit || !other->needsRoom()) continue;
        const auto* theirs = other->get<ShipArrival>();
        const auto [direction, deep] = ColliderExtensions::wayOutOf(
            *hull, require<Collider>(), wayDown() - (theirs ? theirs->wayDown() : Vector3()));
        aside += direction * std::max(0.f, deep + roomBeside);
    }
    *place = moveTowards(*place, *place + aside, asideSpeed * seconds);
}

Routine ShipArrival::animateShipSpawn(ShipController& unit, Vector3 spawnPos, const ArrivalFlight& flight,
                                      std::function<void()> onComplete) {
    ShipArrival& arrival = begin(unit);
    unit.transform().jumpTo(edgeBehind(spawnPos) + upward * float(Random::whole(lowestStart, highestStart)),
                            looking(inwardsFrom(spawnPos)));
    float duration = flight.duration ? *flight.duration : Random::real(shortestFlight, longestFlight);
    float delay = flight.delay ? *flight.delay : Random::real(0, longestDelay);
    auto aside = [] { return float(Random::whole(-scatter, scatter)); };
    arrival.place = {spawnPos.x + aside(), 0, spawnPos.z + aside()};
    Course course{.seconds = duration, .curve = flight.ease ? Curve::CubicOut : Curve::Linear};
    return arrival.manoeuvre = flyIn(unit.scene(), arrival, course, delay, std::move(onComplete));
}

void ShipArrival::moveToExitSequence(ShipController& unit, std::optional<Vector3> exitLocation, bool destroyOnExit,
                                     std::function<void()> onExit) {
    if (!unit.movementController()) return;
    Vector3 exitPoint = exitLocation ? *exitLocation : field().getRandomPointOnPlayerMoveField();
    ShipArrival& arrival = begin(unit);
    arrival.manoeuvre = arrival.flyOut(exitPoint, destroyOnExit, std::move(onExit));
}

void ShipArrival::leaveAtOnce(ShipController& unit) { begin(unit).lift(true); }

Routine ShipArrival::flyOut(Vector3 exitPoint, bool destroyOnExit, std::function<void()> onExit) {
    auto& unit = require<ShipController>();
    ShipMovementController& pilot = *unit.movementController();
    for (CrewMember* member : object().allInChildren<CrewMember>(Which::All))
        if (member->steers()) member->setEnabled(false);
    if (auto* patrol = get<ShipPatrolController>()) patrol->clear(false);
    unit.steeringOff.clear();
    pilot.setEnabled(true);
    pilot.shouldConstrainByBounds = false;
    Hold unbounded(unit.boundaryOff);

    co_await over(*this, sinkSeconds, [this, height = transform().position().y](float part) {
        TransformExtensions::setPosition(transform(), {.y = height * (1 - part)});
    });
    pilot.moveTo(exitPoint);
    // The order is given again and again, if need be: a cut-scene or a stray order must not keep the unit from leaving.
    while (!unit.isDeadOrDestroyed() && pilot.distanceTo(exitPoint) > pilot.moveTargetErrorMargin) {
        if (!pilot.isMoving()) pilot.moveTo(exitPoint);
        co_await nextFrame();
    }
    if (unit.isDeadOrDestroyed()) co_return;
    lift(destroyOnExit);
    if (onExit) onExit();
}

void ShipArrival::lift(bool destroyOnExit) {
    auto& unit = require<ShipController>();
    unit.damageOff.set(*this, true);
    unit.movementController()->performExitSequence();
    if (auto* registry = ShipInstanceManager::instance()) registry->withdraw(unit);
    if (destroyOnExit) object().destroyAfter(goneAfter);
}

/// The physics of the scene, with units that came in this very frame where they are now.
static const Physics& world() {
    Physics& physics = Engine::current().physics;
    physics.catchUp();
    return physics;
}

Vector3 ShipArrival::getSafeSpawnPoint(Vector3 spawnPos, float safeRadius) {
    Vector3 edge = edgeBehind(spawnPos);
    auto hits = world().sweep(edge, safeRadius, inwardsFrom(spawnPos), distance(edge, spawnPos), shipsAndRocks());
    if (hits.empty()) return spawnPos;
    return hits.front().point + (hits.front().normal + upward) * safeRadius;
}

bool ShipArrival::isSafeSpawnPoint(Vector3 spawnPos, std::span<const Vector3> existingPoints, float safeRadius) {
    return std::ranges::none_of(existingPoints,
                                [&](Vector3 taken) { return distance(taken, spawnPos) < safeRadius; }) &&
           world().overlap(spawnPos, safeRadius, shipsAndRocks()).empty();
}

std::vector<Vector3> ShipArrival::getSafeSpawnPoints(Vector3 spawnPos, int count, float safeRadius) {
    std::vector<Vector3> points;
    for (int i = 0; i < count; ++i) {
        Vector3 point = getSafeSpawnPoint(spawnPos, safeRadius);
        for (int redraw = 1; !isSafeSpawnPoint(point, points, safeRadius); ++redraw) {
            if (redraw > mostRedraws) {
                logInfo("getSafeSpawnPoints max attemps reached! (" + std::to_string(i) + "/" + std::to_string(count) +
                        ")");
                break;
            }
            float reach = float(redraw) * safeRadius;
            Vector3 aside{Random::real(-reach, reach), Random::real(-reach / 4, reach / 4),
                          Random::real(-reach, reach)};
            point = getSafeSpawnPoint(spawnPos + aside, safeRadius);
        }
        points.push_back(point);
    }
    return points;
}
