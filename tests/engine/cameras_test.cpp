/*
 * Checks which virtual camera the game's view comes from, how the view blends or cuts from one to
 * the next, and how a camera follows, frames, lags and shakes. The tests put virtual cameras and
 * objects into a scene, let frames run, and read the outcome from game.cameras.view(). Where
 * pictures between two steps matter, they call game.advance with parts of a second and look at the
 * view from the game.draw callback.
 */
#include "engine/cameras/cameras.h"

#include "engine/cameras/target_group.h"
#include "engine/cameras/virtual_camera.h"
#include "tests/engine/recorder.h"

struct CamerasTest : EngineTest {
    VirtualCamera& camera(Vector3 position, Scene* scene = nullptr) {
        return (scene ? *scene : game.scene()).create("camera", {.position = position}).add<VirtualCamera>();
    }
    Vector3 eye() const { return game.cameras.view().eye.position; }
    // Divides by the size of the picture, so a point in view lies between 0 and 1 on both axes and
    // the middle is 0.5.
    Vector2 inPicture(Vector3 point) const { return game.cameras.view().placeOf(point).pixel / game.cameras.size; }
};

TEST_F(CamerasTest, TheOneSwitchedOnLastIsLive) {
    VirtualCamera &a = camera({0, 0, 0}), &b = camera({10, 0, 0});
    // The 40 degrees expected halfway through the blend are the mean of this 30 and a default of
    // 50 in a.
    b.degreesHigh = 30;
    game.runFrames(1);
    EXPECT_EQ(eye(), Vector3(10, 0, 0)) << "the first picture is no blend";
    a.setEnabled(false);
    a.setEnabled(true);
    game.cameras.normalBlendSeconds = 1;
    // Sixty frames make a second, so 30 frames are half of the blend: x is midway from 10 to 0.
    game.runFrames(30);
    EXPECT_TRUE(game.cameras.blending());
    EXPECT_NEAR(eye().x, 5, 0.1f);
    EXPECT_NEAR(game.cameras.view().degreesHigh, 40, 0.5f);
    game.runFrames(30);
    EXPECT_FALSE(game.cameras.blending());
    EXPECT_EQ(eye(), Vector3(0, 0, 0));
    a.object().destroy();
    Scope cinematic;
    // The held 0 overrules the normal blend of one second, so a single frame is enough to arrive
    // at b.
    game.cameras.blendSeconds.hold(cinematic, 0);
    game.runFrames(1);
    EXPECT_EQ(eye(), Vector3(10, 0, 0)) << "the one before is live again, after a cut";
}

TEST_F(CamerasTest, TheMainCameraOutlivesItsScene) {
    game.templates.add("next",
                       R"({"children": {"camera": {"position": [0, 50, 0], "components": {"VirtualCamera": {}}}}})");
    camera({7, 0, 0});
    game.runFrames(1);
    Handle<SceneObject> main = game.cameras.main();
    game.scenes.change("next");
    game.runFrames(1);
    EXPECT_EQ(eye(), Vector3(0, 50, 0)) << "no blend from one scene into another";
    EXPECT_EQ(main, &game.cameras.main());
}

TEST_F(CamerasTest, WhoeverHoldsTheMainCameraMovesIt) {
    camera({0, 0, 0});
    game.runFrames(1);
    Scope photographer;
    game.cameras.released.hold(photographer);
    // While released is held the main camera takes no orders from the virtual one, so this height
    // must still stand after five frames.
    game.cameras.main().transform.setPosition({0, 80, 0});
    game.runFrames(5);
    EXPECT_EQ(eye(), Vector3(0, 80, 0));
    game.cameras.released.release(photographer);
    game.runFrames(5);
    EXPECT_GT(eye().y, 60) << "it glides back";
    game.runFrames(60);
    EXPECT_EQ(eye(), Vector3(0, 0, 0));
}

