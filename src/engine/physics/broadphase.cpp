/*
 * Keeps the boxes of all colliders in a row sorted by their lowest x and finds from it the pairs
 * that Bullet looks at more closely. createProxy, setAabb and destroyProxy only note a change;
 * `sort` puts the row in order later, at the next search for pairs or the next query after a box
 * has moved. `row`, `reach` and the `place` of each proxy have to agree, and `sort` is what brings
 * them back into line.
 */
#include "engine/physics/broadphase.h"

#include <LinearMath/btAabbUtil2.h>

#include "engine/physics/bullet.h"

btBroadphaseProxy* Broadphase::createProxy(const btVector3& lowest, const btVector3& highest, int, void* object,
                                           int layers, int touches, btDispatcher*) {
    auto proxy = std::make_unique<Proxy>(lowest, highest, object, layers, touches);
    // Never used twice, as Bullet's pair cache finds its pairs by these numbers.
    proxy->m_uniqueId = ++lastId;
    proxy->place = row.size();
    row.push_back({{fromBullet(lowest), fromBullet(highest)}, uint32_t(layers), std::move(proxy)});
    return row.back().proxy.get();
}

void Broadphase::destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) {
    pairs.removeOverlappingPairsContainingProxy(proxy, dispatcher);
    Entry& entry = row[static_cast<Proxy*>(proxy)->place];
    // The entry stays so that the places of the others and `reach` still hold. Without layers it
    // meets nothing, so no query touches its null proxy; `sort` removes it.
    entry.layers = 0;
    entry.proxy = nullptr;
}

void Broadphase::setAabb(btBroadphaseProxy* proxy, const btVector3& lowest, const btVector3& highest, btDispatcher*) {
    proxy->m_aabbMin = lowest;
    proxy->m_aabbMax = highest;
    row[static_cast<Proxy*>(proxy)->place].box = {fromBullet(lowest), fromBullet(highest)};
    hasMoved = true;
}

void Broadphase::getAabb(btBroadphaseProxy* proxy, btVector3& lowest, btVector3& highest) const {
    lowest = proxy->m_aabbMin;
    highest = proxy->m_aabbMax;
}

void Broadphase::getBroadphaseAabb(btVector3& lowest, btVector3& highest) const {
    highest = {BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT};
    lowest = -highest;
}

void Broadphase::aabbTest(const btVector3& lowest, const btVector3& highest, btBroadphaseAabbCallback& callback) {
    eachIn({fromBullet(lowest), fromBullet(highest)}, ~0u, [&](btBroadphaseProxy& proxy) { callback.process(&proxy); });
}

// Offers all whose box meets the box around the whole ray, widened by the extents of what is cast.
// That can be far more than the ray hits; the callback has to test them.
void Broadphase::rayTest(const btVector3& from, const btVector3& to, btBroadphaseRayCallback& callback,
                         const btVector3& lowest, const btVector3& highest) {
    aabbTest(toBullet(min(fromBullet(from), fromBullet(to))) + lowest,
             toBullet(max(fromBullet(from), fromBullet(to))) + highest, callback);
}

/// Sorts by insertion, because nearly all colliders stand where they belong.
void Broadphase::sort() {
    std::erase_if(row, [](const Entry& entry) { return !entry.proxy; });
    for (size_t i = 1; i < row.size(); ++i) {
        float lowest = row[i].box.lowest.x;
        if (row[i - 1].box.lowest.x <= lowest) continue;
        Entry early = std::move(row[i]);
        size_t place = i;
        // Lowest x of 1, 4, 2: the 4 moves up one place and the 2 takes its own. Equal ones keep
        // their order.
        for (; place > 0 && row[place - 1].box.lowest.x > lowest; --place) row[place] = std::move(row[place - 1]);
        row[place] = std::move(early);
    }
    reach.resize(row.size());
    for (size_t i = 0; i < row.size(); ++i) {
        row[i].proxy->place = i;
        // Never falls along the row, which the binary search in eachIn needs. Boxes that end at 9,
        // 3 and 5 give 9, 9, 9, so a query from 7 on still starts at the first.
        reach[i] = i ? std::max(reach[i - 1], row[i].box.highest.x) : row[i].box.highest.x;
    }
    hasMoved = false;
}

void Broadphase::calculateOverlappingPairs(btDispatcher* dispatcher) {
    struct Parted : btOverlapCallback {
        bool processOverlap(btBroadphasePair& pair) override {
            const btBroadphaseProxy &a = *pair.m_pProxy0, &b = *pair.m_pProxy1;
            // True makes Bullet drop the pair.
            return !TestAabbAgainstAabb2(a.m_aabbMin, a.m_aabbMax, b.m_aabbMin, b.m_aabbMax);
        }
    } parted;
    pairs.processAllOverlappingPairs(&parted, dispatcher);
    sort();
    for (auto one = row.begin(); one != row.end(); ++one) {
        uint32_t touches = uint32_t(one->proxy->m_collisionFilterMask);
        // Each pair comes up once, from its earlier box. The row is sorted, so the first box that
        // starts beyond this one's end finishes the search.
        for (auto other = one + 1; other != row.end() && other->box.lowest.x <= one->box.highest.x; ++other)
            if (other->meets(one->box, touches)) pairs.addOverlappingPair(one->proxy.get(), other->proxy.get());
    }
}
