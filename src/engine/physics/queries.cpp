/*
 * Finds colliders near a box, a sphere or a shape, and those that a ray or a moving shape meets.
 * The broadphase first picks candidates by their boxes; except in around, the colliders themselves
 * then decide. Queries along a way share one helper, which sorts out more boxes and orders the
 * hits, while the caller brings the exact test. The boxes are as the last step or catchUp left
 * them, so an object moved since then may be missed.
 */
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include <algorithm>

#include "engine/physics/advance.h"
#include "engine/physics/physics_world.h"

/// Calls `found(collider, box)` for all colliders that count and whose box meets this one. Those of a dynamic body
/// share a box.
static void eachNear(Broadphase& broadphase, const Bounds& box, const Among& among, const auto& found) {
    // The broadphase sorts out whole solids by layer, but the colliders of one body may differ, so
    // each is asked for its own.
    broadphase.eachIn(box, among.layers.bits, [&](const btBroadphaseProxy& proxy) {
        for (Collider* collider : Solid::of(&proxy).colliders)
            if ((among.triggers || !collider->isTrigger) && collider->alive() &&
                among.layers.has(collider->object().layer))
                found(*collider, Bounds{fromBullet(proxy.m_aabbMin), fromBullet(proxy.m_aabbMax)});
    });
}

void Physics::around(const Bounds& box, const Among& among, std::vector<Collider*>& found) const {
    // Boxes alone decide here, so a collider may be reported without being touched. The results
    // are added to what `found` holds, in no set order.
    eachNear(world->broadphase, box, among, [&](Collider& collider, const Bounds&) { found.push_back(&collider); });
}

/// The nearest first. Equal distances are sorted by number.
static std::vector<Collider*> inOrder(std::vector<std::tuple<float, Number, Collider*>> found) {
    std::ranges::sort(found);
    std::vector<Collider*> result;
    result.reserve(found.size());
    for (auto& [away, number, collider] : found) result.push_back(collider);
    return result;
}

std::vector<Collider*> Physics::overlap(Vector3 centre, float radius, const Among& among) const {
    std::vector<std::tuple<float, Number, Collider*>> found;
    eachNear(world->broadphase, {centre - radius, centre + radius}, among, [&](Collider& collider, const Bounds& box) {
        // The box is never farther away than what it holds, which spares the costlier
        // closestPoint. With a radius of 5 around 0, a box from (4, 4, 4) to (6, 6, 6) meets the
        // search box, yet its nearest corner is 6.9 away.
        if (distance(clamp(centre, box.lowest, box.highest), centre) > radius) return;
        const float away = distance(collider.closestPoint(centre), centre);
        if (away <= radius) found.emplace_back(away, collider.number(), &collider);
    });
    return inOrder(std::move(found));
}

std::vector<Collider*> Physics::overlap(const Collider& shape, const Among& among) const {
    // Used for the order only: the nearest is judged from the middle of the shape, not from its
    // surface.
    Vector3 centre = shape.transform().toWorld(shape.centre);
    std::vector<std::tuple<float, Number, Collider*>> found;
    eachNear(world->broadphase, shape.bounds(), among, [&](Collider& collider, const Bounds&) {
        if (&collider != &shape && shape.touches(collider))
            found.emplace_back(distance(collider.closestPoint(centre), centre), collider.number(), &collider);
    });
    return inOrder(std::move(found));
}

std::optional<Hit> Physics::closest(Vector3 to, float within, const Among& among) const {
    std::vector<Collider*> found = overlap(to, within, {among.layers, among.triggers});
    if (found.empty()) return {};
    // The overlap comes back nearest first but without the points, so this one is worked out
    // again.
    Vector3 point = found[0]->closestPoint(to);
    return Hit{found[0], point, normalized(to - point), distance(to, point)};
}

/// Whether the way from a point leads through a box.
static bool crosses(Vector3 from, Vector3 way, const Bounds& box) {
    // A separating axis test on the three axes across the way. The box's own axes are left out, as
    // the search box already meets it there. For the way (10, 10, 0) from 0 and a box of size 1 by
    // 1 around (8.5, 1.5), across.z is 35 against a limit of 5: a miss.
    Vector3 half = way / 2.f, gap = from + half - box.centre(), size = box.size() / 2.f, across = abs(cross(half, gap)),
            h = abs(half);
    return across.x <= size.y * h.z + size.z * h.y && across.y <= size.x * h.z + size.z * h.x &&
           across.z <= size.x * h.y + size.y * h.x;
}

