/*
 * Holds points as a Bullet shape together with the planes of their hull, so that gaps and rays can
 * mostly be worked out from heights over those planes. The constructor fills both. gapTo tries the
 * highest plane first and leaves edges, corners and flat hulls to Bullet's GJK search;
 * closestPoint builds on it. ray narrows the way down plane by plane and needs no search.
 */
#include "engine/physics/hull.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <LinearMath/btConvexHullComputer.h>

#include "engine/physics/bullet.h"

/// What lies no farther than this before a face lies in it.
static constexpr float skin = 0.001f;

Hull::Hull(const std::vector<Vector3>& points) {
    setMargin(skin);
    for (Vector3 point : points) addPoint(toBullet(point), false);
    recalcLocalAabb();
    if (!points.empty()) findFaces(points);
}

void Hull::findFaces(const std::vector<Vector3>& points) {
    btConvexHullComputer hull;
    hull.compute(&points[0].x, sizeof(Vector3), int(points.size()), 0, 0);
    Vector3 middle;
    for (int i = 0; i < hull.vertices.size(); ++i) middle += fromBullet(hull.vertices[i]) / float(hull.vertices.size());
    for (int i = 0; i < hull.faces.size(); ++i) {
        const auto *first = &hull.edges[hull.faces[i]], *edge = first;
        auto corner = [&](int vertex) { return fromBullet(hull.vertices[vertex]); };
        Vector3 start = corner(first->getSourceVertex()), area;
        do {  // all the way round: any three of its corners may lie on one line
            area += cross(corner(edge->getSourceVertex()) - start, corner(edge->getTargetVertex()) - start);
            edge = edge->getNextEdgeOfFace();
        } while (edge != first);
        // Corners on one line span no area, which leaves no direction to normalize.
        if (area == Vector3{}) continue;
        // Whichever way the corners run round, the normal has to point outwards, away from the
        // middle.
        Face face{normalized(dot(area, start - middle) < 0 ? -area : area), -INFINITY};
        for (Vector3 point : points) face.offset = std::max(face.offset, dot(face.normal, point));
        faces.push_back(face);
    }
}

// Needs at least one face, so gapTo rules out flat hulls first. From inside, the heights are below
// 0 and the highest belongs to the nearest face.
const Hull::Face& Hull::highestUnder(Vector3 point) const {
    const Face* highest = nullptr;
    float most = -INFINITY;
    for (const Face& face : faces)
        if (float height = face.heightOf(point); !highest || height > most) {
            highest = &face;
            most = height;
        }
    return *highest;
}

std::optional<Gap> Hull::gapTo(Vector3 point, float within) const {
    if (!isFlat()) {
        const Face& face = highestUnder(point);
        float height = face.heightOf(point);
        if (height > within) return {};
        Vector3 foot = point - face.normal * height;
        // The height is the distance only if the foot lies on the hull. Over a cube from 0 to 1,
        // (2, 3, 0.5) is 2 above the top, but its foot (2, 1, 0.5) is still 1 off the side, so an
        // edge is nearest.
        if (height <= skin || highestUnder(foot).heightOf(foot) <= skin) return Gap{height, foot, face.normal};
    }
    btGjkEpaSolver2::sResults result;  // an edge or a corner
    float away = btGjkEpaSolver2::SignedDistance(toBullet(point), 0, this, btTransform::getIdentity(), result);
    if (away <= 0 || away == SIMD_INFINITY) return Gap{0, point, upward};  // in a flat one
    Vector3 nearest = fromBullet(result.witnesses[0]);
    return away > within ? std::nullopt : std::optional(Gap{away, nearest, normalized(point - nearest)});
}

Vector3 Hull::closestPoint(Vector3 point) const {
    Gap gap = *gapTo(point);
    return gap.size <= skin ? point : gap.point;
}

/// A ray is inside the hull from the last face through which it comes in to the first through which it goes out.
std::optional<Hit> Hull::ray(Vector3 from, Vector3 direction, float distance) const {
    const Face* entry = nullptr;
    float in = 0, out = distance;
    for (const Face& face : faces) {
        float height = face.heightOf(from), approach = -dot(face.normal, direction);
        // After `in` the ray is still outside this face, so the entry moves on: 5 above it and
        // sinking by 1, from 0 to 5. One that does not sink misses.
        if (height > approach * in) {
            if (approach <= 0) return {};
            in = height / approach;
            entry = &face;
        } else if (approach < 0) {
            out = std::min(out, height / approach);
        }
        if (in > out) return {};
    }
    // No face lay ahead: the ray began inside.
    if (!entry) return {};
    return Hit{nullptr, from + direction * in, entry->normal, in};
}
