/*
 * Checks the engine's clock and what hangs on it: the order of phases within a frame, drawing
 * between frames, routines and their waits, timed work, tweens, events and holds. The tests move
 * time by hand, with runFrames for whole frames of a sixtieth of a second or with advance for a
 * length of real time, so the frame in which something must happen can be counted. Story and Lamp
 * are small owners that write down what their routines see. Their tables run case after case on
 * one engine, and each case gets a fresh owner, so that no work is left over for the next.
 */
#include <regex>

#include "engine/time/tween.h"
#include "recorder.h"

TEST_F(EngineTest, AFrameHasItsOrder) {
    Recorder& a = add("a");
    game.runFrames(1);
    game.input.first = [&](const InputEvent&) {
        a.note("input");
        return false;
    };
    game.input.add({.kind = InputEvent::KeyDown, .key = "a"});
    game.layout = [&] { a.note("layout"); };
    game.draw = [&] { a.note("draw"); };
    struct Waits : Scope {
        Recorder& a;
        explicit Waits(Recorder& recorder) : a(recorder) {}
        Routine frame() {
            co_await nextFrame();
            a.note("routine");
        }
        Routine physics() {
            co_await physicsStep();
            a.note("stepped");
        }
        Routine end(const char* name) {
            co_await endOfFrame();
            a.note(name);
        }
    } waits(a);
    // The calls come in another order than the one expected below, so it is the phases that
    // decide. The two that wait for the same phase keep the order in which they began to wait.
    waits.end("end1");
    waits.end("end2");
    waits.physics();
    waits.frame();
    // The call is made here, but the hooks of b run in the coming frame, after late and before
    // layout. The log is emptied next so that the creation of b does not count.
    add("b").object().destroy();
    Recorder::take();
    game.runFrames(1);
    EXPECT_EQ(Recorder::take(),
              "a.input a.step a.stepped a.frame a.routine a.late b.disable b.destroy a.layout a.draw a.end1 a.end2");
}

TEST_F(EngineTest, GameTimeCanSlowDownAndStandStill) {
    struct Case {
        float normal;
        std::vector<float> holds;
        int steps;
    };
    // The lowest hold wins and is multiplied by the normal scale: 60 frames at 1 * 0.25 give 15
    // steps, at 2 without a hold 120, and a hold of 0 gives none, even beside another of 0.5.
    for (Case c : {Case{1, {}, 60}, {1, {0.5f}, 30}, {1, {0.75f, 0.25f, 0.5f}, 15}, {2, {}, 120}, {2, {0, 0.5f}, 0}}) {
        Engine loop;
        Recorder& a = loop.scene().create("a").add<Recorder>();
        loop.runFrames(1);
        Scope owners[3];
        loop.clock.normalScale = c.normal;
        for (size_t i = 0; i < c.holds.size(); ++i) loop.clock.scale.hold(owners[i], c.holds[i]);
        double start = loop.clock.gameSeconds;
        uint64_t gameFrame = loop.clock.gameFrame;
        int steps = 0, frames = 0, fifteenths = 0;
        a.inStep = [&] { ++steps; };
        a.inFrame = [&] {
            ++frames;
            // At half speed some frames add no game frame, and at double speed a frame adds two;
            // the sums must still be 30 / 15 = 2 and 120 / 15 = 8.
            fifteenths += loop.clock.everyGameFrames(15);
        };
        loop.runFrames(60);
        EXPECT_EQ(steps, c.steps);
        EXPECT_EQ(frames, 60);
        EXPECT_EQ(loop.clock.frame, 61u);
        EXPECT_EQ(loop.clock.gameFrame - gameFrame, uint64_t(c.steps));
        EXPECT_EQ(fifteenths, c.steps / 15) << "every 15th frame of game time, at any speed";
        EXPECT_NEAR(loop.clock.gameSeconds - start, c.steps / 60.0, 1e-6);
    }
}

