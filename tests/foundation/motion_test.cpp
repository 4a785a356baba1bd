#include "engine/physics/collider.h"
#include "foundation/motion/floaters.h"
#include "foundation/motion/followers.h"
#include "foundation/motion/rotators.h"
#include "foundation/motion/scalers.h"
#include "foundation/motion/transform_mover.h"
#include "tests/engine/recorder.h"

struct MotionTest : EngineTest {
    template <class T> T& make(Vector3 position = {}) { return game.scene().create("thing", {.position = position}).add<T>(); }
    void run(double seconds) { game.runFrames(int(std::lround(seconds * 60))); }
};

TEST_F(MotionTest, AMoverWaitsSetsOffAndArrives) {
    TransformMover& mover = make<TransformMover>();
    int starts = 0, arrivals = 0;
    mover.onStartMoving = [&] { ++starts; };
    mover.onReachedDestination.subscribe(mover, [&] { ++arrivals; });
    mover.speed = 10;
    mover.startTime = 2;
    mover.setDestinationPos(Vector3{0, 0, 25});
    EXPECT_EQ(mover.timeToDestination(), 2.5f);
    Scope pause;
    game.clock.scale.hold(pause, 0);
    run(3);
    game.clock.scale.release(pause);
    run(1.9);
    EXPECT_EQ(mover.transform().position(), Vector3());
    run(3);
    EXPECT_EQ(starts, 1);
    EXPECT_NEAR(mover.transform().position().z, 25, 0.5f);
    int before = arrivals;
    run(0.5);
    EXPECT_EQ(arrivals, before + 30) << "as long as it is there";
}

TEST_F(MotionTest, AFloaterSwingsAroundItsPlaceAndLeavesOtherMotionAlone) {
    for (bool own : {false, true}) {
        TransformFloater& floater = own ? make<TransformDirectionFloater>() : make<TransformFloater>();
        floater.strength = 2;
        floater.frequency = 3;
        floater.axis = TransformAxis::Z;
        float highest = 0, lowest = 0;
        for (int i = 0; i < 600; ++i) {
            floater.transform().move({0.1f, 0, 0});
            game.runFrames(1);
            highest = std::max(highest, floater.transform().position().z), lowest = std::min(lowest, floater.transform().position().z);
        }
        EXPECT_NEAR(highest, 2, 0.05f);
        EXPECT_NEAR(lowest, -2, 0.05f);
        floater.setEnabled(false);
        EXPECT_NEAR(distance(floater.transform().position(), {60, 0, 0}), 0, 0.01f);
    }
}

/// In slow motion, too, when the ship moves only in some frames.
TEST_F(MotionTest, AFollowerStaysBesideWhatItFollowsInEveryPicture) {
    Recorder& ship = add("ship");
    ship.inStep = [&] { ship.transform().move({1, 0, 0}); };
    SceneObjectFollower& sign = make<SceneObjectFollower>();
    sign.objectToFollow = ship.object();
    sign.offset = {0, 3, 0};
    for (float speed : {1.f, 0.5f}) {
        game.clock.normalScale = speed;
        game.advance(0.1);
        game.draw = [&] {
            EXPECT_NEAR(distance(sign.transform().drawn().position, ship.transform().drawn().position + Vector3(0, 3, 1)), 0, 0.01f);
        };
        for (int i = 0; i < 50; ++i) game.advance(1 / 144.0);
        game.draw = {};
    }
}

TEST_F(MotionTest, AnOrbiterComesToItsCircleAndStaysThere) {
    SceneObject& star = game.scene().create("star", {.position = {5, 0, 0}});
    TransformOrbiter& planet = make<TransformOrbiter>({45, 0, 0});
    planet.target = star;
    planet.speed = 90;
    run(10);
    EXPECT_NEAR(distance(planet.transform().position(), star.transform.position()), 10, 0.1f);
    Vector3 before = planet.transform().position() - star.transform.position();
    run(1);
    EXPECT_NEAR(angleBetween(before, planet.transform().position() - star.transform.position()), 90, 1);
}

TEST_F(MotionTest, AScalerRepeatsAsItsFieldsSay) {
    struct Case {
        bool repeat, pingPong;
        std::vector<float> everyHalfSecond;
    };
    for (const Case& c : {Case{true, true, {1.75f, 2, 1.25f, 1, 1, 1, 1, 1, 1.75f}},
                          {true, false, {1.75f, 1, 1, 1, 1, 1, 1.75f}},
                          {false, false, {1, 1, 1, 1, 1.75f, 2, 2}}}) {
        TransformScaler& scaler = make<TransformScaler>();
        scaler.axis = TransformAxis::X;
        scaler.value = 2, scaler.delay = 2;
        scaler.repeat = c.repeat, scaler.pingPong = c.pingPong;
        scaler.startScaling();
        for (size_t i = 0; i < c.everyHalfSecond.size(); ++i) {
            run(0.5);
            EXPECT_NEAR(scaler.transform().scale().x, c.everyHalfSecond[i], 0.12f) << "after " << (i + 1) * 0.5 << " s";
        }
        EXPECT_EQ(scaler.transform().scale().y, 1);
    }
}

TEST_F(MotionTest, CollidersGrowForAWhile) {
    SphereCollider& sphere = make<SphereCollider>();
    ColliderScaler& scaler = sphere.object().add<ColliderScaler>();
    scaler.scaleFactor = 4, scaler.duration = 1;
    run(0.5);
    EXPECT_EQ(sphere.radius, 2);
    run(1);
    EXPECT_EQ(sphere.radius, 0.5f);
}

TEST_F(MotionTest, ThingsTurnAsTheyAreTold) {
    TransformRotator& rotator = make<TransformRotator>();
    rotator.speed = 30;
    TransformRotationSetter& level = make<TransformRotationSetter>();
    level.axis = TransformAxis::Z;
    level.transform().setRotation(fromAngles({20, 40, 60}));
    RotateToFaceObject& arrow = make<RotateToFaceObject>();
    arrow.target = game.scene().create("target", {.position = {-50, 0, 0}});
    run(1);
    EXPECT_NEAR(toAngles(rotator.transform().rotation()).y, 30, 0.01f);
    EXPECT_NEAR(distance(toAngles(level.transform().rotation()), {20, 40, 0}), 0, 0.01f);
    run(9);
    EXPECT_NEAR(toAngles(arrow.transform().rotation()).y, -90, 1);
}
