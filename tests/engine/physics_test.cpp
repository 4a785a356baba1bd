/*
 * Runs a small game frame by frame and checks its physics from outside: which contacts are
 * reported, how bodies move under pushes, and what overlap, ray, sweep and closest-point queries
 * answer. Contact tests change something in the scene and let one frame pass; the recorders write
 * their hook calls into one shared text, from which the fixture keeps the contact words. Query
 * tests compare names, distances or counts with values worked out from the geometry. The expected
 * numbers count on one physics step of 1/60 second per frame. Several tests walk through a table
 * whose rows build on each other, so their order matters.
 */
#include <glm/trigonometric.hpp>

#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "recorder.h"

struct PhysicsTest : EngineTest {
    /// A ball of radius 1.
    Recorder& ball(const std::string& name, Vector3 position, bool trigger = false, int layer = 0) {
        // The object is created switched off so that layer, radius and trigger flag are set before
        // it becomes active; only then does it enter the world, with its final values.
        SceneObject& object = game.scene().create(name, {.position = position, .active = false});
        object.layer = layer;
        auto& collider = object.add<SphereCollider>();
        collider.radius = 1;
        collider.isTrigger = trigger;
        Recorder& recorder = object.add<Recorder>();
        object.setActive(true);
        return recorder;
    }
    /// The contacts of one frame.
    std::string contacts() {
        // Throws away what was noted before, such as create and enable, so that only the calls of
        // the coming frame are looked at.
        Recorder::take();
        game.runFrames(1);
        std::string result;
        std::istringstream calls(Recorder::take());
        // The calls are split at blanks, so an object whose contacts are read this way must not
        // have a blank in its name. Steps and frames are dropped; what stays keeps its order, with
        // a blank after each call: "a.enter b.enter ".
        for (std::string call; calls >> call;)
            if (call.ends_with("enter") || call.ends_with("stay") || call.ends_with("exit")) result += call + " ";
        return result;
    }
    // Joins the names in the order of the answer, each followed by a blank, so a comparison checks
    // order as well as content.
    static std::string names(const std::vector<Collider*>& colliders) {
        std::string result;
        for (Collider* c : colliders) result += c->object().name + " ";
        return result;
    }
};

TEST_F(PhysicsTest, ContactsEnterStayAndExit) {
    for (bool otherIsTrigger : {false, true}) {
        // Both have radius 1 and stand 1.5 apart, less than the 2 at which they touch, so they
        // overlap from the first step on.
        Recorder &a = ball("a", {0, 0, 0}, true), &b = ball("b", {1.5f, 0, 0}, otherIsTrigger);
        struct Case {
            const char* name;
            std::function<void()> act;
            const char* calls;
        };
        // Each row starts from what the row before left behind. At x = 5 the balls are apart, at x
        // = 1 they overlap again.
        for (Case c : std::vector<Case>{
                 {"what stood inside already", [] {}, "a.enter b.enter "},
                 {"stay", [] {}, "a.stay b.stay "},
                 {"a disabled component still gets them", [&] { b.setEnabled(false); }, "a.stay b.stay "},
                 {"moved away", [&] { b.transform().setPosition({5, 0, 0}); }, "a.exit b.exit "},
                 {"moved back", [&] { b.transform().setPosition({1, 0, 0}); }, "a.enter b.enter "},
                 {"nobody gets an exit for what was switched off", [&] { b.object().setActive(false); }, ""},
                 {"on again", [&] { b.object().setActive(true); }, "a.enter b.enter "},
                 {"off and on between two steps",
                  [&] {
                      // No step lies between off and on, yet the contact must start afresh with an
                      // enter: it may neither go on as a stay nor report an exit.
                      b.object().setActive(false);
                      b.object().setActive(true);
                  },
                  "a.enter b.enter "},
                 {"nor for what died", [&] { b.object().destroy(); }, ""},
             }) {
            c.act();
            EXPECT_EQ(contacts(), c.calls) << c.name;
        }
        // The last row has destroyed b, so with a gone as well the next round can use both names
        // again.
        a.object().destroy();
    }
}