/// Where things are drawn while the screen shows two pictures for each frame.
TEST_F(EngineTest, DrawingBlendsWhatMovesButNoJumps) {
    Recorder& ship = add("ship");
    SceneObject& gun = game.scene().create("gun", {.position = {0, 1, 0}, .parent = &ship.object()});
    Recorder& camera = add("camera");
    ship.inStep = [&] { ship.transform().move({6, 0, 0}); };
    camera.inFrame = [&] { camera.transform().move({2, 0, 0}); };
    std::vector<float> ships, cameras;
    game.draw = [&] {
        ships.push_back(gun.transform.drawn().position.x);
        cameras.push_back(camera.transform().drawn().position.x);
    };
    auto pictures = [&](int count) {
        ships.clear();
        cameras.clear();
        for (int i = 0; i < count; ++i) game.advance(Clock::frameSeconds / 2);
        for (auto* list : {&ships, &cameras})
            for (float& x : *list) x = std::round(x * 10) / 10;
    };
    using Places = std::vector<float>;
    pictures(5);
    // A picture lies between the last two frames, so drawing runs up to one frame behind. The
    // first frame takes the ship from 0 to 6 and is drawn at 0 and then at 3; the second takes
    // over at 6.
    EXPECT_EQ(ships, (Places{0, 0, 3, 6, 9}));
    EXPECT_EQ(cameras, (Places{0, 0, 1, 2, 3}));
    Scope slow;
    game.clock.scale.hold(slow, 0.5f);
    pictures(8);
    // At half speed a step of 6 stretches over two frames, which is four pictures of 1.5 each.
    EXPECT_EQ(ships, (Places{9, 10.5f, 12, 13.5f, 15, 16.5f, 18, 19.5f})) << "smooth in slow motion, too";
    game.clock.scale.hold(slow, 0);
    pictures(4);
    EXPECT_EQ(ships, (Places(4, ships[0]))) << "and it stands still with the clock";
    EXPECT_EQ(cameras, (Places{12, 13, 14, 15})) << "while the camera moves on";
    // A jump must not be blended, or the next pictures would show the camera on its way from 15 to
    // 100.
    camera.transform().jumpTo({100, 0, 0}, {});
    camera.inFrame = {};
    pictures(2);
    EXPECT_EQ(cameras, (Places{100, 100}));
}

TEST_F(EngineTest, AfterAHitchOnlyAFewFramesAreCaughtUp) {
    int pictures = 0;
    game.draw = [&] { ++pictures; };
    for (double ms : {10.0, 10.0, 40.0, 5000.0}) game.advance(ms / 1000);
    EXPECT_EQ(pictures, 4) << "one for each call";
    // The first three calls add up to 60 ms, which holds 3 whole frames of 16.7 ms. The 5 s after
    // them would be 300 frames, but 6 are run.
    EXPECT_EQ(game.clock.frame, 3u + 6u);
}

TEST_F(EngineTest, APictureThatLastsWholeFramesHasExactlyThoseAndIsHardlyLate) {
    for (int frames : {1, 2})
        for (double loading : {0.1, 0.104, 0.108, 0.112}) {
            // 0.1 s is 6 whole frames and 0.104 s is 6.24, so the loading times leave the clock at
            // different places between two frames.
            game.advance(loading);
            for (int i = 0; i < 400; ++i) {
                const uint64_t before = game.clock.frame;
                game.advance(Clock::frameSeconds * (frames + (i % 2 ? 0.02 : -0.02)));
                // The first 200 pictures let the clock settle. Near the edge of a frame, 2 % more
                // or less could otherwise give a picture no frame or one too many.
                if (i < 200) continue;
                ASSERT_EQ(game.clock.frame, before + frames) << "after " << loading << " s";
                ASSERT_GT(DrawTime::sinceFrame, 0.8f) << "after " << loading << " s";
            }
        }
}

struct Story : Scope {
    // Ends the routines while lines is still there. Left to the base class, this would come after
    // the members are gone, and a Restores in a stopped routine would write into a destroyed
    // string.
    ~Story() override { end(); }

    std::string lines;
    Event<int> event;
    Scope token;
    void say(const std::string& line) { lines += line + " "; }

