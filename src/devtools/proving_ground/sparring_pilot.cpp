/*
 * Steers a ship in physics steps. Now and then it looks for prey and works out a push away from
 * its neighbours; in each step it adds that push to the way round its prey, turns a little towards
 * the sum and moves on. Prey and push are kept between looks, while the course follows the prey
 * all the time.
 */
#include "devtools/proving_ground/sparring_pilot.h"

#include "devtools/proving_ground/sparring_hull.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"

static const RegisterComponent<SparringPilot> registered;

static constexpr int stepsBetweenLooks = 20;
static constexpr float sightRadius = 400, elbowRoom = 34;
/// Ships lean into a turn, and get there within about so many seconds.
static constexpr float mostLean = 22, secondsToTurn = 0.8f;

void SparringPilot::fields(Fields& f) {
    f("speed", speed);
    f("acceleration", acceleration);
    f("turnRate", turnRate);
    f("distance", distance);
}

void SparringPilot::onStart() {
    yaw = toAngles(transform().rotation()).y;
    side = Random::chance(0.5f) ? 1 : -1;
    pace = speed;
}

void SparringPilot::onPhysicsStep(float seconds) {
    if (clock().everyGameFrames(stepsBetweenLooks, number())) {
        if (!prey || prey->destroyed()) choosePrey();
        clear = awayFromOthers();
    }
    Vector3 course = wantedCourse();
    // The shorter way round: with a yaw of 350 and a course of 10, the difference of -340 becomes
    // 20.
    float off = std::remainder(glm::degrees(std::atan2(course.x, course.z)) - yaw, 360.f);
    // The rudder is full from 30 degrees off and half at 15, which eases the ship onto its course.
    // From full left to full right it takes 1.6 seconds.
    turning = moveTowards(turning, std::clamp(off / 30, -1.f, 1.f), seconds / secondsToTurn);
    yaw += turning * turnRate * seconds;
    pace = moveTowards(pace, speed * (std::abs(off) > 90 ? 0.6f : 1), acceleration * seconds);

    transform().setRotation(fromAngles({0, yaw, -turning * mostLean}));
    transform().move(fromAngles({0, yaw, 0}) * forward * pace * seconds);
}

void SparringPilot::choosePrey() {
    auto enemies = hullsWithin(engine(), enemiesOf(object().layer), transform().position(), sightRadius, number());
    // Missiles are hulls too, but have no pilot, so they are never prey.
    auto ship = std::ranges::find_if(enemies, [](SparringHull* hull) { return hull->get<SparringPilot>(); });
    prey = ship == enemies.end() ? nullptr : *ship;
}

/// Towards a point beside its prey, always on the same side, so that it flies round it and shows its broadside.
Vector3 SparringPilot::wantedCourse() {
    // With nobody to fight it heads for the origin of the scene.
    if (!prey) return normalized(-transform().position()) + clear;
    Vector3 way = prey->transform().position() - transform().position();
    Vector3 across = cross(upward, normalized(way)) * side;
    return normalized(way + across * distance) + clear;
}

Vector3 SparringPilot::awayFromOthers() {
    Vector3 sum;
    for (Collider* shape : engine().physics.overlap(transform().position(), elbowRoom)) {
        SceneObject& other = shape->object().root();
        Vector3 gap = transform().position() - other.transform.position();
        // The push is 3 at no distance and 1.5 at 34 units, against a course of length 1. A large
        // ship can touch the sphere with its middle farther off, so the minimum keeps the push
        // from turning into a pull.
        if (&other != &object().root()) sum += normalized({gap.x, 0, gap.z}) * 3.f * (1 - std::min(1.f, length(gap) / (2 * elbowRoom)));
    }
    return sum;
}
