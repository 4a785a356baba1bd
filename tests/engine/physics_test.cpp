#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "recorder.h"

struct PhysicsTest : EngineTest {
    /// A ball of radius 1.
    Recorder& ball(const std::string& name, Vector3 position, bool trigger = false, int layer = 0) {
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
        Recorder::take();
        game.runFrames(1);
        std::string result;
        std::istringstream calls(Recorder::take());
        for (std::string call; calls >> call;)
            if (call.ends_with("enter") || call.ends_with("stay") || call.ends_with("exit")) result += call + " ";
        return result;
    }
    static std::string names(const std::vector<Collider*>& colliders) {
        std::string result;
        for (Collider* c : colliders) result += c->object().name + " ";
        return result;
    }
};

TEST_F(PhysicsTest, ContactsEnterStayAndExit) {
    for (bool otherIsTrigger : {false, true}) {
        Recorder &a = ball("a", {0, 0, 0}, true), &b = ball("b", {1.5f, 0, 0}, otherIsTrigger);
        struct Case {
            const char* name;
            std::function<void()> act;
            const char* calls;
        };
        for (Case c : std::vector<Case>{
                 {"what stood inside already", [] {}, "a.enter b.enter "},
                 {"stay", [] {}, "a.stay b.stay "},
                 {"a disabled component still gets them", [&] { b.setEnabled(false); }, "a.stay b.stay "},
                 {"moved away", [&] { b.transform().setPosition({5, 0, 0}); }, "a.exit b.exit "},
                 {"moved back", [&] { b.transform().setPosition({1, 0, 0}); }, "a.enter b.enter "},
                 {"nobody gets an exit for what was switched off", [&] { b.object().setActive(false); }, ""},
                 {"on again", [&] { b.object().setActive(true); }, "a.enter b.enter "},
                 {"off and on between two steps", [&] { b.object().setActive(false), b.object().setActive(true); }, "a.enter b.enter "},
                 {"nor for what died", [&] { b.object().destroy(); }, ""},
             }) {
            c.act();
            EXPECT_EQ(contacts(), c.calls) << c.name;
        }
        a.object().destroy();
    }
}

TEST_F(PhysicsTest, ABodyHearsForItsPartsWhichDoNotTouchEachOther) {
    for (bool kinematic : {true, false}) {
        Recorder& ship = ball("ship", {});
        ship.object().add<RigidBody>().kinematic = kinematic;
        ship.get<RigidBody>()->setEnabled(false), ship.get<RigidBody>()->setEnabled(true);
        SceneObject& nose = game.scene().create("nose", {.position = {0, 0, 1.5f}, .parent = &ship.object()});
        nose.add<SphereCollider>();
        SceneObject& shield = game.scene().create("shield", {.parent = &ship.object()});
        shield.add<SphereCollider>().isTrigger = true;
        EXPECT_EQ(contacts(), "");
        Recorder& mine = ball("mine", {0, 0, 2.9f}, true);
        EXPECT_EQ(contacts(), "ship.enter mine.enter ");
        mine.object().destroy();
        Recorder& other = ball("other", {0, 0, 2.9f});
        other.object().add<RigidBody>().kinematic = true;
        other.object().setActive(false), other.object().setActive(true);
        EXPECT_EQ(contacts(), "ship.enter other.enter ") << "two ships";
        ship.object().destroy(), other.object().destroy();
        game.runFrames(1);
    }
}

TEST_F(PhysicsTest, BodiesMoveCollideAndKeepLockedAxes) {
    Recorder &a = ball("a", {-3, 0, 0}), &b = ball("b", {0, 0.5f, 0});
    auto& bodyA = a.object().add<RigidBody>();
    auto& bodyB = b.object().add<RigidBody>();
    bodyB.freeMovement = {1, 0, 1};
    bodyB.setEnabled(false), bodyB.setEnabled(true);
    a.object().setActive(false);
    bodyA.setVelocity({6, 0, 0});
    a.object().setActive(true);
    game.runFrames(60);
    EXPECT_GT(b.transform().position().x, 1);
    EXPECT_EQ(b.transform().position().y, 0.5f);
    EXPECT_LT(bodyA.velocity().x, 5);
    EXPECT_LT(a.transform().position().y, 0);
}

