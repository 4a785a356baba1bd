/*
 * Drives whole scenes through the engine and checks the life of objects and components: the order
 * of hooks, destruction, look-ups, parents, scene changes, copies, templates and failures inside
 * hooks. Recorder components note each hook in one shared static string, which a test empties with
 * take() before the part it cares about. Test code runs between frames or inside hooks through
 * callables such as inStep and atEnd. Several effects only show once runFrames has run, so the
 * position of that call among the others is part of what is tested.
 */
#include "engine/base/trace.h"
#include "engine/physics/layers.h"
#include "engine/scene/object_paths.h"
#include "engine/sound/sound_player.h"
#include "recorder.h"

// Templates name component classes as text, so the class has to be registered before "Recorder" in
// the JSON can be resolved.
static const RegisterComponent<Recorder> registered;

// Paths start at the object that holds the component: "b" is the child, ".." the parent and "" the
// object itself. The two Recorders thus point at each other.
static constexpr const char* pair = R"({ "components": { "Recorder": { "other": "b", "marks": { "all": ["", "b"] } } },
                                         "children": { "b": { "components": { "Recorder": { "value": 7, "other": ".." } } } } })";

/// What happens to "a" with its child "b", made from a template, and which calls follow.
struct OrderCase {
    const char* name;
    std::function<void(Engine&, Handle<SceneObject> a)> act;
    const char* calls;
};

class CallbackOrder : public EngineTest, public testing::WithParamInterface<OrderCase> {};

// The object starts inactive, so no hook has run when the case begins; the first check proves
// that, and whatever is recorded afterwards comes from the case's own action.
TEST_P(CallbackOrder, IsAsPromised) {
    game.templates.add("a", pair);
    SceneObject& a = game.scene().instantiate("a", {.active = false});
    EXPECT_EQ(Recorder::take(), "");
    GetParam().act(game, a);
    EXPECT_EQ(Recorder::take(), GetParam().calls);
}

static void run(Engine& game) { game.runFrames(1); }
// Brings the pair past its first frame and throws away the calls up to there, so that a case sees
// only what follows.
static void live(Engine& game, SceneObject& a) {
    a.setActive(true);
    run(game);
    Recorder::take();
}