TEST_F(PhysicsTest, ABodyHearsForItsPartsWhichDoNotTouchEachOther) {
    for (bool kinematic : {true, false}) {
        Recorder& ship = ball("ship", {});
        ship.object().add<RigidBody>().kinematic = kinematic;
        // The body is switched off and on before its first step, so all that follows must also
        // hold for a body that has come back.
        ship.get<RigidBody>()->setEnabled(false);
        ship.get<RigidBody>()->setEnabled(true);
        SceneObject& nose = game.scene().create("nose", {.position = {0, 0, 1.5f}, .parent = &ship.object()});
        nose.add<SphereCollider>();
        // The shield has the same middle as the ship's ball and so overlaps it. No contact may
        // come of it, because both belong to one body.
        SceneObject& shield = game.scene().create("shield", {.parent = &ship.object()});
        shield.add<SphereCollider>().isTrigger = true;
        EXPECT_EQ(contacts(), "");
        // The ship's own ball ends at z = 1 and this one begins at 1.9, so they do not touch. The
        // nose at 1.5 does, and since it has no recorder, the enter must arrive at the ship that
        // carries the body.
        Recorder& mine = ball("mine", {0, 0, 2.9f}, true);
        EXPECT_EQ(contacts(), "ship.enter mine.enter ");
        mine.object().destroy();
        // In the first round both bodies are kinematic, and the contact must be reported all the
        // same.
        Recorder& other = ball("other", {0, 0, 2.9f});
        other.object().add<RigidBody>().kinematic = true;
        other.object().setActive(false);
        other.object().setActive(true);
        EXPECT_EQ(contacts(), "ship.enter other.enter ") << "two ships";
        ship.object().destroy();
        other.object().destroy();
        game.runFrames(1);
    }
}

TEST_F(PhysicsTest, BodiesMoveCollideAndKeepLockedAxes) {
    // The middle of b is half a unit higher, so the hit is slanted: it pushes b along x and up,
    // and a down. With b locked in height, only a may leave its height.
    Recorder &a = ball("a", {-3, 0, 0}), &b = ball("b", {0, 0.5f, 0});
    auto& bodyA = a.object().add<RigidBody>();
    auto& bodyB = b.object().add<RigidBody>();
    // 1 leaves an axis free and 0 locks it, here y. Switching the body off and on afterwards
    // checks that the lock is kept.
    bodyB.freeMovement = {1, 0, 1};
    bodyB.setEnabled(false);
    bodyB.setEnabled(true);
    a.object().setActive(false);
    // The velocity is given while the object is switched off and must still be there when it is
    // switched on.
    bodyA.setVelocity({6, 0, 0});
    a.object().setActive(true);
    game.runFrames(60);
    EXPECT_GT(b.transform().position().x, 1);
    EXPECT_EQ(b.transform().position().y, 0.5f);
    EXPECT_LT(bodyA.velocity().x, 5);
    EXPECT_LT(a.transform().position().y, 0);
}

TEST_F(PhysicsTest, AFixedWallHoldsWhatFliesAgainstIt) {
    // The wall has a collider but no body. With radius 1 on both sides the ship must stop with its
    // middle at 6 - 2 = 4; unhindered it would get to 8 in 60 frames.
    Recorder &ship = ball("ship", {}), &wall = ball("wall", {6, 0, 0});
    ship.object().add<RigidBody>().setVelocity({8, 0, 0});
    game.runFrames(60);
    EXPECT_LT(ship.transform().position().x, 4.1f);
    // Moving the transform must move the shape too. The ship starts again from about 4, so it
    // passes 7 only if nothing was left at the old place.
    wall.transform().setPosition({100, 0, 0});
    // The speed is set anew because the first flight ended at the wall.
    ship.get<RigidBody>()->setVelocity({8, 0, 0});
    game.runFrames(60);
    EXPECT_GT(ship.transform().position().x, 7) << "the wall was moved away";
}

TEST_F(PhysicsTest, AKinematicBodyPushesWhatIsInItsWay) {
    Recorder& ship = ball("ship", {});
    ship.object().setActive(false);
    ship.object().add<RigidBody>().kinematic = true;
    ship.object().setActive(true);
    // The ship is moved by its transform, 0.1 in each step, which makes 6 units in 60 frames, or 6
    // units per second.
    ship.inStep = [&] { ship.transform().move({0.1f, 0, 0}); };
    RigidBody& rock = ball("rock", {3, 0, 0}).object().add<RigidBody>();
    game.runFrames(60);
    EXPECT_NEAR(ship.transform().position().x, 6, 1e-3) << "nothing stops it";
    // The ship ends at 6 and the two radii add 2, so a rock that was pushed and not passed through
    // is at 8 or beyond; 0.1 is left as tolerance.
    EXPECT_GT(rock.transform().position().x, 7.9f);
    EXPECT_GT(rock.velocity().x, 5);
}

