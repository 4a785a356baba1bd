/*
 * Gives Bullet one contact algorithm for pairs of a sphere and a convex hull, in either order.
 * Maker places a SphereOnHull in the dispatcher's memory; its processCollision() asks the hull for
 * the gap to the sphere's centre and writes at most one contact into a manifold, which is borrowed
 * at the first touch and returned on destruction.
 */
#include "engine/physics/sphere_on_hull.h"

#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <btBulletCollisionCommon.h>

#include "engine/physics/bullet.h"
#include "engine/physics/hull.h"

namespace {

using Object = const btCollisionObjectWrapper*;

class SphereOnHull : public btCollisionAlgorithm {
public:
    using btCollisionAlgorithm::btCollisionAlgorithm;
    ~SphereOnHull() override {
        if (manifold) m_dispatcher->releaseManifold(manifold);
    }

    void processCollision(Object first, Object second, const btDispatcherInfo&, btManifoldResult* result) override {
        bool sphereIsFirst = first->getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE;
        Object sphere = sphereIsFirst ? first : second, hull = sphereIsFirst ? second : first;
        const btTransform& place = hull->getWorldTransform();
        float radius = static_cast<const btSphereShape*>(sphere->getCollisionShape())->getRadius();
        Vector3 centre = fromBullet(place.invXform(sphere->getWorldTransform().getOrigin()));
        // The cast needs each convex hull shape under this dispatcher to be a Hull. Without a gap
        // the old contact is cleared, but the manifold is kept for the next touch.
        std::optional<Gap> gap = static_cast<const Hull*>(hull->getCollisionShape())->gapTo(centre, radius);
        if (!gap) return manifold ? manifold->clearManifold() : void();

        if (!manifold)
            manifold = m_dispatcher->getNewManifold(first->getCollisionObject(), second->getCollisionObject());
        manifold->clearManifold();  // a sphere touches in one point
        result->setPersistentManifold(manifold);
        btVector3 outwards = place.getBasis() * toBullet(gap->normal), onHull = place * toBullet(gap->point);
        // Below zero where the two overlap: a gap of 0.3 and a radius of 0.5 give -0.2.
        float depth = gap->size - radius;
        // Bullet wants the point on the second body and the normal from there towards the first.
        // With the hull first, the normal turns round and the point moves by the depth, such as
        // -0.2, onto the sphere's surface.
        if (sphereIsFirst) result->addContactPoint(outwards, onHull, depth);
        else result->addContactPoint(-outwards, onHull + outwards * depth, depth);
    }

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1;
    }
    void getAllContactManifolds(btManifoldArray& all) override {
        if (manifold) all.push_back(manifold);
    }

private:
    btPersistentManifold* manifold = nullptr;
};

struct Maker : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info, Object,
                                                   Object) override {
        return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(SphereOnHull))) SphereOnHull(info);
    }
};

}  // namespace

void teachSphereOnHull(btCollisionDispatcher& dispatcher) {
    // Static because the dispatcher keeps only its address.
    static Maker maker;
    dispatcher.registerCollisionCreateFunc(SPHERE_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE, &maker);
    dispatcher.registerCollisionCreateFunc(CONVEX_HULL_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, &maker);
}
