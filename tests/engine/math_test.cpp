#include <gtest/gtest.h>

#include "engine/math/vector.h"

static void expectNear(Vector3 a, Vector3 b) { EXPECT_LT(distance(a, b), 2e-4f) << a.x << " " << a.y << " " << a.z; }

TEST(Rotations, AreLeftHandedInDegrees) {
    expectNear(fromAngles({0, 90, 0}) * forward, rightward);
    expectNear(fromAngles({90, 0, 0}) * forward, -upward);
    for (Vector3 way : {Vector3{1, 2, 3}, {-1, 0, -5}, {0, 0, -1}, {0, -3, 0.1f}, {0, 1, 0}, {0, -1, 0}})
        expectNear(looking(way) * forward, normalized(way));
    expectNear(looking({5, 0, 5}) * upward, upward);
    expectNear(toAngles(fromAngles({20, -130, 50})), {20, -130, 50});
    expectNear(toAngles(turnTowards({}, fromAngles({0, 90, 0}), 30)), {0, 30, 0});
    EXPECT_EQ(Vector3(), (Vector3{0, 0, 0}));
    EXPECT_EQ(Quaternion().w, 1);
}

TEST(Cameras, ShowWhatIsAheadRightAndUpThere) {
    Pose camera{{10, 0, 0}, fromAngles({0, 90, 0})};
    glm::vec4 seen = perspective(90, 1, 1, 100) * viewFrom(camera) * glm::vec4(20, 5, -5, 1);
    expectNear(Vector3(seen) / seen.w * Vector3(1, 1, 0), {0.5f, 0.5f, 0});
    expectNear(Vector3(camera.matrix() * glm::vec4(1, 0, 0, 1)), camera.toWorld({1, 0, 0}));
}

TEST(Follow, ArrivesWithoutSwingingOverAtAnyFrameTime) {
    for (float step : {0.001f, 1 / 60.f, 0.3f, 5.f}) {
        float value = 0, velocity = 0, time = 0;
        for (; time < 3; time += step) {
            float before = value;
            EXPECT_EQ(follow(value, 10, velocity, 0.4f, 0), value) << "a frame time of 0";
            value = follow(value, 10, velocity, 0.4f, step);
            EXPECT_TRUE(value >= before && value <= 10.0001f) << value;
        }
        EXPECT_NEAR(value, 10, 0.01) << step;
    }
}