TEST_F(PhysicsTest, PushesCountOnceOrForAStepAndWithOrWithoutTheMass) {
    struct Case {
        const char* name;
        std::function<void(RigidBody&)> act;
        Vector3 velocity, spin;
    };
    // A solid ball has the inertia 2/5 · mass · radius².
    auto inertia = 0.4f * 2;  // of a ball of radius 1 and mass 2
    // With mass 2, an impulse of 6 gives a speed of 3, and a force over one step 6 / 2 / 60 =
    // 0.05. Speed and acceleration leave out the mass: 6, and 6 / 60 = 0.1. Spin is compared in
    // degrees per second: a twist of 1 gives 1 / 0.8 = 1.25 radians, about 71.6 degrees, and one
    // of 350 is cut to 400 degrees. The blast of 8 reaches 2 units; at distance 1 half of it is
    // left, and 4 / 2 = 2.
    for (const Case& c : std::vector<Case>{
             {"impulse", [](auto& b) { b.push({6, 0, 0}); }, {3, 0, 0}, {}},
             {"force", [](auto& b) { b.push({6, 0, 0}, Push::Force); }, {0.05f, 0, 0}, {}},
             {"speed", [](auto& b) { b.push({6, 0, 0}, Push::Speed); }, {6, 0, 0}, {}},
             {"acceleration", [](auto& b) { b.push({6, 0, 0}, Push::Acceleration); }, {0.1f, 0, 0}, {}},
             {"torque", [](auto& b) { b.twist({0, 1, 0}); }, {}, {0, glm::degrees(1 / inertia), 0}},
             {"around its own axis",
              [](auto& b) { b.twist(b.transform().rotation() * Vector3{0, 0, 90}, Push::Speed); },
              {},
              {90, 0, 0}},
             {"at most so fast", [](auto& b) { b.twist({0, 350, 0}); }, {}, {0, 400, 0}},
             {"half way from a blast",
              [](auto& b) { b.blast(8, b.transform().position() - rightward, 2); },
              {2, 0, 0},
              {}},
             {"too far from it", [](auto& b) { b.blast(8, {0, 0, 50}, 2); }, {}, {}},
             {"held by its drag",
              [](auto& b) {
                  // 999 / 60 is far more than 1, so drag must stop at taking the whole speed;
                  // going on would throw the body backwards.
                  b.drag = b.angularDrag = 999;
                  b.push({6, 0, 0});
                  b.twist({0, 1, 0});
              },
              {},
              {}},
             {"slowed by it",
              [](auto& b) {
                  // One step takes 6 / 60 = 0.1 of the speed, so 3 becomes 2.7.
                  b.drag = 6;
                  b.push({6, 0, 0});
              },
              {2.7f, 0, 0},
              {}},
             {"on a locked axis",
              [](auto& b) {
                  // The push would give {3, 1, 0}; the locked x drops out and y stays as it is.
                  b.freeMovement = {0, 1, 1};
                  b.push({6, 2, 0});
              },
              {0, 1, 0},
              {}},
             {"kinematic",
              [](auto& b) {
                  b.kinematic = true;
                  b.push({6, 0, 0});
              },
              {},
              {}},
         }) {
        RigidBody& body = ball("body", {}).object().add<RigidBody>();
        // Turned by a quarter, the body's own axes differ from those of the world, so a push or
        // spin taken in the wrong frame shows. Its own z axis now lies along the world's x, which
        // is why the twist around it expects {90, 0, 0}.
        body.transform().setRotation(fromAngles({0, 90, 0}));
        body.mass = 2;
        // One frame lets the body settle in the world with its mass; after the push exactly one
        // more may pass, because force, acceleration and drag are worked out for a single step.
        game.runFrames(1);
        c.act(body);
        game.runFrames(1);
        EXPECT_LT(distance(body.velocity(), c.velocity), 1e-3f) << c.name << " " << body.velocity().x;
        EXPECT_LT(distance(body.angularVelocity(), c.spin), 0.5f) << c.name << " " << body.angularVelocity().y;
        // The body started at the origin and must already have moved with the new velocity in that
        // step: 3 / 60 = 0.05 for the impulse.
        EXPECT_LT(distance(body.transform().position(), c.velocity / 60.f), 1e-3f) << c.name;
        // A blast from the body's own middle has no direction to push in. Some direction must be
        // chosen, and the result must stay a number, since the comparisons below fail for NaN. The
        // highest speed is 6 from before plus 5, which is below 12.
        body.blast(5, body.transform().position(), 1, Push::Speed);
        if (!body.kinematic) EXPECT_GT(length(body.velocity()), 0) << "from its own middle it flies anywhere";
        EXPECT_LT(length(body.velocity()), 12);
        body.object().destroy();
    }
}

