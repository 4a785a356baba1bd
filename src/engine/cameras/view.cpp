/*
 * Converts between the world, the space of the eye and pixels. In the eye's space x points right,
 * y up and z ahead, while pixels count downwards, hence the changes of sign.
 */
#include "engine/cameras/view.h"

#include <cmath>

Vector2 View::halfSize() const {
    float high = std::tan(glm::radians(degreesHigh) / 2);
    return {high * size.x / size.y, high};
}

View::Place View::placeOf(Vector3 point) const {
    Vector3 seen = inverse(eye.rotation) * (point - eye.position);
    // Pixels for one unit at this depth: with 90 degrees and a height of 720, 360 / 1 / 10 = 36 at
    // depth 10.
    float scale = size.y / 2 / halfSize().y / std::max(seen.z, nearest);
    return {{size.x / 2 + seen.x * scale, size.y / 2 - seen.y * scale}, seen.z};
}

Vector3 View::directionThrough(Vector2 pixel) const {
    float scale = halfSize().y / (size.y / 2);
    return eye.rotation * normalized({(pixel.x - size.x / 2) * scale, (size.y / 2 - pixel.y) * scale, 1});
}

bool View::sees(Vector3 centre, float radius) const {
    Vector3 seen = inverse(eye.rotation) * (centre - eye.position);
    if (seen.z < nearest - radius || seen.z > farthest + radius) return false;
    auto beyond = [&](float sideways, float half) {
        // Compares the distance to the slanted side of the view with the radius, both multiplied
        // by the root.
        return std::abs(sideways) - seen.z * half > radius * std::sqrt(1 + half * half);
    };
    Vector2 half = halfSize();
    return !beyond(seen.y, half.y) && !beyond(seen.x, half.x);
}

Matrix4 View::matrix() const { return perspective(degreesHigh, size.x / size.y, nearest, farthest) * viewFrom(eye); }
