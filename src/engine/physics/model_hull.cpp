#include "engine/physics/model_hull.h"

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btShapeHull.h>

#include <map>
#include <string>

#include "engine/models/model.h"
#include "engine/physics/bullet.h"

const std::vector<Vector3>& hullOf(const Model& model) {
    static std::map<std::string, std::vector<Vector3>> hulls;
    auto [found, isNew] = hulls.try_emplace(model.name);
    if (!isNew) return found->second;
    std::vector<btVector3> corners;
    for (const Model::Node& node : model.nodes) {
        std::vector<bool> isKnown(model.vertices.size());
        for (size_t i = node.first; i < node.first + node.count; ++i) {
            const uint32_t vertex = model.indices[i];
            if (isKnown[vertex]) continue;
            isKnown[vertex] = true;
            corners.push_back(toBullet(node.inModel.toWorld(model.vertices[vertex].position)));
        }
    }
    btConvexHullShape all(corners.data()->m_floats, int(corners.size()));
    btShapeHull hull(&all);
    hull.buildHull(0);
    for (int i = 0; i < hull.numVertices(); ++i) found->second.push_back(fromBullet(hull.getVertexPointer()[i]));
    return found->second;
}
