/*
 * Checks when scenes open and close and what goes with them, by comparing the order of the hook
 * names that Recorder components leave in one shared log. Each test starts with the scene "old"
 * open and the log emptied, so an expected string holds just what the test itself caused. A change
 * or a removal waits for the next frame, while adding a scene beside the others acts at once.
 */
#include "recorder.h"

struct ScenesTest : EngineTest {
    ScenesTest() {
        for (std::string name : {"old", "new", "side"})
            game.templates.add(name, R"({ "components": { "Recorder": {} } })");
        game.scenes.change("old");
        game.runFrames(1);
        // This relies on the first child of a loaded scene having a Recorder, as in the three
        // templates above.
        game.scenes.loaded.subscribe(listener,
                                     [](Scene& scene) { scene.top().children()[0]->get<Recorder>()->note("loaded"); });
        game.scenes.unloaded.subscribe(listener, [](std::string scene) { Recorder::calls += " " + scene + ".gone"; });
        Recorder::take();
    }
    Scope listener;
};

TEST_F(ScenesTest, ChangeInTheirOrderBetweenTwoFrames) {
    game.clock.scale.hold(listener);
    Handle<Scene> old = game.scene();
    Recorder& lasting = game.scenes.lasting().create("lasting").add<Recorder>();
    game.runFrames(1);
    Recorder::take();
    // Asked for in the middle of a frame, the change waits: the late hooks still run, and old is
    // disabled in the frame after.
    game.scene().find("old")->get<Recorder>()->inFrame = [&] { game.scenes.change("new"); };
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(), "lasting.frame old.frame lasting.late old.late")
        << "time stands still, and the frame is finished";
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(),
              "old.disable old.unload old.gone new.create new.enable new.loaded new.start lasting.step new.step "
              "lasting.frame new.frame lasting.late new.late")
        << "holds on the clock are gone";
    EXPECT_FALSE(old);
    EXPECT_TRUE(lasting.alive());
}

TEST_F(ScenesTest, AnotherOneStandsBesideAndLeavesTheRestAlone) {
    game.clock.scale.hold(listener);
    Handle<Scene> side = game.scenes.add("side");
    EXPECT_EQ(Recorder::take(), "side.create side.enable side.loaded");
    Scene& old = game.scene();
    game.scenes.bringToFront(*side);
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(), "side.start old.frame side.frame old.late side.late");
    EXPECT_EQ(&game.scene(), side.get());
    game.scenes.remove(*side);
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(), "side.disable side.unload side.gone old.frame old.late");
    EXPECT_FALSE(side);
    EXPECT_EQ(&game.scene(), &old);
}

static Routine countFrames(int* frames) {
    // It belongs to no scope, so a change of scene does not end it. The test must stop it before
    // the local counter that it points to is gone.
    for (;; ++*frames) co_await nextFrame();
}

TEST_F(ScenesTest, WorkEndsWithItsSceneUnlessItHasNoOwner) {
    int done = 0, frames = 0;
    every(game.scene(), 0.01, [&] { ++done; });
    Routine counting = countFrames(&frames);
    game.scenes.change("new");
    game.runFrames(3);
    EXPECT_EQ(done, 0);
    EXPECT_EQ(frames, 3);
    counting.stop();
}

struct LastWord : Component {
    static inline bool foundItsEngine = false;
    void onDestroy() override { foundItsEngine = &Engine::current() == &engine(); }
};
static const RegisterComponent<LastWord> registeredLastWord;

TEST_F(ScenesTest, TheLastHooksOfAGameStillFindIt) {
    // The temporary engine dies at the end of this statement while the fixture's engine is still
    // alive, so the hook must find the right one of two. The answer is kept in a static because
    // the component is gone by then.
    Engine().scene().create("last").add<LastWord>();
    EXPECT_TRUE(LastWord::foundItsEngine);
}

TEST_F(ScenesTest, ABrokenSceneIsNotOpened) {
    std::string told;
    game.scenes.failed.subscribe(listener, [&](std::string name) { told = name; });
    game.scenes.change("nowhere");
    game.runFrames(1);
    EXPECT_EQ(takeLog(), std::vector<std::string>{"change to scene nowhere: no template 'nowhere'"});
    EXPECT_EQ(told, "nowhere");
    EXPECT_EQ(game.scene().name, "old") << "the old one stays";
    EXPECT_THROW(game.scenes.add("nowhere"), std::runtime_error);
}