/// Two balls of radius 1, two units apart but for a hair, and what the game changes while they are there.
TEST_F(PhysicsTest, EverythingCanChangeWhileItIsInTheWorld) {
    // The gap is 0.1, as the radii add up to 2, so small changes of size decide whether they
    // touch.
    Recorder &a = ball("a", {}, true), &b = ball("b", {2.1f, 0, 0}, false, 8);
    auto& body = b.object().add<RigidBody>();
    body.kinematic = true;
    SceneObject& carrier = game.scene().create("carrier", {.position = {0, 50, 0}});
    carrier.add<RigidBody>().kinematic = true;
    SphereCollider& shape = *b.get<SphereCollider>();
    // Only the layer of b changes, while a stays in layer 0: against the background layer the pair
    // must let go, against the enemy layer it must meet again.
    int enemy = layerNumber("EnemyShip"), background = layerNumber("Background");
    struct Case {
        const char* name;
        std::function<void()> act;
        const char* calls;
    };
    // Each row changes the state the row before left. Radius 1.5 reaches 2.5 and scale 2 reaches
    // 3, both beyond the distance of 2.1. Turning into a trigger starts the contact again without
    // an exit, while turning dynamic lets it go on.
    for (const Case& c : std::vector<Case>{
             {"as it was", [] {}, ""},
             {"larger", [&] { shape.radius = 1.5f; }, "a.enter b.enter "},
             {"smaller", [&] { shape.radius = 1; }, "a.exit b.exit "},
             {"its object is scaled", [&] { b.transform().setLocalScale({2, 2, 2}); }, "a.enter b.enter "},
             {"another layer", [&] { b.object().layer = background; }, "a.exit b.exit "},
             {"and back", [&] { b.object().layer = enemy; }, "a.enter b.enter "},
             {"a trigger now", [&] { shape.isTrigger = true; }, "a.enter b.enter "},
             {"dynamic now", [&] { body.kinematic = false; }, "a.stay b.stay "},
             {"switched off", [&] { shape.setEnabled(false); }, ""},
             {"and on", [&] { shape.setEnabled(true); }, "a.enter b.enter "},
             {"both on one body",
              [&] {
                  // Without a body of its own, b belongs to the carrier's body just as a does, and
                  // parts of one body do not touch, so the contact ends.
                  body.destroy();
                  a.object().setParent(&carrier);
                  b.object().setParent(&carrier);
              },
              "a.exit b.exit "},
             {"carried away, and one let go",
              [&] {
                  // Both come along with the carrier and keep their distance. Then b is let go, so
                  // the two no longer share a body and meet again.
                  carrier.transform.setPosition({});
                  b.object().setParent(nullptr);
              },
              "a.enter b.enter "},
         }) {
        c.act();
        EXPECT_EQ(contacts(), c.calls) << c.name;
    }
}

TEST_F(PhysicsTest, ABodyTakesItsMovingPartsAlongAndIsCarriedByOthers) {
    SceneObject& carrier = game.scene().create("carrier");
    Recorder& ship = ball("ship", {10, 0, 0});
    ship.object().add<RigidBody>();
    SceneObject& arm = game.scene().create("arm", {.position = {0, 3, 0}, .parent = &ship.object()});
    arm.add<SphereCollider>();
    // A dynamic body below a parent without a body: it must follow when the parent is moved,
    // although it moves by itself otherwise.
    ship.object().setParent(&carrier);
    game.runFrames(1);
    // Both changes fall between two frames: the arm moves within the ship and the ship is moved by
    // its carrier. Together they bring the arm to {10, 6, 5}.
    arm.transform.setLocalPosition({0, 6, 0});
    carrier.transform.setPosition({0, 0, 5});
    game.runFrames(1);
    EXPECT_EQ(ship.transform().position(), (Vector3{10, 0, 5}));
    EXPECT_EQ(names(game.physics.overlap({10, 6, 5}, 0.1f)), "arm ");
    EXPECT_TRUE(game.physics.ray({10, 6, 0}, forward, 20)) << "its shape has followed";
    // At the arm's former height nothing may be left; the ship's own ball only reaches up to y =
    // 1.
    EXPECT_FALSE(game.physics.ray({10, 3, 0}, forward, 20));
}

