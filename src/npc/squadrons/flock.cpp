#include "npc/squadrons/flock.h"

#include <algorithm>

#include "engine/math/random.h"
#include "engine/time/clock.h"

/// Seconds between two decisions of a craft in the swarm.
static constexpr float shortestPause = 0.1f, longestPause = 0.5f;
/// Within this distance other craft push a craft away.
static constexpr float neighbourRadius = 20;
/// In the swarm no craft is slower than a part of its top speed that is drawn anew each time, from here to all of it.
static constexpr float slowestPart = 0.1f;
/// How many times as fast as its place a craft flies that has fallen behind.
static constexpr float catchUp = 1.3f;
/// About how many seconds a craft takes to settle in its place.
static constexpr float settling = 0.5f;
/// Within the first distance of its place a craft drifts there; farther out than the second it flies after its nose.
static constexpr float nearPlace = 2, farFromPlace = 12;
/// Room that a craft leaves to a hull; a place beside a hull has a little more. How many seconds the craft looks ahead.
static constexpr float room = 2.25f, roomAtPlace = 2.5f, foresight = 1.2f;
/// How fast a craft leaves a hull that has come over it.
static constexpr float escapeSpeed = 15;
/// Degrees that a craft leans for each degree a second of a turn at full speed, and at most.
static constexpr float lean = 0.6f, steepestLean = 65, leanRate = 5;
/// In a turn a craft keeps this part of its speed at least.
static constexpr float slowestInTurn = 0.35f;
/// The nose of a craft never points steeper than this, as a part of straight up.
static constexpr float steepestNose = 0.7f;

static Vector3 limited(Vector3 v, float most) {
    const float speed = length(v);
    return speed > most ? v * (most / speed) : v;
}

Vector3 Flock::centre() const {
    Vector3 sum;
    for (const Craft& flyer : craft) sum += flyer.position;
    return craft.empty() ? sum : sum / float(craft.size());
}

Vector3 Flock::velocity() const {
    Vector3 sum;
    for (const Craft& flyer : craft) sum += flyer.velocity;
    return craft.empty() ? sum : sum / float(craft.size());
}

void Flock::step(float seconds, const Clock& clock) {
    if (seconds <= 0) return;
    const Vector3 middle = centre(), drift = velocity();
    for (Craft& flyer : craft) {
        if (flyer.flight == Flight::Carried) continue;
        Vector3 way;
        switch (flyer.flight) {
        case Flight::Swarm:
            if (flyer.nextWish.isDue(clock)) decide(flyer, middle, drift, clock);
            way = flyer.wish;
            break;
        case Flight::BreakAway:
            way = normalized(flyer.rotation * forward + flyer.goal) * flyer.topSpeed * flyer.haste;
            flyer.wish = way;
            break;
        default: way = wayToPlace(flyer); flyer.wish = way;
        }
        fly(flyer, steerClear(flyer, way), seconds);
        keepOut(flyer, seconds);
    }
}

/// A craft that could not turn in time slides along the hull, as fast as before; and a hull may have come over it.
void Flock::keepOut(Craft& flyer, float seconds) const {
    for (const Hitbox& hull : hulls) {
        const Vector3 inside = conjugate(hull.rotation) * (flyer.position - hull.centre);
        const Vector3 depth = hull.halfSize + room - abs(inside);
        const float least = std::min({depth.x, depth.y, depth.z});
        if (least <= 0) continue;
        const Vector3 face = least == depth.y ? upward : least == depth.x ? rightward : forward;
        const Vector3 out = hull.rotation * (dot(face, inside) < 0 ? -face : face);
        if (const float into = dot(flyer.velocity, out); into < 0)
            flyer.velocity = normalized(flyer.velocity - out * into) * length(flyer.velocity);
        flyer.position += out * std::min(least, escapeSpeed * seconds);
    }
}

void Flock::decide(Craft& flyer, Vector3 middle, Vector3 drift, const Clock& clock) const {
    Vector3 crowd;
    for (const Craft& other : craft)
        if (&other != &flyer && distance(other.position, flyer.position) < neighbourRadius)
            crowd += other.position - flyer.position;
    const Vector3 whim{Random::real(-1, 1), Random::real(-1, 1), Random::real(-1, 1)};
    const Vector3 urge = (middle - flyer.position) + (drift - flyer.velocity) +
                         (lure - flyer.position) * flyer.turnRate - crowd * separation + whim * randomness;
    const float top = flyer.topSpeed * flyer.haste, least = top * Random::real(slowestPart, 1);
    flyer.wish = limited(flyer.wish + urge * float(Clock::frameSeconds), top);
    if (length(flyer.wish) < least) flyer.wish = normalized(flyer.wish) * least;
    flyer.nextWish = {clock, Random::real(shortestPause, longestPause)};
}

