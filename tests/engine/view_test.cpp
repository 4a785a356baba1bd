/*
 * Checks the arithmetic between the world and the picture. One test takes points to pixels and
 * depth, goes back from a pixel to a direction, and compares the result with the matrix used for
 * drawing. The other asks whether spheres touch what the view can see, with cases just inside and
 * just outside its edges.
 */
#include <gtest/gtest.h>

#include "engine/cameras/view.h"

TEST(View, KnowsWhereThingsAreInThePicture) {
    View view{.eye = {{0, 10, -10}, looking({0, -1, 1})}, .degreesHigh = 60, .size = {1600, 900}};
    // The eye looks straight at the origin, so that is the middle of 1600 by 900, and its depth is
    // the root of 10² + 10², 14.142.
    auto [pixel, depth] = view.placeOf({0, 0, 0});
    EXPECT_NEAR(distance(pixel, Vector2(800, 450)), 0, 0.01f);
    EXPECT_NEAR(depth, 14.142f, 0.001f);
    EXPECT_GT(view.placeOf({3, 0, 0}).pixel.x, 800) << "x is to the right";
    EXPECT_LT(view.placeOf({0, 0, 3}).pixel.y, 450) << "far is up";
    // This point lies behind the eye, which a negative depth tells.
    EXPECT_LT(view.placeOf({0, 20, -20}).depth, 0);

    Vector3 point{4, 1, 7}, way = point - view.eye.position;
    EXPECT_NEAR(distance(view.directionThrough(view.placeOf(point).pixel), normalized(way)), 0, 1e-5f);
    glm::vec4 clip = view.matrix() * glm::vec4(point, 1);
    // Clip coordinates run from -1 to 1, so adding 1 and taking half the width gives pixels. The
    // height is turned over, because pixels count downwards.
    EXPECT_NEAR((clip.x / clip.w + 1) * 800, view.placeOf(point).pixel.x, 0.01f) << "drawing and rules agree";
    EXPECT_NEAR((1 - clip.y / clip.w) * 450, view.placeOf(point).pixel.y, 0.01f);
}

TEST(View, SeesWhatTouchesThePicture) {
    // Ninety degrees and a square picture put the sides where x or y equals z. The centre (12, 0,
    // 10) is 2 / √2 = 1.41 outside, so a radius of 1 misses and 2 touches.
    View view{.degreesHigh = 90, .farthest = 100, .size = {1000, 1000}};
    struct Case {
        Vector3 centre;
        float radius;
        bool seen;
    };
    for (Case c : {Case{{0, 0, 10}, 1, true},
                   {{0, 0, -10}, 1, false},
                   {{12, 0, 10}, 1, false},
                   {{12, 0, 10}, 2, true},
                   {{0, -12, 10}, 2, true},
                   {{0, 0, 110}, 5, false},
                   {{0, 0, 0}, 1, true}})
        EXPECT_EQ(view.sees(c.centre, c.radius), c.seen) << c.centre.x << " " << c.centre.y << " " << c.centre.z;
}