TEST_F(PhysicsTest, ContactsTellWhereAndHowFastTheyMet) {
    struct Witness : Component {
        // Keeps one entry for each enter, so the comparison below also shows that the contact
        // started just once in the four frames.
        std::vector<std::string> seen;
        Vector3 point, normal, velocity;
        void onContactEnter(const Contact& c) override {
            seen.push_back(c.own.object().name + " " + c.other.object().name);
            point = c.point;
            normal = c.normal;
            velocity = c.velocity;
        }
    };
    // The gap of 0.5 closes by 0.2 from the rock and 0.1 from the ship in each step, so they meet
    // within the four frames.
    Recorder &rock = ball("rock", {}), &ship = ball("ship", {2.5f, 0, 0});
    rock.object().add<RigidBody>().setVelocity({12, 0, 0});
    ship.object().add<RigidBody>().kinematic = true;
    ship.inStep = [&] { ship.transform().move({-0.1f, 0, 0}); };
    auto &atRock = rock.object().add<Witness>(), &atShip = ship.object().add<Witness>();
    game.runFrames(4);
    EXPECT_EQ(atRock.seen, std::vector<std::string>{"rock ship"});
    EXPECT_EQ(atShip.seen, std::vector<std::string>{"ship rock"});
    // The velocity is that of the other as seen from oneself, before the collision changes it: -6
    // - 12 = -18 for the rock, and the opposite for the ship.
    EXPECT_LT(distance(atRock.velocity, {-18, 0, 0}), 0.01f);
    EXPECT_LT(distance(atShip.velocity, {18, 0, 0}), 0.01f);
    // The normal points from the other towards oneself; the ship is on the right, so the rock gets
    // one to the left.
    EXPECT_LT(distance(atRock.normal, {-1, 0, 0}), 0.01f);
    EXPECT_NEAR(atRock.point.x, rock.transform().position().x + 1, 0.5f);
    // A kinematic body's velocity comes from how it was moved: -0.1 · 60 = -6.
    EXPECT_NEAR(ship.get<RigidBody>()->velocity().x, -6, 0.01f);
}

TEST_F(PhysicsTest, ShapesCanAskForWhatTheyTouchNowAndOnTheirWay) {
    // Each ball is placed for one shape: the box reaches 2.5 along x and this ball begins at 2.4;
    // the capsule reaches at least 7.5 along z and the next one begins at 7.
    ball("beside", {3.4f, 0, 0});
    ball("ahead", {0, 0, 8});
    ball("above", {0, 4, 0});
    ball("trigger", {0, 0, 3}, true);
    SceneObject& asker = game.scene().create("asker");
    auto& box = asker.add<BoxCollider>();
    box.size = {5, 1, 1};
    auto& capsule = asker.add<CapsuleCollider>();
    capsule.radius = 0.5f;
    capsule.length = 15;
    // A shape that is switched off can still be used to ask, and it does not turn up in the
    // answers itself.
    for (Collider* shape : {static_cast<Collider*>(&box), static_cast<Collider*>(&capsule)}) shape->setEnabled(false);
    game.runFrames(1);
    Physics& physics = game.physics;
    EXPECT_EQ(names(physics.overlap(box)), "beside ");
    EXPECT_EQ(names(physics.overlap(capsule)), "ahead ");
    EXPECT_EQ(names(physics.overlap(capsule, {.triggers = true})), "trigger ahead ");
    // Marks with "!" what the shape touches before it has moved at all, which has the distance 0.
    auto swept = [&](const Collider& shape, Vector3 way) {
        std::string result;
        for (const Hit& hit : physics.sweep(shape, way, 20))
            result += hit.collider->object().name + (hit.distance == 0 ? "! " : " ");
        return result;
    };
    EXPECT_EQ(swept(box, forward), "beside! ahead ");
    EXPECT_EQ(swept(capsule, upward), "ahead! above ");
    // The long side of the box now points up and ends at 2.5. It no longer reaches the ball beside
    // it, nor yet the one above, which begins at 3, but an upward sweep does.
    asker.transform.setRotation(fromAngles({0, 0, 90}));
    EXPECT_EQ(names(physics.overlap(box)), "") << "turned away";
    EXPECT_EQ(swept(box, upward), "above ");
}

