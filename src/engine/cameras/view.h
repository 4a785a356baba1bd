#pragma once

#include "engine/math/vector.h"

/// What a camera sees: where its eye is, how far it looks, and how large its picture is. Rules ask it what is on the
/// screen, labels ask it where, and drawing begins with it; without a screen the picture is 1280 x 720.
struct View {
    Pose eye;
    /// The angle from the lower to the upper edge.
    float degreesHigh = 50;
    float nearest = 0.5f, farthest = 5000;
    /// The size of the picture in pixels.
    Vector2 size{1280, 720};
    /// Half the size of the picture: from its middle to its edges, at a distance of 1.
    Vector2 halfSize() const;

    /// Where a point of the world is in the picture, from its top left. What lies behind the eye has a depth of 0 or
    /// less, and no sensible pixel.
    struct Place {
        Vector2 pixel;
        float depth;
    };
    Place placeOf(Vector3 point) const;
    /// The direction from the eye through a pixel, of length 1.
    Vector3 directionThrough(Vector2 pixel) const;
    /// Whether any part of a sphere could be in the picture.
    bool sees(Vector3 centre, float radius) const;

    /// Leads from the world to OpenGL's clip space.
    Matrix4 matrix() const;
};