    struct Restores {
        Story& story;
        ~Restores() { story.say("restored"); }
    };
    Routine child() {
        Restores restores{*this};
        co_await seconds(1);
        say("child");
    }
    Routine waitFor(Wait wait) {
        bool ended = co_await wait;
        say(ended ? "ended" : "lost");
    }
    Routine parent() {
        bool finished = co_await child();
        say(finished ? "finished" : "stopped");
    }
    Routine race() {
        // The child is stopped when another wait decides the race. The answer is -1 when the third
        // wait is lost because token has ended.
        int first = co_await firstOf(child(), event, seconds(9).unlessGone(token));
        say("won" + std::to_string(first));
    }
    Routine both() {
        co_await allOf(event, seconds(1));
        say("both");
    }
    Routine fails() {
        co_await nextFrame();
        throw std::runtime_error("broken");
    }
};

TEST_F(EngineTest, WaitsEndWhenTheyShouldAndSayWhetherTheyCame) {
    Event<> never;
    Scope slow, gone;
    struct Case {
        Wait wait;
        int frames;
        float scale;
        const char* answer = "ended ";
    };
    // The number of frames is exact, and nothing may be said one frame earlier. Half a second
    // takes 30 frames, 60 at half speed, but 30 again in real time. A limit set in real time runs
    // out even while the game clock stands still.
    for (Case c : {Case{nextFrame(), 1, 0},
                   {seconds(0), 1, 1},
                   {seconds(0.5), 30, 1},
                   {seconds(0.5), 60, 0.5f},
                   {seconds(0.5).inRealTime(), 30, 0.5f},
                   {physicsStep(), 1, 1},
                   {endOfFrame(), 1, 0},
                   {never.next().orAfter(0.5), 30, 1, "lost "},
                   {never.next().orAfter(0.5).inRealTime(), 30, 0, "lost "},
                   {seconds(0.5).orAfter(1), 30, 1},
                   {seconds(0.5).unlessGone(gone), 30, 1}}) {
        Story story;
        // Here set replaces what slow held before, so the scale of one case does not weigh on the
        // next.
        game.clock.scale.set(slow, true, c.scale);
        story.waitFor(c.wait);
        game.runFrames(c.frames - 1);
        EXPECT_EQ(story.lines, "");
        game.runFrames(1);
        EXPECT_EQ(story.lines, c.answer);
    }
    Story story;
    auto event = std::make_unique<Event<>>();
    story.waitFor(seconds(5).unlessGone(gone));
    story.waitFor(*event);
    gone.end();
    event.reset();
    game.runFrames(1);
    EXPECT_EQ(story.lines, "lost lost ") << "nobody waits for ever for what is gone";
}

TEST_F(EngineTest, RoutinesTellStoriesAndCanBeStopped) {
    struct Case {
        const char* name;
        std::function<void(Story&)> act;
        const char* lines;
    };
    auto frames = [&](int n) { game.runFrames(n); };
    for (Case c : std::vector<Case>{
             {"finish",
              [&](Story& s) {
                  s.parent();
                  frames(61);
              },
              "child restored finished "},
             {"stop the child: the parent learns of it",
              [&](Story& s) {
                  Routine r = s.child();
                  s.waitFor(r);
                  // No frame follows: the child's locals are destroyed and the waiting routine
                  // learns of it within this call.
                  r.stop();
              },
              "restored lost "},
             {"stop the parent: its child ends too",
              [&](Story& s) {
                  Routine r = s.parent();
                  frames(5);
                  r.stop();
                  frames(90);
              },
              "restored "},
             {"an event wins, the child ends",
              [&](Story& s) {
                  s.race();
                  s.event.raise(1);
                  frames(90);
              },
              "restored won1 "},
             {"a scope cancels",
              [&](Story& s) {
                  s.race();
                  s.token.end();
                  frames(90);
              },
              "restored won-1 "},
             {"all of",
              [&](Story& s) {
                  s.both();
                  frames(61);
                  s.say("-");
                  // The second is already over, so this raise completes the set, and the routine
                  // goes on before the call returns.
                  s.event.raise(1);
              },
              "- both "},
             {"pause: the wait runs on",
              [&](Story& s) {
                  Routine r = s.child();
                  frames(30);
                  r.pause();
                  // The child's wait of 60 frames runs out during the pause. The routine stays put
                  // until it is resumed, and then goes on in the next frame, not within resume.
                  frames(90);
                  s.say("-");
                  r.resume();
                  s.say("-");
                  frames(1);
              },
              "- - child restored "},
             {"pause and resume in time",
              [&](Story& s) {
                  Routine r = s.child();
                  r.pause();
                  frames(30);
                  r.resume();
                  s.say("-");
                  frames(30);
              },
              "- child restored "},
             {"an exception ends it alone",
              [&](Story& s) {
                  s.waitFor(s.fails());
                  frames(2);
              },
              "lost "},
         }) {
        Story story;
        c.act(story);
        EXPECT_EQ(story.lines, c.lines) << c.name;
    }
    auto errors = takeLog();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(
        std::regex_match(errors[0], std::regex("routine of scope \\d+, after the wait in time_test.cpp:\\d+: broken")))
        << errors[0];
}