INSTANTIATE_TEST_SUITE_P(Table, CallbackOrder,
                         testing::ValuesIn(std::vector<OrderCase>{
                             {"Inactive", [](auto& game, auto) { run(game); }, ""},
                             {"Activated", [](auto&, auto a) { a->setActive(true); },
                              "a.create b.create a.enable b.enable"},
                             {"FirstFrame",
                              [](auto& game, auto a) {
                                  a->setActive(true);
                                  Recorder::take();
                                  run(game);
                              },
                              "a.start b.start a.step b.step a.frame b.frame a.late b.late"},
                             {"SecondFrame",
                              [](auto& game, auto a) {
                                  live(game, *a);
                                  run(game);
                              },
                              "a.step b.step a.frame b.frame a.late b.late"},
                             {"ChildInactive",
                              [](auto&, auto a) {
                                  // The child is switched off while its parent is still inactive,
                                  // so activating the parent passes it by: it is not even created.
                                  a->at("b")->setActive(false);
                                  a->setActive(true);
                              },
                              "a.create a.enable"},
                             {"Deactivated",
                              [](auto& game, auto a) {
                                  live(game, *a);
                                  a->setActive(false);
                                  run(game);
                              },
                              "a.disable b.disable"},
                             {"Reactivated",
                              [](auto& game, auto a) {
                                  live(game, *a);
                                  a->setActive(false);
                                  Recorder::take();
                                  a->setActive(true);
                                  run(game);
                              },
                              "a.enable b.enable a.step b.step a.frame b.frame a.late b.late"},
                             {"CreatedDisabled",
                              [](auto& game, auto a) {
                                  // Being disabled holds back enable, start and the frame hooks,
                                  // but not create, which depends on the object being active.
                                  a->template get<Recorder>()->setEnabled(false);
                                  // The child has never been active, so it leaves without a single
                                  // hook and only calls of "a" remain in the result.
                                  a->at("b")->destroy();
                                  a->setActive(true);
                                  run(game);
                              },
                              "a.create"},
                             {"EnabledLater",
                              [](auto& game, auto a) {
                                  a->template get<Recorder>()->setEnabled(false);
                                  a->at("b")->destroy();
                                  a->setActive(true);
                                  a->template get<Recorder>()->setEnabled(true);
                                  run(game);
                              },
                              "a.create a.enable a.start a.step a.frame a.late"},
                             {"DestroyedTwice",
                              [](auto& game, auto a) {
                                  // The handle is empty after the first destroy, so the second
                                  // call needs a plain reference. The object itself stays in
                                  // memory until the next frame.
                                  SceneObject& o = *a;
                                  live(game, o);
                                  o.destroy();
                                  o.destroy();
                                  // Replaces what was noted so far with a mark. The expected hooks
                                  // all stand after it and once each, so they run in the next
                                  // frame and the second destroy adds nothing.
                                  Recorder::calls = "-";
                                  run(game);
                              },
                              "- a.disable b.disable a.destroy b.destroy"},
                             {"DestroyedBeforeStart",
                              [](auto& game, auto a) {
                                  // An object that was created but never reached a frame gets no
                                  // start, yet disable and destroy still pair up with its enable
                                  // and create.
                                  a->setActive(true);
                                  a->destroy();
                                  run(game);
                              },
                              "a.create b.create a.enable b.enable a.disable b.disable a.destroy b.destroy"},
                             {"NeverAlive",
                              [](auto& game, auto a) {
                                  a->destroy();
                                  run(game);
                              },
                              ""},
                             {"Unloaded",
                              [](auto& game, auto a) {
                                  live(game, *a);
                                  // Unlike destroy, unloading calls its hooks at once, without a
                                  // frame in between, and ends in unload instead of destroy.
                                  game.scene().unload();
                              },
                              "a.disable b.disable a.unload b.unload"},
                         }),
                         [](auto& info) { return std::string(info.param.name); });

TEST_F(EngineTest, WhatAStepMakesStartsBeforeTheNextStep) {
    Recorder& a = add("a");
    // At double speed one frame holds two steps, which is what puts a step after the one that
    // makes "b".
    game.clock.normalScale = 2;
    a.inStep = [&] {
        add("b");
        // Clears itself so that the second step of the frame does not add another "b".
        a.inStep = {};
    };
    Recorder::take();
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(), "a.start a.step b.create b.enable b.start a.step b.step a.frame b.frame a.late b.late");
}

TEST_F(EngineTest, DestroyedMeansGoneAtOnceForAllButItself) {
    Recorder& a = add("a");
    Recorder& b = add("b", {.parent = &a.object()});
    Recorder& below = add("c", {.parent = &b.object()});
    Handle<Recorder> handle = b;
    Handle<SceneObject> object = b.object();
    // Kept as a copy, because the component no longer exists when the number is compared at the
    // end.
    Number number = b.number();
    below.value = 5;
    b.other = below;
    int seen = 0;
    // The sum is 5 from the component below, plus 1 for finding "c", plus the component's own
    // number minus itself: 6. The search in the children begins with the object itself, or the
    // numbers would not cancel out.
    b.atEnd = [&] {
        seen = b.other->value + b.object().getInChildren<Recorder>()->number() +
               (b.object().at("c") == &below.object()) - b.number();
    };
    b.object().destroy();
    EXPECT_FALSE(handle || object);
    EXPECT_TRUE(a.object().children().empty());
    EXPECT_FALSE(a.object().at("b"));
    // Even a search that includes inactive objects finds just "a": what is waiting for its last
    // hook no longer counts, nor does what hangs below it.
    EXPECT_EQ(game.scene().all<Recorder>(Which::All).size(), 1u);
    EXPECT_THROW(handle->note("x"), GoneError);
    game.runFrames(1);
    EXPECT_EQ(seen, 6) << "in its last hook it still sees itself and what is below it";
    Recorder& newcomer = add("d");  // may stand in the same memory
    // A handle must tell the old component from a new one at the same address, so comparing
    // addresses alone would not do. Numbers keep growing and are not taken over by the newcomer.
    EXPECT_FALSE(handle);
    EXPECT_EQ(newcomer.value, 0);
    EXPECT_GT(newcomer.number(), number);
}