/// The velocity towards its place: as fast as the craft can still stop there.
Vector3 Flock::wayToPlace(const Craft& flyer) {
    const Vector3 way = flyer.goal - flyer.position;
    const float away = length(way), top = flyer.topSpeed * flyer.haste;
    const float speed = std::min(away / settling, std::sqrt(flyer.acceleration * away));
    return limited(flyer.goalVelocity + normalized(way) * speed, std::max(top, length(flyer.goalVelocity) * catchUp));
}

/// Hulls are flat: the shortest way round is over or under them. Whoever is not well below them goes over, where he is
/// seen.
static float sideOf(const Hitbox& hull, float height) { return height < hull.halfSize.y / -2 ? -1.f : 1.f; }

Vector3 Flock::clearOfHulls(Vector3 place) const {
    for (const Hitbox& hull : hulls) {
        const Vector3 inside = conjugate(hull.rotation) * (place - hull.centre), reach = hull.halfSize + roomAtPlace;
        if (any(greaterThan(abs(inside), reach))) continue;
        place = hull.centre + hull.rotation * Vector3{inside.x, reach.y * sideOf(hull, inside.y), inside.z};
    }
    return place;
}

bool Flock::isBlocked(const Craft& flyer, float range) const {
    const Vector3 ahead = flyer.position + flyer.rotation * forward * range;
    return std::ranges::any_of(hulls, [&](const Hitbox& hull) { return hull.isCrossed(flyer.position, ahead); });
}

/// The place of a craft may lie close to a hull: on the way there the craft only looks as far as that.
Vector3 Flock::steerClear(const Craft& flyer, Vector3 way) const {
    const float speed = length(way);
    const Vector3 ahead = flyer.flight == Flight::Place ? limited(way * foresight, distance(flyer.goal, flyer.position))
                                                        : way * foresight;
    for (const Hitbox& hull : hulls) {
        const Hitbox wide{hull.centre, hull.rotation, hull.halfSize + room};
        if (!wide.isCrossed(flyer.position, flyer.position + ahead)) continue;
        const Vector3 up = hull.rotation * upward;
        const float height = dot(flyer.position - hull.centre, up), side = sideOf(hull, height);
        const float climb = std::max(0.f, wide.halfSize.y - side * height);
        const Vector3 level = way - up * dot(way, up);
        way =
            normalized(normalized(level) * (hull.distanceTo(flyer.position) + 0.1f) + up * side * climb * 1.5f) * speed;
    }
    return way;
}

/// Swings the nose the shortest way round, by at most that angle in radians.
static Vector3 swung(Vector3 nose, Vector3 wanted, float most) {
    constexpr float nearlyBehind = -0.99f;
    if (distance(nose, wanted) <= most) return wanted;
    const float ahead = dot(nose, wanted);
    const Vector3 aside = ahead < nearlyBehind ? cross(upward, nose) : wanted - nose * ahead;
    return normalized(nose + normalized(aside) * most);
}

void Flock::fly(Craft& flyer, Vector3 way, float seconds) {
    const float speed = length(way), top = std::max(flyer.topSpeed, 1e-3f);
    const Vector3 nose = flyer.rotation * forward;
    Vector3 wanted = speed > top * slowestPart && !flyer.keepsHeading ? way / speed : flyer.heading;
    const float steepness = std::abs(wanted.y);
    if (steepness > steepestNose) wanted = normalized({wanted.x, wanted.y * steepestNose / steepness, wanted.z});
    const Vector3 turned = swung(nose, wanted, flyer.turnRate * seconds);

    // Far from its place a craft has to go where its nose points; near it, the craft slides.
    const float away = flyer.keepsHeading              ? 0
                       : flyer.flight == Flight::Place ? distance(flyer.goal, flyer.position)
                                                       : farFromPlace;
    const float grip = std::clamp((away - nearPlace) / (farFromPlace - nearPlace), 0.f, 1.f);
    const Vector3 onward = turned * std::max(speed * slowestInTurn, dot(turned, way));
    const Vector3 aim = glm::mix(way, onward, grip);
    // A turn costs no speed: only what is gained or lost has to be worked for.
    const Vector3 kept = glm::mix(flyer.velocity, turned * length(flyer.velocity), grip);
    flyer.velocity = moveTowards(kept, aim, flyer.acceleration * 2 * seconds);
    flyer.position += flyer.velocity * seconds;

    const float yaw = glm::degrees(cross(nose, turned).y) / seconds;
    const float wantedBank =
        std::clamp(yaw * lean * std::min(1.f, length(flyer.velocity) / top), -steepestLean, steepestLean);
    flyer.bank += (wantedBank - flyer.bank) * std::min(1.f, leanRate * seconds);
    flyer.rotation = looking(turned) * aroundAxis(forward, -flyer.bank);
}