TEST_F(EngineTest, WorkEndsWithItsOwner) {
    Recorder &a = add("a"), &b = add("b"), &c = add("c");
    int done = 0;
    for (Recorder* r : {&a, &b, &c}) after(*r, 0.1, [&] { ++done; });
    after(b.object(), 0.1, [&] { done += 10; });
    a.setEnabled(false);          // goes on
    b.object().setActive(false);  // ends its components' work for good, not its own
    b.object().setActive(true);
    c.destroy();
    game.runFrames(30);
    // This is 1 from a and 10 from the object of b. The component b lost its work when its object
    // became inactive, and c was destroyed.
    EXPECT_EQ(done, 11);
    int before = done, inHook = 0;
    a.setEnabled(true);
    a.inFrame = [&] {
        after(a, 0, [&] { inHook = done; });
        a.inFrame = {};
    };
    game.runFrames(1);
    EXPECT_EQ(inHook, 0) << "a wait ends in a later frame, however short it is";
    game.runFrames(1);
    EXPECT_EQ(inHook, before);
    every(a, 0.22, [&] { ++done; });
    // 22 s hold 100 steps of 0.22 s, so 11 + 100 are expected. A step is 13.2 frames; rounding
    // each one up to 14 would give just 94.
    game.runFrames(22 * 60);
    EXPECT_EQ(done, 111) << "steps in a row do not drift";
}

struct Lamp : Scope {
    float light = 1;
    Tween fade;
    std::string story;
    void to(float end, const Course& course) {
        // The tween starts from the light of the moment, so one that replaces another goes on
        // without a jump.
        fade.start(*this, light, end, course, [this](float l) { light = l; });
    }
    // Waits for the tween that runs now. Being replaced counts as stopped, even if the new tween
    // reaches its end.
    Routine tell() { story = co_await fade.running() ? "done" : "stopped"; }
};

TEST_F(EngineTest, TweensEndExactlyStopWhereTheyAreAndReplaceEachOther) {
    struct Case {
        const char* name;
        std::function<void(Lamp&)> act;
        float light;
        const char* story;
    };
    auto frames = [&](int n) { game.runFrames(n); };
    for (Case c : std::vector<Case>{
             {"natural end", [&](Lamp&) { frames(61); }, 0.3f, "done"},
             {"half way", [&](Lamp&) { frames(30); }, 0.65f, ""},
             {"stop",
              [&](Lamp& l) {
                  frames(30);
                  l.fade.stop();
                  frames(60);
              },
              0.65f, "stopped"},
             {"settle",
              [&](Lamp& l) {
                  frames(3);
                  // The light goes to its end value at once, but the waiting routine is still told
                  // that the tween was stopped.
                  l.fade.settle();
              },
              0.3f, "stopped"},
             {"replace",
              [&](Lamp& l) {
                  frames(30);
                  l.to(5, {.seconds = 0.5});
                  frames(60);
              },
              5, "stopped"},
             {"pulse",
              [&](Lamp& l) {
                  l.fade.pulse(l, 2.f, 4, 3, {.seconds = 0.5, .curve = Curve::Linear}, [&](float x) { l.light = x; });
                  frames(75);
              },
              4, "stopped"},
             {"blink",
              [&](Lamp& l) {
                  l.fade.blink(l, 2, {.seconds = 0.5, .curve = Curve::Linear}, [&](bool on) { l.light = on; });
                  frames(40);
              },
              0, "stopped"},
             {"shake",
              [&](Lamp& l) {
                  l.fade.shake(l, 9, {.seconds = 0.5}, [&](Vector3 offset) { l.light = length(offset); });
                  frames(31);
              },
              0, "stopped"},
             {"game clock stands still",
              [&](Lamp& l) {
                  // The lamp is the owner and dies with its case, so the clock runs again for the
                  // next one.
                  game.clock.scale.hold(l);
                  frames(60);
              },
              1, ""},
             {"real clock does not",
              [&](Lamp& l) {
                  game.clock.scale.hold(l);
                  l.to(0, {.timeline = Timeline::Real});
                  frames(60);
              },
              0, "stopped"},
         }) {
        Lamp lamp;
        lamp.to(0.3f, {.seconds = 1, .curve = Curve::Linear});
        lamp.tell();
        c.act(lamp);
        EXPECT_NEAR(lamp.light, c.light, 1e-4) << c.name;
        EXPECT_EQ(lamp.story, c.story) << c.name;
    }
    // The loop goes through the curves by number and so needs BackInOut to stay the last of them;
    // a curve added after it would not be checked.
    for (int curve = 0; curve <= int(Curve::BackInOut); ++curve) {
        EXPECT_NEAR(along(Curve(curve), 0), 0, 1e-3) << nameOf(Curve(curve));
        EXPECT_NEAR(along(Curve(curve), 1), 1, 1e-3) << nameOf(Curve(curve));
    }
    EXPECT_LT(along(Curve::CubicIn, 0.5f), 0.2f);
    EXPECT_GT(along(Curve::CubicOut, 0.5f), 0.8f);
}

