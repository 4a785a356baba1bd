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

std::vector<Collider*> Physics::overlap(Vector3 centre, float radius, const Among& among) const {
    struct Found {
        float distance;
        Number rank;
        Collider* collider;
    };
    struct Search : btBroadphaseAabbCallback {
        Vector3 centre;
        float radius;
        const Among& among;
        std::vector<Found> found;
        Search(Vector3 c, float r, const Among& a) : centre(c), radius(r), among(a) {}
        bool process(const btBroadphaseProxy* proxy) override {
            if (!mayCount(proxy, among)) return true;
            for (Collider* collider : Solid::of(proxy).colliders) {
                if (!counts(*collider, among)) continue;
                float away = distance(collider->closestPoint(centre), centre);
                if (away > radius) continue;
                if (among.drawnBy) found.push_back({0, lot(among.drawnBy, collider->object().number()), collider});
                else found.push_back({away, collider->number(), collider});
            }
            return true;
        }
    } search(centre, radius, among);
    btVector3 reach(radius, radius, radius);
    world->broadphase.aabbTest(toBullet(centre) - reach, toBullet(centre) + reach, search);
    std::ranges::sort(search.found, {}, [](const Found& f) { return std::pair(f.distance, f.rank); });
    std::vector<Collider*> result;
    for (const Found& f : search.found) result.push_back(f.collider);
    return result;
}

std::optional<Hit> Physics::closest(Vector3 to, float within, const Among& among) const {
    std::vector<Collider*> found = overlap(to, within, {among.layers, among.triggers});
    if (found.empty()) return {};
    Vector3 point = found[0]->closestPoint(to);
    return Hit{found[0], point, normalized(to - point), distance(to, point)};
}

std::optional<Hit> Physics::ray(Vector3 from, Vector3 direction, float distance, const Among& among) const {
    Vector3 way = normalized(direction) * distance;
    struct Search : btCollisionWorld::ClosestRayResultCallback {
        const Among& among;
        Collider* collider = nullptr;
        Search(const btVector3& from, const btVector3& to, const Among& a) : ClosestRayResultCallback(from, to), among(a) {}
        bool needsCollision(btBroadphaseProxy* proxy) const override { return mayCount(proxy, among); }
        btScalar addSingleResult(btCollisionWorld::LocalRayResult& hit, bool inWorld) override {
            Collider& met = Solid::of(hit.m_collisionObject).colliderAt(hit.m_localShapeInfo ? hit.m_localShapeInfo->m_triangleIndex : 0);
            if (!counts(met, among)) return m_closestHitFraction;
            collider = &met;
            return ClosestRayResultCallback::addSingleResult(hit, inWorld);
        }
    } search(toBullet(from), toBullet(from + way), among);
    world->bullet.rayTest(toBullet(from), toBullet(from + way), search);
    if (!search.collider) return {};
    return Hit{search.collider, fromBullet(search.m_hitPointWorld), fromBullet(search.m_hitNormalWorld),
               float(search.m_closestHitFraction) * distance};
}

std::vector<Hit> Physics::sweep(Vector3 from, float radius, Vector3 direction, float distance, const Among& among) const {
    Vector3 way = normalized(direction);
    std::vector<Hit> hits;
    for (Collider* collider : overlap(from, radius, {among.layers, among.triggers}))
        hits.push_back({collider, collider->closestPoint(from), -way, 0});
    size_t overlapping = hits.size();

    struct Search : btCollisionWorld::ConvexResultCallback {
        const Among& among;
        float distance;
        std::vector<Hit>& hits;
        Search(const Among& a, float d, std::vector<Hit>& h) : among(a), distance(d), hits(h) {}
        bool needsCollision(btBroadphaseProxy* proxy) const override { return mayCount(proxy, among); }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
            Collider& met =
                Solid::of(hit.m_hitCollisionObject).colliderAt(hit.m_localShapeInfo ? hit.m_localShapeInfo->m_triangleIndex : 0);
            if (counts(met, among) && std::ranges::find(hits, &met, &Hit::collider) == hits.end())
                hits.push_back(
                    {&met, fromBullet(hit.m_hitPointLocal), fromBullet(hit.m_hitNormalLocal), float(hit.m_hitFraction) * distance});
            return 1;  // go on to the end of the way
        }
    } search(among, distance, hits);
    btSphereShape ball(radius);
    world->bullet.convexSweepTest(&ball, toBullet(from, {}), toBullet(from + way * distance, {}), search);
    std::ranges::sort(hits.begin() + overlapping, hits.end(), {}, [](const Hit& h) { return std::pair(h.distance, h.collider->number()); });
    return hits;
}