/// A way may be endless, but a box may not.
static Vector3 wayOf(Vector3 direction, float distance) {
    // Infinity times a direction's 0 would give NaN. What lies beyond this is not found.
    constexpr float beyondEverything = 1e5f;
    return normalized(direction) * std::min(distance, beyondEverything);
}

/// All that something with this box meets on its way, the nearest first. `meet(collider)` says where.
static std::vector<Hit> along(Broadphase& broadphase, const Bounds& start, Vector3 way, const Among& among,
                              const auto& meet) {
    std::vector<Hit> hits;
    // Spans the start and the end of the way, whichever direction it takes.
    Bounds all{min(start.lowest, start.lowest + way), max(start.highest, start.highest + way)};
    Vector3 middle = start.centre(), half = start.size() / 2.f;
    eachNear(broadphase, all, among, [&](Collider& collider, const Bounds& box) {
        // Growing the other box by half of the moving one leaves a mere point to follow along the
        // way.
        if (!crosses(middle, way, {box.lowest - half, box.highest + half})) return;
        // The collider is filled in here, as the test may leave it null, like Hull::ray.
        if (std::optional<Hit> hit = meet(collider))
            hits.push_back({&collider, hit->point, hit->normal, hit->distance});
    });
    // The number settles equal distances, so the order does not hang on where colliders lie in
    // memory.
    std::ranges::sort(hits, {}, [](const Hit& hit) { return std::pair(hit.distance, hit.collider->number()); });
    return hits;
}

std::optional<Hit> Physics::ray(Vector3 from, Vector3 direction, float distance, const Among& among) const {
    std::vector<Hit> hits = rayThrough(from, direction, distance, among);
    return hits.empty() ? std::nullopt : std::optional(hits[0]);
}

std::vector<Hit> Physics::rayThrough(Vector3 from, Vector3 direction, float distance, const Among& among) const {
    return along(world->broadphase, {from, from}, wayOf(direction, distance), among,
                 [&](Collider& collider) { return collider.ray(from, direction, distance); });
}

std::vector<Hit> Physics::sweep(Vector3 from, float radius, Vector3 direction, float distance,
                                const Among& among) const {
    // At length 1, `travelled` counts in the same unit as the distance.
    direction = normalized(direction);
    return along(world->broadphase, {from - radius, from + radius}, wayOf(direction, distance), among,
                 [&](Collider& collider) {
                     return advance(direction, distance, [&](float travelled) {
                         // The sphere is treated as its centre: 3 from the nearest point with a
                         // radius of 1 leaves a gap of 2.
                         Vector3 centre = from + direction * travelled, point = collider.closestPoint(centre);
                         return Gap{length(centre - point) - radius, point, normalized(centre - point)};
                     });
                 });
}

static Gap gapBetween(const btConvexShape& moving, const btTransform& here, const Collider& collider) {
    btTransform there = collider.placeInWorld();
    const btConvexShape& standing = *collider.shape();
    btGjkEpaSolver2::sResults result;  // between what is left of the shapes without their margins
    // No distance means that the cores overlap or the search failed. It counts as a gap of 0,
    // without a normal.
    if (!btGjkEpaSolver2::Distance(&moving, here, &standing, there, there.getOrigin() - here.getOrigin(), result))
        return {0, collider.closestPoint(fromBullet(here.getOrigin())), {}};
    Vector3 normal = normalized(fromBullet(result.witnesses[0] - result.witnesses[1]));
    // The margins lie around the cores: 0.5 between these, with margins of 0.1 and 0.2, leaves
    // 0.2. The point moves out from the standing core to its surface for the same reason.
    return {float(result.distance - moving.getMargin() - standing.getMargin()),
            fromBullet(result.witnesses[1]) + normal * float(standing.getMargin()), normal};
}

std::vector<Hit> Physics::sweep(const Collider& shape, Vector3 direction, float distance, const Among& among) const {
    direction = normalized(direction);
    // The shape keeps its rotation on the way; only the origin moves.
    btTransform start = shape.placeInWorld();
    return along(world->broadphase, shape.bounds(), wayOf(direction, distance), among,
                 [&](Collider& collider) -> std::optional<Hit> {
                     // It would otherwise meet itself at the very start.
                     if (&collider == &shape) return {};
                     return advance(direction, distance, [&](float travelled) {
                         return gapBetween(
                             *shape.shape(),
                             btTransform(start.getBasis(), start.getOrigin() + toBullet(direction * travelled)),
                             collider);
                     });
                 });
}