TEST_F(EngineTest, EventsKeepOrderAndOwnersAndReachTheInactive) {
    Event<int> event;
    std::string heard;
    Scope a, b;
    Recorder& hidden = add("hidden");
    auto scope = std::make_unique<Scope>();
    // Both rounds give the same owner the same lambda type, so the second takes the place of the
    // first. The lambda with n further down is another type and stands beside it.
    for (int i = 0; i < 2; ++i) event.subscribe(a, [&](int) { heard += "a"; });  // replaces
    event.subscribe(b, [&](int) {
        heard += "b";
        // Changes made during a raise count from the next one: a is still heard as 1 this time,
        // and "new" is not heard yet.
        event.unsubscribe(a);
        event.subscribe(b, [&](int) { heard += "new"; });
        throw std::runtime_error("broken");
    });
    event.subscribe(*scope, [&](int) { heard += "gone"; });
    event.subscribe(hidden, [&](int) { heard += "hidden"; });
    event.subscribe(a, [&](int n) { heard += std::to_string(n); });
    hidden.object().setActive(false);
    scope.reset();
    event.raise(1);
    EXPECT_EQ(heard, "abhidden1") << "the list as it was at the beginning";
    EXPECT_EQ(takeLog().size(), 1u);
    heard.clear();
    event.raise(2);
    EXPECT_EQ(heard, "bhiddennew");
    takeLog();

    for (int i = 0; i < 2; ++i) event.subscribe(hidden, &Recorder::hear);
    Recorder::take();
    event.raise(3);
    EXPECT_EQ(Recorder::take(), "hidden.heard3");
    // This one comes last in the list, so its plain assignment wipes out what the earlier ones
    // have added to heard.
    event.subscribe(hidden, [&](int) { heard = "other"; });
    event.unsubscribe(hidden, &Recorder::hear);
    event.raise(3);
    EXPECT_EQ(Recorder::take() + heard, "other") << "only that function";
    event.subscribe(hidden, &Recorder::hear);
    hidden.destroy();
    event.raise(4);
    EXPECT_EQ(Recorder::take(), "");
    takeLog();
}

TEST_F(EngineTest, HoldsAreReleasedWithTheirOwner) {
    Holds steering;
    Recorder& a = add("a");
    Scope cutScene;
    steering.hold(a);
    steering.hold(a);
    steering.hold(cutScene, -1);
    EXPECT_EQ(steering.lowest(9), -1);
    // Two holds by the same owner need two releases, so one is left until the object of a is
    // destroyed.
    steering.release(a);
    steering.set(cutScene, false);
    EXPECT_TRUE(steering.held());
    a.object().destroy();
    EXPECT_FALSE(steering.held());
    EXPECT_EQ(steering.lowest(9), 9);
    {
        Hold local(steering);
        EXPECT_TRUE(steering.held());
    }
    EXPECT_FALSE(steering.held());
}
