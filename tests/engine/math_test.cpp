/*
 * Checks the engine's maths: rotations and camera matrices, smoothing over time, limited turns,
 * rounding, and random draws. The expected values are worked out by hand or follow from a
 * property, such as one long step equalling many short ones. Vectors are compared by distance with
 * a small tolerance, since the results pass through sines and roots. The random draws share one
 * static generator, which a test can seed or feed with a script of raw values, so the order of
 * draws after either call matters.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/math/random.h"
#include "engine/math/vector.h"

static void expectNear(Vector3 a, Vector3 b) { EXPECT_LT(distance(a, b), 2e-4f) << a.x << " " << a.y << " " << a.z; }

TEST(Rotations, AreLeftHandedInDegrees) {
    expectNear(fromAngles({0, 90, 0}) * forward, rightward);
    expectNear(fromAngles({90, 0, 0}) * forward, -upward);
    // The last two ways are straight up and down, where the usual upward direction is parallel to
    // the view and cannot fix the roll; only the forward direction is checked for them.
    for (Vector3 way : {Vector3{1, 2, 3}, {-1, 0, -5}, {0, 0, -1}, {0, -3, 0.1f}, {0, 1, 0}, {0, -1, 0}})
        expectNear(looking(way) * forward, normalized(way));
    expectNear(looking({5, 0, 5}) * upward, upward);
    expectNear(toAngles(fromAngles({20, -130, 50})), {20, -130, 50});
    expectNear(toAngles(turnTowards({}, fromAngles({0, 90, 0}), 30)), {0, 30, 0});
    EXPECT_EQ(Vector3(), (Vector3{0, 0, 0}));
    EXPECT_EQ(Quaternion().w, 1);
}

TEST(Cameras, ShowWhatIsAheadRightAndUpThere) {
    // The camera looks along +x, so its right is -z. The point is then 10 ahead, 5 up and 5 to the
    // right, and at a 90° view 5 / 10 gives 0.5 on both axes. Depth is multiplied away.
    Pose camera{{10, 0, 0}, fromAngles({0, 90, 0})};
    glm::vec4 seen = perspective(90, 1, 1, 100) * viewFrom(camera) * glm::vec4(20, 5, -5, 1);
    expectNear(Vector3(seen) / seen.w * Vector3(1, 1, 0), {0.5f, 0.5f, 0});
    expectNear(Vector3(camera.matrix() * glm::vec4(1, 0, 0, 1)), camera.toWorld({1, 0, 0}));
}

TEST(Follow, ArrivesWithoutSwingingOverAtAnyFrameTime) {
    for (float topSpeed : {anySpeed, 8.f})
        for (float step : {0.001f, 1 / 60.f, 0.3f, 5.f}) {
            if (topSpeed < anySpeed && step > 0.1f) continue;
            float value = 0, velocity = 0, time = 0;
            // A step of 5 runs this loop once, so that single call must already land within 0.01
            // of the goal.
            for (; time < 3; time += step) {
                float before = value;
                // The same velocity goes into the next call, so a division by the zero frame time
                // that spoilt it would show up below.
                EXPECT_EQ(follow(value, 10, velocity, 0.4f, 0, topSpeed), value) << "a frame time of 0";
                value = follow(value, 10, velocity, 0.4f, step, topSpeed);
                EXPECT_TRUE(value >= before && value <= 10.0001f) << value;
                EXPECT_LE(velocity, topSpeed * 1.001f);
            }
            EXPECT_NEAR(value, 10, 0.01) << step;
        }
    float angle = 350, velocity = 0;
    for (int i = 0; i < 300; ++i) angle = followAngle(angle, 20, velocity, 0.2f, 1 / 60.f, 90);
    // The angle is not wrapped: from 350 the goal 20 is met at 20 + 360 = 380.
    EXPECT_NEAR(angle, 380, 0.1) << "the short way round";
    Vector3 drift{1, 0, 0};
    expectNear(follow({1, 2, 3}, {1, 2, 3}, drift, 0, 1), {1, 2, 3});
}

TEST(Approach, DoesNotDependOnTheLengthOfFrames) {
    float fine = 0, coarse = approach(0, 10, 3, 0.5f);
    // 50 × 0.01 is the 0.5 of the single step. Plain distance × rate × time would fail, as 10 × 3
    // × 0.5 overshoots to 15.
    for (int i = 0; i < 50; ++i) fine = approach(fine, 10, 3, 0.01f);
    EXPECT_NEAR(fine, coarse, 1e-3);
    EXPECT_EQ(approach(4, 10, 3, 0), 4);
    Quaternion turned = fromAngles({0, 90, 0});
    EXPECT_LT(angleBetween(approach(Quaternion{}, turned, 3, 0), Quaternion{}), 1e-3f);
    EXPECT_LT(angleBetween(approach(Quaternion{}, turned, 100, 1), turned), 0.1f);
}

TEST(Turning, KeepsLengthAndLimitAlsoFromBackToFront) {
    struct Case {
        Vector3 from, to;
        float most, angle;
    };
    // Opposite vectors have a cross product of zero and so give no axis to turn about; the
    // vertical pair also rules out the upward direction as a substitute. A target of zero length
    // leaves the vector as it is.
    for (Case c : {Case{{0, 0, 2}, {5, 0, 0}, 30, 30},
                   {{0, 0, 2}, {5, 0, 0}, 120, 90},
                   {{0, 0, 2}, {0, 0, -1}, 45, 45},
                   {{0, 3, 0}, {0, -1, 0}, 45, 45},
                   {{0, 0, 2}, {}, 45, 0},
                   {{0, 0, 2}, {1, 1, 1}, 0, 0}}) {
        Vector3 turned = turnTowards(c.from, c.to, c.most);
        EXPECT_NEAR(length(turned), length(c.from), 1e-4f);
        EXPECT_NEAR(angleBetween(c.from, turned), c.angle, 0.02f);
    }
}

TEST(Rounding, TakesHalvesToTheEvenNumber) {
    for (auto [value, whole] : {std::pair(2.5, 2), {3.5, 4}, {-2.5, -2}, {2.51, 3}, {-0.4, 0}})
        EXPECT_EQ(rounded(value), whole);
    // Only sizes are compared, because a half turn may come out as 180 or -180.
    for (auto [from, to, way] : {std::array{350.f, 10.f, 20.f}, {10, 350, -20}, {0, 540, 180}, {-90, 630, 0}})
        EXPECT_EQ(std::abs(angleDifference(from, to)), std::abs(way)) << from << " " << to;
}

TEST(Chance, DrawsWholeNumbersBetweenItsBounds) {
    struct Case {
        int first, end;
        std::set<int> drawn;
    };
    // The end is left out unless it equals the first; an end below the first counts downwards, so
    // 1 to -1 gives 1 and 0.
    for (const Case& c : {Case{1, 7, {1, 2, 3, 4, 5, 6}}, {4, 4, {4}}, {1, -1, {1, 0}}, {-30, -33, {-30, -31, -32}}}) {
        std::set<int> drawn;
        for (int i = 0; i < 300; ++i) drawn.insert(Random::whole(c.first, c.end));
        EXPECT_EQ(drawn, c.drawn);
        Random::script({0, 1});
        EXPECT_EQ(Random::whole(c.first, c.end), c.first);
        // The scripted 1 is the upper edge: 1 + 1 × 6 would be 7, outside the first range.
        EXPECT_TRUE(c.drawn.contains(Random::whole(c.first, c.end)));
    }
}

TEST(Chance, CanBeSeededAndScripted) {
    Random::script({0, 0.5, 1});
    for (float expected : {-2.f, 1.f, 4.f}) EXPECT_EQ(Random::real(-2, 4), expected) << "both ends can come";
    Random::script({0, 0.2, 1});
    // The edges need care: a draw of 0 must fail at probability 0, yet a draw of 1 must succeed at
    // probability 1.
    for (float probability : {0.f, 0.3f, 1.f}) EXPECT_EQ(Random::chance(probability), probability > 0);
    auto draws = [] {
        Random::seed(7);
        std::vector<int> cards{1, 2, 3, 4, 5, 6, 7, 8};
        Random::shuffle(cards);
        cards.push_back(Random::pick(cards));
        return cards;
    };
    EXPECT_EQ(draws(), draws());
    std::vector<int> cards = draws();
    EXPECT_EQ(std::set<int>(cards.begin(), cards.end()).size(), 8u);
    cards.clear();
    EXPECT_THROW(Random::pick(cards), std::runtime_error);
}

TEST(Chance, SpreadsPointsEvenly) {
    int inner = 0, above = 0;
    for (int i = 0; i < 8000; ++i) {
        Vector3 p = Random::inSphere(2);
        EXPECT_LE(length(p), 2.0001f);
        inner += length(p) < 1;
        above += p.y > 1;
        EXPECT_NEAR(length(Random::onSphere(2)), 2, 1e-3f);
        EXPECT_LE(length(Random::inCircle(2)), 2.0001f);
    }
    // Half the radius holds 1/8 of the volume, 1000 of 8000 points; a radius drawn evenly would
    // put about 4000 there.
    EXPECT_NEAR(inner, 1000, 100) << "an eighth of the space";
    EXPECT_NEAR(above, 1250, 110) << "5 of 32 parts lie above half the radius";
}
