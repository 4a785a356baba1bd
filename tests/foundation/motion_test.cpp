/*
 * Plays short scenes with movers, floaters, followers, scalers and other effects, and compares
 * where things end up with values worked out by hand. The cases share one fixture: `make` puts a
 * component on an object of its own, and `run` lets the game play a stretch of time at 60 frames a
 * second. Where time matters, a case sets things up, lets frames pass and reads the state back;
 * the tolerances leave room for where a frame falls.
 */
#include "engine/drawing/light_source.h"
#include "engine/drawing/line_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/physics/collider.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/effects/curve_line_renderer.h"
#include "foundation/motion/blinkers.h"
#include "foundation/motion/floaters.h"
#include "foundation/motion/followers.h"
#include "foundation/motion/rotators.h"
#include "foundation/motion/scalers.h"
#include "foundation/motion/transform_mover.h"
#include "tests/engine/recorder.h"

struct MotionTest : EngineTest {
    template <class T> T& make(Vector3 position = {}) {
        return game.scene().create("thing", {.position = position}).add<T>();
    }
    // Rounds to whole frames, as 1.9 × 60 may come out a little under 114 and would lose a frame
    // if cut off.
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
    // 25 units at a speed of 10 take 2.5 s; the 2 s of waiting are not counted in.
    EXPECT_EQ(mover.timeToDestination(), 2.5f);
    Scope pause;
    game.clock.scale.hold(pause, 0);
    // With the clock held at 0, these 3 s do not count towards the start time: after 1.9 s more
    // the mover has still not left.
    run(3);
    game.clock.scale.release(pause);
    run(1.9);
    EXPECT_EQ(mover.transform().position(), Vector3());
    // Makes 4.9 s of game time, past the arrival at 2 + 2.5 = 4.5 s.
    run(3);
    EXPECT_EQ(starts, 1);
    EXPECT_NEAR(mover.transform().position().z, 25, 0.5f);
    int before = arrivals;
    run(0.5);
    // Half a second is 30 frames, and the event comes in each of them, so a subscriber must bear
    // being called again and again.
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
            // Something else pushes the object along x, 600 × 0.1 = 60 in all. The floater may
            // only add its swing on z, which must be gone once it is disabled.
            floater.transform().move({0.1f, 0, 0});
            game.runFrames(1);
            highest = std::max(highest, floater.transform().position().z);
            lowest = std::min(lowest, floater.transform().position().z);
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
            EXPECT_NEAR(
                distance(sign.transform().drawn().position, ship.transform().drawn().position + Vector3(0, 3, 1)), 0,
                0.01f);
        };
        for (int i = 0; i < 50; ++i) game.advance(1 / 144.0);
        // Cleared so that the stretch after the next change of speed is not compared, and because
        // the lambda refers to locals of this test.
        game.draw = {};
    }
}

