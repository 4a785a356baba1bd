#include <algorithm>

#include "engine/physics/physics_world.h"

static bool counts(const Collider& collider, const Among& among) {
    return (among.triggers || !collider.isTrigger) && collider.alive() && among.layers.has(collider.object().layer);
}
static bool mayCount(const btBroadphaseProxy* proxy, const Among& among) {
    return uint32_t(proxy->m_collisionFilterGroup) & among.layers.bits;
}

/// Spreads neighbouring numbers over the whole range.
static Number lot(Number asker, Number found) {
    Number mixed = asker * 0x9E3779B97F4A7C15 ^ found;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    return mixed ^ mixed >> 31;
}

/// All colliders that count and whose box may meet this one.
static void eachNear(const btDbvtBroadphase& broadphase, const Bounds& box, const Among& among,
                     const std::function<void(Collider&)>& action) {
    struct Search : btBroadphaseAabbCallback {
        const Among& among;
        const std::function<void(Collider&)>& action;
        Search(const Among& a, const std::function<void(Collider&)>& f) : among(a), action(f) {}
        bool process(const btBroadphaseProxy* proxy) override {
            if (mayCount(proxy, among))
                for (Collider* collider : Solid::of(proxy).colliders)
                    if (counts(*collider, among)) action(*collider);
            return true;
        }
    } search(among, action);
    const_cast<btDbvtBroadphase&>(broadphase).aabbTest(toBullet(box.lowest), toBullet(box.highest), search);
}

/// In the order that the asker wants.
static std::vector<Collider*> inOrder(std::vector<std::pair<float, Collider*>>& found, const Among& among) {
    std::vector<std::tuple<float, Number, Collider*>> ranked;
    for (auto [away, collider] : found)
        ranked.push_back(among.drawnBy ? std::tuple(0.f, lot(among.drawnBy, collider->object().number()), collider)
                                       : std::tuple(away, collider->number(), collider));
    std::ranges::sort(ranked);
    std::vector<Collider*> result;
    for (auto& rank : ranked) result.push_back(std::get<Collider*>(rank));
    return result;
}

std::vector<Collider*> Physics::overlap(Vector3 centre, float radius, const Among& among) const {
    std::vector<std::pair<float, Collider*>> found;
    eachNear(world->broadphase, {centre - radius, centre + radius}, among, [&](Collider& collider) {
        float away = distance(collider.closestPoint(centre), centre);
        if (away <= radius) found.push_back({away, &collider});
    });
    return inOrder(found, among);
}

std::vector<Collider*> Physics::overlap(const Collider& shape, const Among& among) const {
    Vector3 centre = shape.transform().toWorld(shape.centre);
    std::vector<std::pair<float, Collider*>> found;
    eachNear(world->broadphase, shape.bounds(), among, [&](Collider& collider) {
        if (&collider != &shape && shape.touches(collider))
            found.push_back({among.drawnBy ? 0 : distance(collider.closestPoint(centre), centre), &collider});
    });
    return inOrder(found, among);
}

std::optional<Hit> Physics::closest(Vector3 to, float within, const Among& among) const {
    std::vector<Collider*> found = overlap(to, within, {among.layers, among.triggers});
    if (found.empty()) return {};
    Vector3 point = found[0]->closestPoint(to);
    return Hit{found[0], point, normalized(to - point), distance(to, point)};
}

/// Which collider a ray or sweep has met.
static Collider& metBy(const btCollisionObject* object, const btCollisionWorld::LocalShapeInfo* shape) {
    return Solid::of(object).colliderAt(shape ? shape->m_triangleIndex : 0);
}

static void sortFrom(std::vector<Hit>& hits, size_t first) {
    std::ranges::sort(hits.begin() + first, hits.end(), {}, [](const Hit& h) { return std::pair(h.distance, h.collider->number()); });
}