TEST_F(CamerasTest, FramesAGroupWhole) {
    SceneObject &ship = game.scene().create("ship", {.position = {-30, 0, 10}}),
                &target = game.scene().create("target", {.position = {90, 0, 40}});
    auto& group = game.scene().create("group").add<TargetGroup>();
    group.targets = {{ship, 0.5f, 25}, {target, 0.5f, 10}};
    VirtualCamera& c = camera({});
    c.transform().setRotation(fromAngles({70, 15, 0}));
    c.frames = group.object();
    game.runFrames(1);
    for (auto& t : group.targets)
        for (Vector3 side : {rightward, -rightward, forward, -forward}) {
            // Tests four points on a circle with the target's radius, as a middle in view could
            // still have its rim cut off.
            Vector2 edge = inPicture(t.object->transform.position() + side * t.radius);
            EXPECT_TRUE(edge.x > 0 && edge.x < 1 && edge.y > 0 && edge.y < 1) << edge.x << " " << edge.y;
        }

    group.targets[1].weight = 0;
    c.place = {0.25f, 0.75f};
    // The 600 frames let the damping run out before the place is compared.
    game.runFrames(600);
    EXPECT_NEAR(distance(inPicture(ship.transform.position()), c.place), 0, 0.001f)
        << "what weighs nothing does not count";

    Vector3 before = eye();
    ship.destroy();
    target.destroy();
    game.runFrames(10);
    EXPECT_EQ(eye(), before) << "without anything to see it stays";
}

TEST_F(CamerasTest, LagsBehindAsFarAsTheSoftZoneAllows) {
    SceneObject& ship = game.scene().create("ship");
    VirtualCamera& c = camera({});
    c.transform().setRotation(fromAngles({90, 0, 0}));
    c.frames = ship;
    c.nearest = 100;
    struct Case {
        float damping, zone, least, most;
    };
    for (Case test : {Case{0, 2, 0.5f, 0.5f}, {1, 0, 0.5f, 0.5f}, {1, 0.2f, 0.6f, 0.6f}, {1, 2, 0.8f, 0.9f}}) {
        ship.transform.setPosition({});
        // One frame without damping puts the camera straight over the ship again, so no case
        // inherits the lag of the one before.
        c.damping = {};
        game.runFrames(1);
        c.damping = Vector3(test.damping);
        // The zone is a share of the picture around the middle, half to either side: 0.2 lets the
        // ship get to 0.5 + 0.1 = 0.6. A zone of 2 reaches beyond the picture, so there damping
        // alone decides.
        c.softZone = Vector2(test.zone);
        ship.transform.setPosition({60, 0, 0});
        game.runFrames(1);
        float x = inPicture({60, 0, 0}).x;
        EXPECT_TRUE(x > test.least - 0.001f && x < test.most + 0.001f)
            << x << " for " << test.damping << ", " << test.zone;
        game.runFrames(600);
        EXPECT_NEAR(inPicture({60, 0, 0}).x, 0.5f, 0.001f);
    }
}

TEST_F(CamerasTest, StandsQuiteStillBeforeWhatDoesNotMove) {
    VirtualCamera& c = camera({});
    c.frames = game.scene().create("ship", {.position = {3, 1, 7}});
    c.nearest = 50;
    c.damping = {0, 0, 0.12f};
    for (float turn = 0; turn < 360; turn += 15) {
        c.transform().setRotation(fromAngles({17, turn, 0}));
        game.runFrames(300);
        const Vector3 rest = eye();
        game.draw = [&] { EXPECT_EQ(eye(), rest) << turn; };
        // These 72 pictures take half a second, and at 144 a second many fall between two steps.
        // The comparison is exact, so even a creeping rounding error fails.
        for (int i = 0; i < 72; ++i) game.advance(1 / 144.0);
        // The callback refers to rest and turn, which end with this round.
        game.draw = {};
    }
}