TEST_F(PhysicsTest, RaysAskAllOrOne) {
    // The first ball encloses the start of the ray and must not be reported. The others are
    // created with the farther one first, so the answer has to be sorted.
    for (auto [name, z] : {std::pair("inside", 0.5f), {"far", 9}, {"near", 4}}) ball(name, {0, 0, z});
    std::string met;
    for (const Hit& hit : game.physics.rayThrough({}, forward, 20)) met += hit.collider->object().name + " ";
    EXPECT_EQ(met, "near far ");
    Collider& far = *game.scene().find("far")->get<Collider>();
    // The collider itself can still be asked, though it is switched off. It spans z from 8 to 10,
    // so the ray meets it after 8 and a ray of length 7 falls short.
    far.setEnabled(false);
    auto hit = far.ray({}, forward, 20);
    ASSERT_TRUE(hit) << "also while it is switched off";
    EXPECT_NEAR(hit->distance, 8, 0.01f);
    EXPECT_LT(distance(hit->normal, -forward), 0.01f);
    EXPECT_FALSE(far.ray({0, 0, 9.5f}, forward, 20)) << "from inside";
    EXPECT_FALSE(far.ray({}, forward, 7));
    EXPECT_TRUE(far.contains({0, 0.9f, 9}));
    EXPECT_FALSE(far.contains({0, 1.1f, 9}));
    EXPECT_LT(distance(far.bounds().lowest, {-1, -1, 8}) + distance(far.bounds().highest, {1, 1, 10}), 1e-4f);
}

TEST_F(PhysicsTest, AHullHoldsAllOfItsModelAndNotItsWholeBox) {
    for (const char* model : {"player_orca", "friendly_barge", "enemy_peregrine_pmc"}) {
        auto& hull = game.scene().create(model).add<ConvexCollider>();
        hull.model = model;
        const Model& shape = game.models.get(model);
        float farthestOutside = 0;
        for (const Model::Node& node : shape.nodes)
            for (size_t i = node.first; i < node.first + node.count; ++i) {
                // Vertices are stored per node, so each is brought into the space of the whole
                // model first. The hull's object stands unturned at the origin, which lets model
                // and world positions be compared directly.
                const Vector3 corner = node.inModel.toWorld(shape.vertices[shape.indices[i]].position);
                // For a point inside, the closest point is the point itself and the distance 0, so
                // only corners sticking out of the hull count.
                farthestOutside = std::max(farthestOutside, distance(hull.closestPoint(corner), corner));
            }
        EXPECT_LT(farthestOutside, 0.01f * length(shape.bounds.size())) << model;
        // A plain box around the model would pass the check above; this one fails for it.
        EXPECT_FALSE(hull.contains(shape.bounds.highest)) << model << ": the corner of its box is empty";
    }
}

TEST_F(PhysicsTest, QueriesFindTheNearestFirst) {
    ball("far", {0, 0, 8});
    ball("near", {0, 0, 4});
    ball("start", {0, 0, 0.5f});
    ball("trigger", {0, 0, 2}, true);
    ball("layer3", {0, 0, 6}, false, 3);
    // No frame has run since the balls were created: the queries must find them at once.
    Physics& physics = game.physics;

    EXPECT_EQ(names(physics.overlap({}, 5, {.layers = 0})), "start near ");
    EXPECT_EQ(names(physics.overlap({}, 10)), "start near layer3 far ");
    EXPECT_EQ(names(physics.overlap({}, 10, {.triggers = true})), "start trigger near layer3 far ");
    // The start lies inside the trigger, which is left out by default, and beyond the ball at 0.5,
    // which ends at 1.5. The next surface is at 3, hence distance 1.
    auto hit = physics.ray({0, 0, 2}, {0, 0, 1}, 20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider->object().name, "near");
    EXPECT_NEAR(hit->distance, 1, 0.01);
    EXPECT_FALSE(physics.ray({0, 0, 2}, {0, 0, 1}, 20, {.layers = 5}));

    // The point is inside the ball of layer 3, which is filtered out. Of the others, one surface
    // is at 5, or 0.9 away, and the next at 7, beyond the radius of 1.
    hit = physics.closest({0, 0, 5.9f}, 1, {.layers = 0});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider->object().name, "near");
    EXPECT_NEAR(hit->distance, 0.9, 1e-4);
    EXPECT_NEAR(hit->point.z, 5, 1e-4);

    std::string swept;
    for (const Hit& h : physics.sweep({}, 0.5f, {0, 0, 1}, INFINITY))
        swept += h.collider->object().name + (h.distance == 0 ? "! " : " ");
    EXPECT_EQ(swept, "start! near layer3 far ");

    game.scene().find("far")->transform.setPosition({50, 0, 0});
    // Takes over the moved transform without running a frame. The destroy further down needs no
    // such call.
    physics.catchUp();
    EXPECT_EQ(names(physics.overlap({50, 0, 0}, 1)), "far ");
    game.scene().find("far")->destroy();
    EXPECT_EQ(names(physics.overlap({50, 0, 0}, 1)), "") << "gone at once";
}

