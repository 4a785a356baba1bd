#include "engine/physics/model_hull.h"

#include <LinearMath/btConvexHullComputer.h>

#include <map>
#include <string>

#include "engine/models/model.h"
#include "engine/physics/bullet.h"

/// Corners that lie closer together than this part of the model's size are one: what touches the hull costs the more,
/// the more points it has.
static constexpr float finest = 0.01f;

const std::vector<Vector3>& hullOf(const Model& model) {
    static std::map<std::string, std::vector<Vector3>> hulls;
    auto [found, isNew] = hulls.try_emplace(model.name);
    if (!isNew) return found->second;
    const float cell = finest * length(model.bounds.size());
    std::vector<Vector3> corners;
    for (const Model::Node& node : model.nodes) {
        std::vector<bool> isKnown(model.vertices.size());
        for (size_t i = node.first; i < node.first + node.count; ++i) {
            const uint32_t vertex = model.indices[i];
            if (isKnown[vertex]) continue;
            isKnown[vertex] = true;
            corners.push_back(glm::round(node.inModel.toWorld(model.vertices[vertex].position) / cell) * cell);
        }
    }
    btConvexHullComputer hull;
    hull.compute(&corners[0].x, sizeof(Vector3), int(corners.size()), 0, 0);
    for (int i = 0; i < hull.vertices.size(); ++i) found->second.push_back(fromBullet(hull.vertices[i]));
    return found->second;
}