TEST_F(EngineTest, LookUpsFindDerivedTypesAndSayWhetherInactiveCounts) {
    class Derived : public Recorder {};
    SceneObject& top = game.scene().create("top");
    SceneObject& middle = game.scene().create("middle", {.parent = &top, .active = false});
    Recorder& derived = middle.add<Derived>();
    // The leaf is active in itself but stands below an inactive object. Searches up and down skip
    // the derived component unless they ask for all, because its own object is inactive.
    SceneObject& leaf = game.scene().create("leaf", {.parent = &middle});
    EXPECT_EQ(top.getInChildren<Recorder>(), nullptr);
    EXPECT_EQ(top.getInChildren<Recorder>(Which::All), &derived);
    EXPECT_EQ(leaf.getInParents<Recorder>(), nullptr);
    EXPECT_EQ(leaf.getInParents<Recorder>(Which::All), &derived);
    EXPECT_EQ(game.scene().first<Recorder>(), nullptr);
    EXPECT_EQ(game.scene().first<Recorder>(Which::All), &derived);
    EXPECT_TRUE(derived.isExactly<Derived>());
    EXPECT_FALSE(derived.isExactly<Recorder>());
    EXPECT_EQ(&leaf.root(), &top);
    // The first ".." leads to middle and the second to top, from where the name leads down again.
    EXPECT_EQ(leaf.at("../../middle"), &middle);
    EXPECT_EQ(leaf.pathTo(top), "../..");
    // Asking an object directly for its component ignores whether it is active. It also looks at
    // that object alone: the leaf throws although its parent has one.
    EXPECT_EQ(&middle.require<Recorder>(), &derived);
    EXPECT_THROW(leaf.require<Recorder>(), std::runtime_error);
}

static std::string names(const std::vector<SceneObject*>& objects) {
    std::string result;
    for (SceneObject* o : objects) result += o->name + " ";
    return result;
}

TEST_F(EngineTest, ChildrenKeepTheirOrderWhileTheyMoveAndGo) {
    SceneObject& top = game.scene().create("top");
    for (auto name : {"a", "b", "a", "c"}) game.scene().create(name, {.parent = &top});
    SceneObject &b = *top.at("b"), &c = *top.at("c");
    EXPECT_EQ(names(top.children("a")), "a a ");
    EXPECT_EQ(b.siblingIndex(), 1);
    struct Case {
        SceneObject& moved;
        int index;
        const char* order;
    };
    // Each step starts from the order the last one left. The index is the place the object ends up
    // in: -1 means last, 99 is cut to the end, and "b" going from 0 to 2 in "b a a c" gives "a a b
    // c".
    for (Case step :
         {Case{b, -1, "a a c b "}, {b, 0, "b a a c "}, {b, 2, "a a b c "}, {c, 1, "a c a b "}, {c, 99, "a a b c "}}) {
        step.moved.setSiblingIndex(step.index);
        EXPECT_EQ(names(top.children()), step.order);
    }
    // The loop takes children away from the parent whose children it walks, and must still reach
    // each one; a skipped child would be left in the list below. The one without a parent lands
    // under the scene's top object.
    for (SceneObject* child : top.children()) child == &b ? child->setParent(nullptr) : child->destroy();
    EXPECT_EQ(names(top.children()), "");
    EXPECT_EQ(names(game.scene().top().children()), "top b ");
}