TEST_F(PhysicsTest, ClosestPointsFollowTheShape) {
    SceneObject& object = game.scene().create("o", {.position = {10, 0, 0}});
    object.transform.setLocalScale({2, 2, 2});
    auto& box = object.add<BoxCollider>();
    auto& capsule = object.add<CapsuleCollider>();
    auto& hull = object.add<ConvexCollider>();
    // The eight corners of a unit cube; at scale 2 it reaches 1 to each side, just like the box.
    for (float x : {-0.5f, 0.5f})
        for (float y : {-0.5f, 0.5f})
            for (float z : {-0.5f, 0.5f}) hull.points.push_back({x, y, z});
    struct Case {
        const Collider& collider;
        Vector3 from, closest;
    };
    // A point inside is its own closest point; one outside is brought to the surface.
    for (Case c : {Case{box, {0, 0, 0}, {9, 0, 0}},
                   {box, {10, 0.5f, 0}, {10, 0.5f, 0}},
                   {capsule, {10, 0, 9}, {10, 0, 2}},
                   {hull, {0, 0, 0}, {9, 0, 0}},
                   {hull, {10, 0.5f, 0}, {10, 0.5f, 0}}})
        EXPECT_LT(distance(c.collider.closestPoint(c.from), c.closest), 0.05f);
    object.transform.setRotation(aroundAxis(upward, 90));
    // The signs of the direction choose the corner, and the small parts in y and z are there to
    // make it a single one.
    EXPECT_LT(distance(box.farthest({-1, 0.1f, -0.1f}), {9, 1, -1}), 0.05f);
    // The capsule lies along its own z axis, which the turn has laid along x.
    EXPECT_LT(distance(capsule.farthest(rightward), {12, 0, 0}), 0.05f);
}

/// A box, as a hull with more points than corners and as a flat one, must answer as the box itself does.
TEST_F(PhysicsTest, AHullAnswersAsTheShapeThatItEncloses) {
    Random::seed(3);
    for (Vector3 size : {Vector3{4, 2, 10}, Vector3{4, 0, 10}}) {
        SceneObject& object = game.scene().create("o", {.position = {3, 1, 2}, .rotation = fromAngles({20, 50, 10})});
        auto& box = object.add<BoxCollider>();
        box.size = size;
        auto& hull = object.add<ConvexCollider>();
        // Counts through a 3 × 3 × 3 grid from -1 to 1 on each axis, scaled to half the size; i =
        // 14 gives {1, 0, 0}. So there are points on edges, on faces and in the middle, and in the
        // flat box each one comes three times.
        for (int i = 0; i < 27; ++i) hull.points.push_back(Vector3(i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1) * size / 2.f);
        int hits = 0;
        for (int i = 0; i < 300; ++i) {
            // Aiming at a point near the origin gives a good share of hits. The direction is not
            // of length 1, yet 15 and the distances are meant in world units.
            Vector3 from = Random::inSphere(12), way = Random::inSphere(6) - from;
            EXPECT_LT(distance(hull.closestPoint(from), box.closestPoint(from)), 0.03f);
            auto expected = box.ray(from, way, 15), found = hull.ray(from, way, 15);
            // Ends the test on a mismatch, so that both results may be read below.
            ASSERT_EQ(found.has_value(), expected.has_value()) << i;
            if (!found) continue;
            EXPECT_NEAR(found->distance, expected->distance, 0.05f);
            ++hits;
        }
        // Makes sure that the two do not merely agree in missing.
        EXPECT_GT(hits, 40);
    }
}

