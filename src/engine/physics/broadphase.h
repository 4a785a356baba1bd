#pragma once

#include <BulletCollision/BroadphaseCollision/btBroadphaseInterface.h>
#include <BulletCollision/BroadphaseCollision/btOverlappingPairCache.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/math/bounds.h"

/// Knows whose boxes meet, for Bullet and for the queries. All boxes stand in one row, sorted along x. In a battle
/// nearly everything moves in every step but hardly ever overtakes: then a row is put in order again several times as
/// fast as Bullet's own trees are.
class Broadphase : public btBroadphaseInterface {
public:
    /// Calls `found(proxy)` for each one on these layers whose box meets this box.
    void eachIn(const Bounds& box, uint32_t layers, const auto& found) {
        if (hasMoved) sort();
        size_t next = size_t(std::ranges::lower_bound(reach, box.lowest.x) - reach.begin());
        for (; next < reach.size() && row[next].box.lowest.x <= box.highest.x; ++next)
            if (row[next].meets(box, layers)) found(*row[next].proxy);
        for (next = reach.size(); next < row.size(); ++next)
            if (row[next].meets(box, layers)) found(*row[next].proxy);
    }

    // For Bullet.
    btBroadphaseProxy* createProxy(const btVector3& lowest, const btVector3& highest, int shapeType, void* object,
                                   int layers, int touches, btDispatcher* dispatcher) override;
    void destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
    void setAabb(btBroadphaseProxy* proxy, const btVector3& lowest, const btVector3& highest,
                 btDispatcher* dispatcher) override;
    void getAabb(btBroadphaseProxy* proxy, btVector3& lowest, btVector3& highest) const override;
    void aabbTest(const btVector3& lowest, const btVector3& highest, btBroadphaseAabbCallback& callback) override;
    void rayTest(const btVector3& from, const btVector3& to, btBroadphaseRayCallback& callback, const btVector3& lowest,
                 const btVector3& highest) override;
    void calculateOverlappingPairs(btDispatcher* dispatcher) override;
    btOverlappingPairCache* getOverlappingPairCache() override { return &pairs; }
    const btOverlappingPairCache* getOverlappingPairCache() const override { return &pairs; }
    void getBroadphaseAabb(btVector3& lowest, btVector3& highest) const override;
    void printStats() override {}

private:
    struct Proxy : btBroadphaseProxy {
        using btBroadphaseProxy::btBroadphaseProxy;
        size_t place = 0;  // in the row
    };
    struct Entry {
        Bounds box;
        /// The layers that it is on; none for one that has left.
        uint32_t layers;
        std::unique_ptr<Proxy> proxy;

        /// Without a branch: whether a neighbour along x also meets along z cannot be foreseen.
        bool meets(const Bounds& other, uint32_t wanted) const {
            return ((layers & wanted) != 0) & (box.lowest.z <= other.highest.z) & (box.highest.z >= other.lowest.z) &
                   (box.lowest.x <= other.highest.x) & (box.highest.x >= other.lowest.x) &
                   (box.lowest.y <= other.highest.y) & (box.highest.y >= other.lowest.y);
        }
    };
    void sort();

    /// Newcomers wait at its end, unsorted, until the next box moves.
    std::vector<Entry> row;
    /// For each sorted entry: how far along x it, or any before it, reaches.
    std::vector<float> reach;
    bool hasMoved = false;
    int lastId = 0;
    btHashedOverlappingPairCache pairs;
};