TEST_F(EngineTest, ANewParentLeavesThePoseInTheWorldOrTheOneInTheParent) {
    SceneObject& parent = game.scene().create("parent", {.position = {10, 0, 0}, .rotation = fromAngles({0, 90, 0})});
    parent.transform.setLocalScale({2, 2, 2});
    // At the top of the scene the pose in the world and the one in the parent are the same, so
    // either way the numbers 12, 0, 0 must survive; what differs is the pose they are read from.
    for (Space kept : {Space::World, Space::Local}) {
        SceneObject& o = game.scene().create("o", {.position = {12, 0, 0}});
        o.setParent(&parent, kept);
        const Pose& pose = kept == Space::World ? o.transform.pose() : o.transform.localPose();
        EXPECT_LT(distance(pose.position, {12, 0, 0}), 1e-4f);
        EXPECT_LT(distance(pose.scale, {1, 1, 1}), 1e-4f);
        EXPECT_LT(angleBetween(pose.rotation, {}), 0.1f);
    }
    SceneObject& placed =
        game.scene().create("placed", {.position = {12, 0, 0}, .parent = &parent, .space = Space::World});
    // The offset from the parent is 2 along x, which is the parent's forward after its turn of
    // 90°, and its scale of 2 halves that to 1 along z.
    EXPECT_LT(distance(placed.transform.localPose().position, {0, 0, 1}), 1e-4f);
    parent.transform.setLocalScale({});
    placed.setParent(nullptr);
    // Keeping the place in the world would mean dividing by a scale of 0, so the local position is
    // expected to be 0 rather than infinite or not a number.
    placed.setParent(&parent);
    EXPECT_EQ(placed.transform.localPose().position, Vector3{}) << "in what has no size";
}

TEST_F(EngineTest, AnObjectCanMoveToTheSceneThatLasts) {
    Recorder &service = add("service"), &late = add("late");
    // After this frame "service" and "late" have had their start, while "newcomer" has not. The
    // expected calls show that the move neither repeats the one nor loses the other.
    game.runFrames(1);
    Recorder& newcomer = add("newcomer");
    for (Recorder* r : {&service, &newcomer}) r->object().setParent(&game.scenes.lasting().top());
    game.templates.add("next", "{}");
    game.scenes.change("next");
    // This move comes too late: the object is already being unloaded with its scene, so it gets no
    // step or frame in the lasting one.
    late.atEnd = [&] { late.object().setParent(&game.scenes.lasting().top()); };
    Recorder::take();
    // The change of scene is carried out here and not in change(), since the hooks of "late"
    // appear after the record was emptied.
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(),
              "late.disable late.unload newcomer.start service.step newcomer.step service.frame newcomer.frame "
              "service.late newcomer.late")
        << "each hook once";
    EXPECT_EQ(&service.scene(), &game.scenes.lasting());
}

TEST_F(EngineTest, ObjectsCanBeDestroyedLater) {
    Recorder &a = add("a"), &hidden = add("hidden");
    Handle<SceneObject> first = a.object(), second = hidden.object();
    // The later 0.1 does not shorten the wait and 9.0 does not lengthen it; the first 0.5 stands.
    for (double seconds : {0.5, 0.1, 9.0}) first->destroyAfter(seconds);
    second->destroyAfter(0.5);
    second->setActive(false);
    Scope slow;
    // At half speed 0.5 seconds of game time take 1 second, which is 60 frames: after 59 both
    // objects still exist, after one more they are gone.
    game.clock.scale.hold(slow, 0.5f);
    game.runFrames(59);
    EXPECT_TRUE(first && second) << "the first request counts, in game time";
    game.runFrames(1);
    EXPECT_FALSE(first || second) << "also while it is inactive";
}