static std::vector<Hit> cast(const btCollisionWorld& world, Vector3 from, Vector3 way, const Among& among, bool nearestOnly) {
    struct Search : btCollisionWorld::RayResultCallback {
        Vector3 from, way;
        const Among& among;
        bool nearestOnly;
        std::vector<Hit> hits;
        Search(Vector3 f, Vector3 w, const Among& a, bool n) : from(f), way(w), among(a), nearestOnly(n) {}
        bool needsCollision(btBroadphaseProxy* proxy) const override { return mayCount(proxy, among); }
        btScalar addSingleResult(btCollisionWorld::LocalRayResult& hit, bool) override {
            Collider& met = metBy(hit.m_collisionObject, hit.m_localShapeInfo);
            if (!counts(met, among) || met.contains(from)) return m_closestHitFraction;
            float part = float(hit.m_hitFraction);
            if (nearestOnly) hits.clear(), m_closestHitFraction = hit.m_hitFraction;
            hits.push_back({&met, from + way * part, fromBullet(hit.m_hitNormalLocal), length(way) * part});
            return m_closestHitFraction;
        }
    } search(from, way, among, nearestOnly);
    world.rayTest(toBullet(from), toBullet(from + way), search);
    sortFrom(search.hits, 0);
    return search.hits;
}

std::optional<Hit> Physics::ray(Vector3 from, Vector3 direction, float distance, const Among& among) const {
    std::vector<Hit> hits = cast(world->bullet, from, normalized(direction) * distance, among, true);
    return hits.empty() ? std::nullopt : std::optional(hits[0]);
}
std::vector<Hit> Physics::rayThrough(Vector3 from, Vector3 direction, float distance, const Among& among) const {
    return cast(world->bullet, from, normalized(direction) * distance, among, false);
}

/// Adds what the shape meets on its way to what it overlaps at the start.
static void sweepFrom(const btCollisionWorld& world, const btConvexShape& shape, const btTransform& start, Vector3 way, const Among& among,
                      std::vector<Hit>& hits) {
    struct Search : btCollisionWorld::ConvexResultCallback {
        const Among& among;
        float distance;
        std::vector<Hit>& hits;
        Search(const Among& a, float d, std::vector<Hit>& h) : among(a), distance(d), hits(h) {}
        bool needsCollision(btBroadphaseProxy* proxy) const override { return mayCount(proxy, among); }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
            Collider& met = metBy(hit.m_hitCollisionObject, hit.m_localShapeInfo);
            if (counts(met, among) && std::ranges::find(hits, &met, &Hit::collider) == hits.end())
                hits.push_back(
                    {&met, fromBullet(hit.m_hitPointLocal), fromBullet(hit.m_hitNormalLocal), float(hit.m_hitFraction) * distance});
            return 1;  // go on to the end of the way
        }
    } search(among, length(way), hits);
    size_t overlapping = hits.size();
    btTransform end(start.getRotation(), start.getOrigin() + toBullet(way));
    world.convexSweepTest(&shape, start, end, search);
    sortFrom(hits, overlapping);
}

std::vector<Hit> Physics::sweep(Vector3 from, float radius, Vector3 direction, float distance, const Among& among) const {
    Vector3 way = normalized(direction);
    std::vector<Hit> hits;
    for (Collider* collider : overlap(from, radius, {among.layers, among.triggers}))
        hits.push_back({collider, collider->closestPoint(from), -way, 0});
    sweepFrom(world->bullet, btSphereShape(radius), toBullet(from, {}), way * distance, among, hits);
    return hits;
}

std::vector<Hit> Physics::sweep(const Collider& shape, Vector3 direction, float distance, const Among& among) const {
    Vector3 way = normalized(direction);
    std::vector<Hit> hits;
    for (Collider* collider : overlap(shape, {among.layers, among.triggers}))
        hits.push_back({collider, collider->closestPoint(shape.transform().toWorld(shape.centre)), -way, 0});
    sweepFrom(world->bullet, *shape.shape(), shape.placeInWorld(), way * distance, among, hits);
    std::erase_if(hits, [&](const Hit& hit) { return hit.collider == &shape; });
    return hits;
}