/// The answers come from a sorted row: nobody may be lost from it, however all move, come and go.
TEST_F(PhysicsTest, InACrowdQueriesFindWhatAskingEachOneFinds) {
    Random::seed(4);
    for (int frame = 0; frame < 40; ++frame) {
        // Moves everybody and removes about one in twenty, so that the row's order and its members
        // both change before the next step.
        for (Collider* collider : game.scene().all<Collider>()) {
            collider->transform().move(Random::inSphere(6));
            if (Random::chance(0.05f)) collider->object().destroy();
        }
        game.runFrames(1);
        // In the frame numbered 3 the balls are scaled by 25 instead of at most 4; such wide ones
        // reach across many others in the row.
        for (int i = 0; i < 5; ++i)
            ball("ball", Random::inSphere(30), true)
                .object()
                .transform.setLocalScale(Vector3(frame == 3 ? 25 : Random::real(0.5f, 4)));
        // Takes turns between the two ways of bringing the physics up to date, so both have to
        // leave a complete row.
        if (frame % 2) game.runFrames(1);
        else game.physics.catchUp();
        // Comes after the update, so the queries must also find what has only just been added.
        ball("newcomer", Random::inSphere(5), true);

        Vector3 from = Random::inSphere(20), way = Random::onSphere(1);
        size_t near = 0, crossed = 0, swept = 0;
        for (SphereCollider* ball : game.scene().all<SphereCollider>()) {
            Vector3 middle = ball->transform().position();
            // One axis is enough, as the balls are scaled evenly.
            float radius = ball->radius * ball->transform().scale().x;
            // Distance from the ball's middle to the nearest point of the path. The clamp keeps
            // that point between start and end: for a ball 30 ahead, it is the end at 25.
            float beside = distance(middle, from + way * std::clamp(dot(middle - from, way), 0.f, 25.f));
            near += distance(middle, from) <= radius + 12;
            // A ray does not report a ball it starts in, so those are taken out; the sweep below
            // does count what it touches at its start.
            crossed += beside <= radius && distance(middle, from) > radius;
            swept += beside <= radius + 3;
        }
        EXPECT_EQ(game.physics.overlap(from, 12, {.triggers = true}).size(), near);
        EXPECT_EQ(game.physics.rayThrough(from, way, 25, {.triggers = true}).size(), crossed);
        EXPECT_EQ(game.physics.sweep(from, 3, way, 25, {.triggers = true}).size(), swept);
    }
}

TEST_F(PhysicsTest, BallsMeetAHullAtItsFacesEdgesAndInside) {
    struct Witness : Component {
        int enters = 0, exits = 0;
        Vector3 normal;
        void onContactEnter(const Contact& c) override {
            ++enters;
            normal = c.normal;
        }
        void onContactExit(const Contact&) override { ++exits; }
    };
    auto addHull = [&] {
        // A cube turned by a quarter fills the same space, but its own axes differ from the
        // world's, so a normal not turned back would show.
        auto& hull = game.scene().create("hull", {.rotation = fromAngles({0, 90, 0})}).add<ConvexCollider>();
        // The three lowest bits of i choose the signs: i = 5 gives {4, -4, 4}.
        for (int i = 0; i < 8; ++i) hull.points.push_back({i & 1 ? 4 : -4, i & 2 ? 4 : -4, i & 4 ? 4 : -4});
    };
    struct Case {
        Vector3 from, velocity, normal;
        bool isTrigger;
    };
    // Which of the two enters the world first must make no difference, neither to the contact nor
    // to the direction of its normal.
    for (bool hullFirst : {true, false})
        for (Case c : {Case{{7, 1, 0}, {-6, 0, 0}, rightward, false},
                       {{0, 7, -7}, {0, -6, 6}, normalized({0, 1, -1}), false},
                       {{0, 2, 0}, {0, 6, 0}, upward, true}}) {
            if (hullFirst) addHull();
            SceneObject& rock = ball("rock", c.from, c.isTrigger).object();
            if (!hullFirst) addHull();
            rock.add<RigidBody>().setVelocity(c.velocity);
            auto& witness = rock.add<Witness>();
            // One second is enough for each case: the first rock has 2 units to the face at speed
            // 6, and the trigger leaves at y = 4 + 1 after half a second.
            game.runFrames(60);
            EXPECT_GE(witness.enters, 1);
            EXPECT_LT(distance(witness.normal, c.normal), 0.02f);
            // The trigger starts inside and flies out, which gives one exit. The others are held
            // outside: the ball's middle stays about 5 from the hull's middle at the face, and
            // farther at the edge.
            if (c.isTrigger) EXPECT_EQ(witness.exits, 1);
            else EXPECT_GT(dot(rock.transform.position(), c.normal), 4.8f) << "it was stopped";
            // Empties the scene, so no hull or rock of this case is in the way of the next.
            for (SceneObject* object : game.scene().top().children()) object->destroy();
        }
}