TEST_F(EngineTest, CopiesPointIntoThemselvesAndLeaveHandlersBehind) {
    game.templates.add("a", pair);
    SceneObject& first = game.scene().instantiate("a");
    Scope listener;
    int heard = 0;
    first.get<Recorder>()->happened.subscribe(listener, [&] { ++heard; });
    first.get<Recorder>()->value = 3;
    // The copy takes over the field values, but handles that pointed within the original now point
    // to the matching objects in the copy. Subscribers stay with the original, so raising the
    // copy's event reaches nobody.
    SceneObject& second = game.scene().instantiate(first);
    second.get<Recorder>()->happened.raise();
    EXPECT_EQ(heard, 0);
    EXPECT_EQ(second.get<Recorder>()->value, 3);
    EXPECT_EQ(second.get<Recorder>()->other, second.at("b")->get<Recorder>());
    EXPECT_EQ(second.at("b")->get<Recorder>()->other, second.get<Recorder>());
    EXPECT_EQ(second.get<Recorder>()->marks["all"], (std::vector<Handle<SceneObject>>{second, *second.at("b")}));
    second.transform.setPosition({5, 0, 0});
    second.at("b")->setActive(false);
    SceneObject& third = game.scene().instantiate(*second.at("b"));
    // The copy of an inactive object is inactive too, so a child can be kept switched off as a
    // pattern for others.
    EXPECT_FALSE(third.active()) << "a child that waits as a template";
    EXPECT_EQ(game.scene().instantiate(second).transform.position(), (Vector3{5, 0, 0}))
        << "what a placement leaves out";
    ObjectPaths paths(second);
    EXPECT_EQ(fieldsToJson(second.get<Recorder>()->type().fields(), second.get<Recorder>(), JsonStyle::Compact, &paths),
              R"({"enabled":true,"value":3,"other":"b","marks":{"all":["","b"]}})")
        << "handles are written as paths";
}

TEST_F(EngineTest, HandlesFindTheRightOneOfManyComponents) {
    // The text after # picks one of several components on an object by its key in the template.
    // Without it the first of the class is meant, so the empty path in "Recorder 2" leads to its
    // neighbour with the value 1.
    game.templates.add("many", R"({ "components": { "Recorder": { "other": "x#Recorder 2" } },
                                    "children": { "x": { "components": { "Recorder": { "value": 1 }, "Recorder 2": { "value": 2, "other": "" } } } } })");
    SceneObject& many = game.scene().instantiate("many");
    Recorder& first = many.require<Recorder>();
    ObjectPaths paths(many);
    auto written = [&] { return fieldsToJson(first.type().fields(), &first, JsonStyle::Compact, &paths); };
    EXPECT_EQ(first.other->value, 2);
    EXPECT_EQ(written(), R"({"enabled":true,"other":"x#Recorder 2"})");
    first.other = first.other->other;
    // The suffix is written only where it is needed: the first component on "x" is found by the
    // path alone.
    EXPECT_EQ(written(), R"({"enabled":true,"other":"x"})");
}

TEST_F(EngineTest, TemplatesInheritOverrideAndNameTheFileOfAMistake) {
    game.templates.add("a", pair);
    // null removes an inherited component, while children with the same name are merged field by
    // field: "b" keeps its value of 7 but its handle now points to itself instead of the parent.
    game.templates.add("c", R"({ "extends": "a", "tag": "C", "components": { "Recorder": null },
                                 "children": { "b": { "position": [1, 2, 3], "components": { "Recorder": { "other": "" } } } } })");
    SceneObject& c = game.scene().instantiate("c");
    Recorder& b = *c.at("b")->get<Recorder>();
    EXPECT_EQ(c.get<Recorder>(), nullptr);
    EXPECT_EQ(c.tag, "C");
    EXPECT_EQ(b.value, 7);
    EXPECT_EQ(b.other, &b);
    EXPECT_EQ(b.transform().position(), (Vector3{1, 2, 3}));

    struct Case {
        const char *name, *json, *message;
    };
    // The order of the cases matters, since "heir" extends "typo" and "heir2" uses "layer". In
    // both, the message names the template that holds the mistake and not the one being made.
    for (Case bad :
         {Case{"typo", R"({ "extends": "a", "children": { "b": { "components": { "Recorder": { "valeu": 1 } } } } })",
               "typo: b/Recorder: valeu: unknown field, but there is 'value'"},
          {"heir", R"({ "extends": "typo", "tag": "x" })",
           "typo: b/Recorder: valeu: unknown field, but there is 'value'"},
          {"path", R"({ "extends": "a", "components": { "Recorder": { "marks": { "x": ["", "y"] } } } })",
           "path: path/Recorder: marks.x[1]: no object at 'y'"},
          {"layer", R"({ "layer": "Cellar" })", "layer: layer: there is no layer 'Cellar'"},
          {"heir2", R"({ "children": { "x": { "extends": "layer" } } })", "layer: x: there is no layer 'Cellar'"},
          {"scale", R"({ "scale": [2, 3] })",
           "scale: scale: scale: expected numbers in [ ], one for each axis, not [2,3]"},
          {"class", R"({ "components": { "Teapot": {} } })", "class: class: no component class 'Teapot'"},
          {"loop", R"({ "extends": "loop" })", "loop: extends itself"}}) {
        // This stands outside the try, so the errors have to come from instantiate, and an
        // exception from adding the text would fail the test.
        game.templates.add(bad.name, bad.json);
        try {
            game.scene().instantiate(bad.name);
            ADD_FAILURE() << bad.name;
        } catch (const std::exception& e) {
            EXPECT_STREQ(e.what(), bad.message);
        }
    }
}

