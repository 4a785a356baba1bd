#pragma once

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>

#include <optional>
#include <vector>

#include "engine/physics/advance.h"

/// The shape of a ConvexCollider. It also knows the planes of its faces, which answer most questions without a search.
class Hull : public btConvexHullShape {
public:
    explicit Hull(const std::vector<Vector3>& points);

    /// The gap to the nearest point of its surface; below 0 from inside. None when that is farther than `within`.
    std::optional<Gap> gapTo(Vector3 point, float within = INFINITY) const;
    /// Its point that is nearest to `point`; the point itself when it lies inside.
    Vector3 closestPoint(Vector3 point) const;
    /// Points that all lie in one plane enclose nothing.
    bool isFlat() const { return faces.size() < 4; }
    /// Where a ray that begins outside enters it, unless it is flat.
    std::optional<Hit> ray(Vector3 from, Vector3 direction, float distance) const;

private:
    struct Face {
        Vector3 normal;
        float offset;
        float heightOf(Vector3 point) const { return dot(normal, point) - offset; }
    };
    void findFaces(const std::vector<Vector3>& points);
    const Face& highestUnder(Vector3 point) const;

    std::vector<Face> faces;
};