/// Follows a ship closely while the screen shows its pictures at any rate, and looks where the ship is in each picture.
TEST_F(CamerasTest, WhatItFollowsStandsStillInThePicture) {
    Recorder& ship = add("ship");
    ship.inStep = [&] { ship.transform().move({1, 0, 0}); };
    VirtualCamera& c = camera({});
    c.follows = ship.object();
    c.offset = {0, 5, -20};
    c.damping = {};
    for (double pictures : {30, 60, 120, 144})
        for (float speed : {1.f, 0.3f}) {
            Scope slow;
            game.clock.scale.hold(slow, speed);
            game.advance(0.5);  // what was under way at the old speed
            game.advance(0.5);
            float least = 1, most = 0;
            game.draw = [&] {
                // Uses the drawn place, which lies between two steps where the picture does; the
                // place of the last step would jump.
                float x = inPicture(ship.transform().drawn().position).x;
                least = std::min(least, x);
                most = std::max(most, x);
            };
            for (int i = 0; i < 100; ++i) game.advance(1 / pictures);
            EXPECT_LT(most - least, speed == 1 ? 0.0001f : 0.007f)
                << pictures << " pictures a second at speed " << speed;
            game.draw = {};
        }
}

TEST_F(CamerasTest, WhatItFollowsKeepsItsPlaceWhenTimeSlowsDown) {
    Recorder& ship = add("ship");
    ship.inStep = [&] { ship.transform().move({1, 0, 0}); };
    VirtualCamera& c = camera({});
    c.follows = ship.object();
    c.damping = {};
    game.advance(0.1);
    for (int i = 0; i < 200; ++i) game.advance(Clock::frameSeconds);
    Scope slow;
    game.clock.scale.hold(slow, 0.1f);
    game.draw = [&] { EXPECT_NEAR(eye().x, ship.transform().drawn().position.x, 0.1f) << "of a step"; };
    for (int i = 0; i < 30; ++i) game.advance(Clock::frameSeconds);
    game.draw = {};
}

TEST_F(CamerasTest, StandsStillWithTheBattleUnlessToldOtherwise) {
    Recorder& ship = add("ship");
    VirtualCamera& c = camera({0, 10, 0});
    c.frames = c.looksAt = ship.object();
    game.runFrames(1);
    Scope pause;
    game.clock.scale.hold(pause, 0);
    c.noise.amplitude = 10;
    // The jump and the noise come during the pause, so a camera running on real time would give
    // itself away.
    ship.transform().setPosition({8, 0, 0});
    View before = game.cameras.view();
    game.runFrames(30);
    EXPECT_NEAR(distance(eye(), before.eye.position), 0, 0.001f);
    game.cameras.realTime.hold(pause);
    game.runFrames(30);
    EXPECT_GT(eye().x, before.eye.position.x + 3);
}

TEST_F(CamerasTest, TremblesOnlyWhileThereIsNoise) {
    VirtualCamera& c = camera({});
    game.runFrames(1);
    auto furthest = [&](float amplitude) {
        c.noise = {amplitude, 100};
        float degrees = 0;
        for (int i = 0; i < 60; ++i) {
            game.runFrames(1);
            degrees = std::max(degrees, angleBetween(game.cameras.view().eye.rotation, {}));
        }
        return degrees;
    };
    float weak = furthest(0.5f), strong = furthest(15);
    EXPECT_GT(weak, 0.1f);
    EXPECT_GT(strong, 4 * weak);
    EXPECT_LT(strong, 5);
    EXPECT_EQ(furthest(0), 0);
}

TEST_F(CamerasTest, ShakesEndWhereTheyBegan) {
    VirtualCamera& c = camera({});
    c.noise = {1, 2};
    const Course second{.seconds = 1, .curve = Curve::Linear};
    // Falls from 9 to the camera's own 1 within a second, so after 30 frames it is (9 + 1) / 2 =
    // 5.
    c.shake({9, 100}, c.noise, second);
    game.runFrames(30);
    EXPECT_NEAR(c.noiseNow().amplitude, 5, 0.2f);
    // Starts and ends at 3, so it holds this value while it lasts, whatever is left of the first
    // shake.
    c.shake({3, 50}, {3, 50}, second);
    game.runFrames(30);
    EXPECT_EQ(c.noiseNow().amplitude, 3) << "the newest counts";
    game.runFrames(31);
    EXPECT_EQ(c.noiseNow().amplitude, 1);
    c.shake({9, 100}, c.noise, second);
    game.runFrames(5);
    // After five frames the shake is still near 8.3, so it has to be dropped for the amplitude to
    // be 1 again.
    c.object().setActive(false);
    c.object().setActive(true);
    EXPECT_EQ(c.noiseNow().amplitude, 1) << "a camera that was away is at rest";
}