TEST_F(EngineTest, WhatHangsOnASignIsOnItsLayer) {
    game.templates.add("sign",
                       R"({ "layer": "WorldUI", "children": { "ring": {}, "buoy": { "layer": "Obstacle" } } })");
    game.templates.add("ship", R"({ "layer": "EnemyShip", "children": { "gun": {} } })");
    const SceneObject &sign = game.templates.get("sign"), &ship = game.templates.get("ship");
    // "ring" states no layer and takes the sign's, whereas "buoy" keeps its own. The ship's layer
    // is not passed on, so its gun stays on the default one.
    EXPECT_EQ(layerName(sign.children()[0]->layer), "WorldUI");
    EXPECT_EQ(layerName(sign.children()[1]->layer), "Obstacle");
    EXPECT_EQ(layerName(ship.children()[0]->layer), "Default") << "hulls and guns touch different things";
}

TEST_F(EngineTest, EachCountsAmongItsKindWhateverElseIsMade) {
    auto ordinalOfNext = [this] { return game.scene().create("new").add<Recorder>().ordinal(); };
    const Number first = ordinalOfNext();
    // A component of another class in between must not use up an ordinal.
    game.scene().create("other").add<SoundPlayer>();
    EXPECT_EQ(ordinalOfNext(), first + 1);
}

TEST_F(EngineTest, AnExceptionEndsOneCallAlone) {
    Recorder &a = add("a"), &b = add("b");
    a.inFrame = [] { throw std::runtime_error("broken"); };
    std::string trace;
    int frames = 0, told = 0;
    Scope listener;
    game.logged.subscribe(listener, [&](const LogEntry& entry) {
        trace = entry.trace;
        ++told;
        // The listener fails as well. That failure is logged but not sent back to it, which would
        // otherwise go on without end: two frames give 2 entries from the hook and 2 from the
        // listener, yet it is told only twice.
        throw std::runtime_error("a listener that fails");
    });
    b.inFrame = [&] { ++frames; };
    game.runFrames(2);
    // "b" runs in both frames although the hook of "a" throws before it each time.
    EXPECT_EQ(frames, 2);
    const std::string broken = "Recorder of 'a', onFrame: broken";
    auto log = takeLog();
    EXPECT_EQ(std::ranges::count(log, broken), 2);
    EXPECT_EQ(log.size(), 4u);
    EXPECT_EQ(told, 2) << "nobody hears of what goes wrong while he listens";
    EXPECT_NE(trace.find("Recorder::onFrame(float)"), trace.npos) << trace;
}

// Moves its object to another scene in the middle of its own creation, when the engine is still
// busy bringing it to life in the first one.
struct Settler : Recorder {
    void onCreate() override { object().setParent(&scene().scenes.lasting().top()); }
};
static const RegisterComponent<Settler> settlerRegistered;

TEST_F(EngineTest, WhatMovesToTheLastingSceneWhileItIsMadeRunsThere) {
    game.templates.add("nothing", "{}");
    int frames = 0;
    game.scene().create("settler").add<Settler>().inFrame = [&] { ++frames; };
    game.scenes.change("nothing");
    game.runFrames(3);
    // The frames before let the change of scene go through; counting starts afresh so that only
    // the settled state is measured. 0 would mean the component was lost with the old scene, 2
    // that it runs in two places.
    frames = 0;
    game.runFrames(1);
    EXPECT_EQ(frames, 1);
}