TEST_F(PhysicsTest, AFixedWallHoldsWhatFliesAgainstIt) {
    Recorder &ship = ball("ship", {}), &wall = ball("wall", {6, 0, 0});
    ship.object().add<RigidBody>().setVelocity({8, 0, 0});
    game.runFrames(60);
    EXPECT_LT(ship.transform().position().x, 4.1f);
    wall.transform().setPosition({100, 0, 0});
    ship.get<RigidBody>()->setVelocity({8, 0, 0});
    game.runFrames(60);
    EXPECT_GT(ship.transform().position().x, 7) << "the wall was moved away";
}

TEST_F(PhysicsTest, AKinematicBodyPushesWhatIsInItsWay) {
    Recorder& ship = ball("ship", {});
    ship.object().setActive(false);
    ship.object().add<RigidBody>().kinematic = true;
    ship.object().setActive(true);
    ship.inStep = [&] { ship.transform().move({0.1f, 0, 0}); };
    RigidBody& rock = ball("rock", {3, 0, 0}).object().add<RigidBody>();
    game.runFrames(60);
    EXPECT_NEAR(ship.transform().position().x, 6, 1e-3) << "nothing stops it";
    EXPECT_GT(rock.transform().position().x, 7.9f);
    EXPECT_GT(rock.velocity().x, 5);
}

TEST_F(PhysicsTest, QueriesFindInTheOrderThatTheCallerWants) {
    ball("far", {0, 0, 8});
    ball("near", {0, 0, 4});
    ball("start", {0, 0, 0.5f});
    ball("trigger", {0, 0, 2}, true);
    ball("layer3", {0, 0, 6}, false, 3);
    Physics& physics = game.physics;

    EXPECT_EQ(names(physics.overlap({}, 5, {.layers = 0})), "start near ");
    EXPECT_EQ(names(physics.overlap({}, 10)), "start near layer3 far ");
    EXPECT_EQ(names(physics.overlap({}, 10, {.triggers = true})), "start trigger near layer3 far ");
    std::set<std::string> orders;
    for (Number asker = 1; asker <= 50; ++asker) {
        std::string order = names(physics.overlap({}, 10, {.drawnBy = asker}));
        EXPECT_EQ(order, names(physics.overlap({0, 0, 9}, 10, {.drawnBy = asker}))) << "the lot does not depend on the place";
        orders.insert(order);
    }
    EXPECT_GT(orders.size(), 15u) << "of 24: every asker has his own";

    auto hit = physics.ray({0, 0, 2}, {0, 0, 1}, 20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider->object().name, "near");
    EXPECT_NEAR(hit->distance, 1, 0.01);
    EXPECT_FALSE(physics.ray({0, 0, 2}, {0, 0, 1}, 20, {.layers = 5}));

    hit = physics.closest({0, 0, 5.9f}, 1, {.layers = 0});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider->object().name, "near");
    EXPECT_NEAR(hit->distance, 0.9, 1e-4);
    EXPECT_NEAR(hit->point.z, 5, 1e-4);

    std::string swept;
    for (const Hit& h : physics.sweep({}, 0.5f, {0, 0, 1}, 20)) swept += h.collider->object().name + (h.distance == 0 ? "! " : " ");
    EXPECT_EQ(swept, "start! near layer3 far ");

    game.scene().find("far")->transform.setPosition({50, 0, 0});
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
    for (float x : {-0.5f, 0.5f})
        for (float y : {-0.5f, 0.5f})
            for (float z : {-0.5f, 0.5f}) hull.points.push_back({x, y, z});
    struct Case {
        const Collider& collider;
        Vector3 from, closest;
    };
    for (Case c : {Case{box, {0, 0, 0}, {9, 0, 0}},
                   {box, {10, 0.5f, 0}, {10, 0.5f, 0}},
                   {capsule, {10, 0, 9}, {10, 0, 2}},
                   {hull, {0, 0, 0}, {9, 0, 0}},
                   {hull, {10, 0.5f, 0}, {10, 0.5f, 0}}})
        EXPECT_LT(distance(c.collider.closestPoint(c.from), c.closest), 0.05f);
}