TEST_F(MotionTest, AnOrbiterComesToItsCircleAndStaysThere) {
    SceneObject& star = game.scene().create("star", {.position = {5, 0, 0}});
    TransformOrbiter& planet = make<TransformOrbiter>({45, 0, 0});
    planet.target = star;
    planet.speed = 90;
    run(10);
    // It starts 40 away from the star and closes in to 10, the radius it has when none is set.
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
    // Growing takes 1 s and is quickest at first: 1.75 after half of it. A repeating scaler starts
    // at once and waits its 2 s after each round, so with ping-pong (1 s out, 1 s back) it grows
    // again from 4 s, without it from 3 s. One that does not repeat waits first and then keeps its
    // size.
    for (const Case& c : {Case{true, true, {1.75f, 2, 1.25f, 1, 1, 1, 1, 1, 1.75f}},
                          {true, false, {1.75f, 1, 1, 1, 1, 1, 1.75f}},
                          {false, false, {1, 1, 1, 1, 1.75f, 2, 2}}}) {
        TransformScaler& scaler = make<TransformScaler>();
        scaler.axis = TransformAxis::X;
        scaler.value = 2;
        scaler.delay = 2;
        scaler.repeat = c.repeat;
        scaler.pingPong = c.pingPong;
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
    scaler.scaleFactor = 4;
    scaler.duration = 1;
    run(0.5);
    // The radius starts at 0.5, so a factor of 4 gives 2; when the 1 s is over, the old radius has
    // to be back.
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

TEST_F(MotionTest, LampsFlickerAndAreLeftOn) {
    LightSource& lamp = make<LightSource>();
    RendererBlinker& blinker = lamp.object().add<RendererBlinker>();
    blinker.intervalMin = 0.1f;
    blinker.intervalMax = 0.2f;
    blinker.setEnabled(false);
    blinker.setEnabled(true);
    int switches = 0;
    for (int i = 0; i < 600; ++i) {
        bool before = lamp.enabled();
        game.runFrames(1);
        switches += before != lamp.enabled();
    }
    // Intervals of 0.1 to 0.2 s make 50 to 100 switches in 10 s; the lower bound leaves room for
    // rounding to frames.
    EXPECT_TRUE(switches > 45 && switches < 100) << switches;
    blinker.setEnabled(false);
    EXPECT_TRUE(lamp.enabled());
}

TEST_F(MotionTest, ColoursAndPulsesReachWhatIsDrawn) {
    RingRenderer& ring = make<RingRenderer>();
    // The lamp is inactive and below the ring, yet the colour has to reach it.
    LightSource& below = game.scene().create("lamp", {.parent = &ring.object(), .active = false}).add<LightSource>();
    ring.object().add<MaterialColorChanger>().setColor(Colour("FF0000"));
    EXPECT_EQ(below.colour, Colour(1, 0, 0));

    auto& pulse = ring.object().add<MaterialFloatValuePulse>();
    pulse.floatValueName = "RingRenderer.inside";
    pulse.offset = 0.5f;
    pulse.strength = 0.25f;
    pulse.frequency = 10;
    float least = 1, most = 0;
    for (int i = 0; i < 60; ++i) {
        game.runFrames(1);
        least = std::min(least, ring.inside);
        most = std::max(most, ring.inside);
    }
    EXPECT_NEAR(least, 0.25f, 0.01f);
    EXPECT_NEAR(most, 0.75f, 0.01f);
}

TEST_F(MotionTest, TheScreenIsCalmAgainAfterAFlash) {
    auto bloom = [&] { return game.drawing.looks["bloom"].highest(0); };
    CameraExtensions::flashBloom(35, 1);
    run(0.5);
    EXPECT_TRUE(bloom() > 1 && bloom() < 2) << bloom();
    CameraExtensions::flashBloom(25, 1);
    EXPECT_EQ(bloom(), 5);
    game.templates.add("next", "{}");
    // The second flash has to go on fading in the next scene; if it stopped with the old one, the
    // bloom would stay.
    game.scenes.change("next");
    run(1.1);
    EXPECT_EQ(bloom(), 0);
}

TEST_F(MotionTest, NewcomersArriveJustOutsideOfTheScreen) {
    View view;
    std::set<int> sides;
    for (int i = 0; i < 200; ++i) {
        Vector2 p = CameraExtensions::randomScreenEdgePoint(view, 10);
        bool x = p.x == -10 || p.x == view.size.x + 10, y = p.y == -10 || p.y == view.size.y + 10;
        // Exactly one coordinate may lie on the edge: both would be a corner, neither a point that
        // is not on it.
        EXPECT_TRUE(x != y) << p.x << " " << p.y;
        sides.insert(x ? int(p.x) : int(p.y));
    }
    EXPECT_EQ(sides.size(), 3u) << "-10 is the left and the upper one";
}

TEST_F(MotionTest, ArchesLeadToThoseWhoAreStillThere) {
    game.templates.add("tether", R"({ "components": { "LineRenderer": {} } })");
    auto& curves = game.scene().create("carrier").add<CurveLineRenderer>();
    curves.connectorTemplate = "tether";
    // The z of each target doubles as the red of its line, which tells below whose line is left.
    for (float z : {-30.f, 10.f})
        curves.targets.push_back({game.scene().create("squadron", {.position = {0, 0, z}}), {z, 0, 0}});
    game.runFrames(1);
    EXPECT_EQ(game.scene().all<LineRenderer>().size(), 2u);
    curves.targets[0].object->destroy();
    game.runFrames(1);
    auto lines = game.scene().all<LineRenderer>();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0]->colour.r, 10);
    EXPECT_EQ(lines[0]->positions.back(), Vector3(0, 0, 10));
    // Halfway to a target 10 away, the arch is 5 high.
    EXPECT_EQ(lines[0]->positions[lines[0]->positions.size() / 2], Vector3(0, 5, 5));
}
