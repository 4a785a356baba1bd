/*
 * Plays small cut-scenes frame by frame and checks what they do to objects, cameras, sounds and
 * signals. TimelinesTest::open builds a scene from cue text, puts it into the game and ties the
 * director's signals and its stop to Stage, which writes what it hears into one string. A test
 * then plays the scene, runs frames and compares objects and string with what is due at that time.
 * Stage keeps a pointer to the latest director, so at, skip and again work on the scene opened
 * last.
 */
#include "engine/cameras/virtual_camera.h"
#include "engine/timelines/timeline_director.h"
#include "tests/engine/recorder.h"

/// Hears what the signals of a cut-scene say.
struct Stage : Scope {
    // Each word ends with a space and is added as it arrives, so one comparison checks both what
    // was heard and in which order.
    std::string heard;
    // Set by open and replaced by each further open, so it must not be used before the first one.
    TimelineDirector* director = nullptr;

    void shake(float amount, int times) {
        // The amount is told in whole tenths, which keeps the text free of decimals: 1.5 and 3
        // become "shake 15x3 ".
        heard += "shake " + std::to_string(int(amount * 10)) + "x" + std::to_string(times) + " ";
    }
    void say(const std::string& text) { heard += text + " "; }
    void skip() { director->skip(); }
    void again() { director->setTime(1); }
    void hearStop() { heard += "stopped "; }
};

struct TimelinesTest : EngineTest {
    // The text in more is pasted in front of "cues" within the same JSON object, so unless it is
    // empty it must end with a comma.
    TimelineDirector& open(const std::string& cues, const std::string& more = "") {
        // The counter gives each template a name of its own, so a test can open several scenes one
        // after another.
        std::string name = "scene " + std::to_string(++opened);
        game.templates.add(
            name, R"({"components": {"TimelineDirector": {)" + more + R"("cues": [)" + cues + R"(]}}, "children": {
            "prop": {"components": {"Recorder": {}}}, "wreck": {"active": false},
            "wide": {"active": false, "position": [0, 50, 0], "components": {"VirtualCamera": {}}},
            "close": {"active": false, "position": [0, 5, 0], "components": {"VirtualCamera": {}}}}})");
        auto& director = game.scene().instantiate(name).require<TimelineDirector>();
        stage.director = &director;
        director.stopped.subscribe(stage, &Stage::hearStop);
        director.allow("shake", stage, &Stage::shake);
        director.allow("say", stage, &Stage::say);
        director.allow("skip", stage, &Stage::skip);
        director.allow("again", stage, &Stage::again);
        return director;
    }
    SceneObject& at(const std::string& name) { return *stage.director->object().at(name); }
    // Rounding keeps a product that falls just short of a whole number from losing a frame; 1.1
    // seconds are 66 frames.
    void run(double seconds) { game.runFrames(int(std::lround(seconds * 60))); }

    Stage stage;
    int opened = 0;
};

TEST_F(TimelinesTest, ActivatesAnimatesAndRestores) {
    TimelineDirector& director = open(R"(
        {"activate": "wreck", "at": 1, "until": 2}, {"activate": "prop", "at": 0, "until": 1.5},
        {"animate": "prop", "position": [[0, 0, 0, 0], [1, 10, 0, 0], [2, 20, 0, 0]], "rotation": [[1, 0, 0, 0], [1, 0, 90, 0]]},
        {"animate": "prop", "field": "Recorder.value", "values": [[0.5, 5], [2.5, 9]]})");
    // The seconds are a step from the row before, not a time of the scene: the rows look at 0.5,
    // 1, 1.75 and 2.75.
    struct Moment {
        double seconds;
        bool wreck, prop;
        float x, yaw;
        int value;
    };
    director.play();
    // A straight line would give x = 5 at 0.5. The expected 3.75 fits a cubic that starts at rest
    // and passes the middle key at 10 a second: 5 - 1.25. The yaw has two keys at time 1 and so
    // jumps from 0 to 90. The whole-number field is rounded, not cut off: at 1.75 its curve lies
    // between 7 and 8, and 8 is expected. The last row is past the final key at 2.5: both objects
    // are as active as before the scene, while the animated values stay.
    for (Moment m : {Moment{0.5, false, true, 3.75f, 0, 5},
                     {0.5, true, true, 10, 90, 6},
                     {0.75, true, false, 18.9f, 90, 8},
                     {1, false, true, 20, 90, 9}}) {
        run(m.seconds);
        EXPECT_EQ(at("wreck").active(), m.wreck) << director.time();
        EXPECT_EQ(at("prop").active(), m.prop) << director.time();
        EXPECT_NEAR(at("prop").transform.position().x, m.x, 0.1f);
        EXPECT_NEAR(toAngles(at("prop").transform.rotation()).y, m.yaw, 0.01f);
        EXPECT_EQ(at("prop").require<Recorder>().value, m.value);
    }
    EXPECT_FALSE(director.playing());
    EXPECT_EQ(stage.heard, "stopped ");
}

/// Whatever ends it, the end is the same and comes once.
TEST_F(TimelinesTest, EndsOnceAndAlike) {
    const char* cues =
        R"({"activate": "wreck"}, {"signal": "say late", "at": 1.5}, {"animate": "prop", "position": [[0, 0, 0, 0], [2, 8, 0, 0]]})";
    struct Case {
        std::function<void()> end;
        std::string heard;
    };
    // The cases ask for stage.director only when they are called, so each acts on the scene opened
    // in its own pass. Only the one that runs to the end hears "late", since its signal lies at
    // 1.5 and the others end at 1.
    for (const Case& c : {Case{[&] { run(2); }, "late stopped "},
                          {[&] {
                               stage.director->skip();
                               // A second skip finds the scene already ended and must not announce
                               // the stop again.
                               stage.director->skip();
                           },
                           "stopped "},
                          {[&] { stage.director->object().setActive(false); }, "stopped "},
                          {[&] { stage.director->setEnabled(false); }, "stopped "},
                          {[&] {
                               stage.director->object().destroy();
                               run(0.1);
                           },
                           "stopped "}}) {
        stage.heard.clear();
        TimelineDirector& director = open(cues);
        // Handles, because one of the cases destroys the whole scene; they can be asked afterwards
        // whether their object still exists.
        Handle<SceneObject> wreck = at("wreck"), prop = at("prop");
        director.play();
        run(1);
        EXPECT_TRUE(wreck->active());
        c.end();
        EXPECT_EQ(stage.heard, c.heard);
        if (!wreck) continue;
        // Asks for the wreck's own switch, so that the case which turns off the object above it
        // still shows whether the wreck was put back.
        EXPECT_FALSE(wreck->activeSelf());
        // However early the scene ends, the animation lands on its last key, x = 8 at time 2.
        EXPECT_EQ(prop->transform.position().x, 8);
    }
}

TEST_F(TimelinesTest, OneThatStaysLeavesItsLastPicture) {
    for (bool isSkipped : {false, true}) {
        SCOPED_TRACE(isSkipped);
        TimelineDirector& director =
            open(R"({"activate": "wreck", "at": 1}, {"camera": "wide", "until": 1}, {"camera": "close", "at": 1})",
                 R"("length": 2, "atEnd": "Stay", )");
        director.play();
        // Skipped before any frame has run, the scene must still arrive at its last picture: the
        // wreck and the close camera, both of which begin at 1.
        if (isSkipped) director.skip();
        run(3);
        EXPECT_FALSE(director.playing());
        EXPECT_TRUE(at("wreck").active() && at("close").active());
        EXPECT_FALSE(at("wide").active());
        // What a staying scene leaves behind lasts until its director is disabled. That puts the
        // objects back but counts as no second stop, as the one "stopped" for each pass shows.
        director.setEnabled(false);
        EXPECT_FALSE(at("wreck").active() || at("close").active());
    }
    EXPECT_EQ(stage.heard, "stopped stopped ");
}

// The cues are listed out of order on purpose. They are called by time, and those of the same time
// in the order of the list, hence shake, a, b. A signal at the very end is still heard before the
// stop.
TEST_F(TimelinesTest, SignalsCallWhatIsAllowed) {
    TimelineDirector& director = open(
        R"({"signal": "say b", "at": 0.5}, {"signal": "shake 1.5 3"}, {"signal": "say a"}, {"signal": "destroy", "at": 1},
                                         {"signal": "say 1 2", "at": 1}, {"effect": "explosion_1", "on": "prop", "at": 1.5}, {"signal": "say end", "at": 2})");
    game.effects.watched = true;
    director.play();
    run(1.4);
    EXPECT_EQ(game.effects.particleCount(), 0);
    run(0.6);
    EXPECT_GT(game.effects.particleCount(), 0);
    EXPECT_EQ(stage.heard, "shake 15x3 a b end stopped ");
    // One line for "destroy", which was not allowed, and one for "say 1 2", which brings two
    // arguments to an operation that takes one.
    EXPECT_EQ(takeLog().size(), 2u) << "of an operation that nobody allows, and of wrong arguments";
}

TEST_F(TimelinesTest, ASignalMayChangeTheCourseOfTime) {
    // The second signal has the same time as the skip but comes after it in the list, so it must
    // no longer be called.
    TimelineDirector& skipping =
        open(R"({"signal": "skip", "at": 0.5}, {"signal": "say never", "at": 0.5}, {"signal": "say late", "at": 2})");
    skipping.play();
    run(3);
    EXPECT_EQ(stage.heard, "stopped ");
    stage.heard.clear();
    // At 0.5 the time jumps to 1, so the signal at 0.7 is passed over, not made up for. The one at
    // 1.5 then comes after 1 second of running, within the 1.1 that are run.
    TimelineDirector& jumping = open(
        R"({"signal": "again", "at": 0.5}, {"signal": "say never", "at": 0.7}, {"signal": "say late", "at": 1.5})");
    jumping.play();
    run(1.1);
    EXPECT_EQ(stage.heard, "late stopped ");
}

TEST_F(TimelinesTest, ItsSoundsEndWhenItIsSkipped) {
    const std::string clip = "Sound/nuke_explosion";
    // The activation until 5 keeps the scene going, so that it is the skip at 1 that ends it.
    TimelineDirector& director = open(R"({"sound": ")" + clip + R"(", "at": 0.5}, {"activate": "wreck", "until": 5})");
    director.play();
    run(1);
    EXPECT_NE(game.sound.find(clip), 0);
    director.skip();
    run(0.5);
    EXPECT_EQ(game.sound.find(clip), 0);
}

TEST_F(TimelinesTest, GoesByTheClockThatItIsTold) {
    // Without cues nothing gives the scene an end, so its length is told.
    TimelineDirector& director = open("", R"("length": 10, )");
    director.play();
    run(1);
    Scope pause;
    // With the game's clock held at 0 the director stands still at 1. On real time it goes on to
    // 2, at triple speed to 5, and paused it stays there.
    game.clock.scale.hold(pause, 0);
    run(1);
    EXPECT_NEAR(director.time(), 1, 0.001f);
    director.timeline = Timeline::Real;
    run(1);
    EXPECT_NEAR(director.time(), 2, 0.001f);
    director.speed = 3;
    run(1);
    EXPECT_NEAR(director.time(), 5, 0.001f);
    director.paused = true;
    run(1);
    EXPECT_NEAR(director.time(), 5, 0.001f);
}

TEST_F(TimelinesTest, SmallAnimationsPlayBothWaysAndRepeat) {
    const char* opens = R"({"animate": "prop", "position": [[0, 0, 0, 0], [1, 0, 6, 0]], "curve": "Linear"})";
    auto height = [&] { return at("prop").transform.position().y; };
    TimelineDirector& door = open(opens);
    door.setTime(door.duration() / 2);
    EXPECT_EQ(height(), 3) << "also while it does not play";
    // Played backwards, it starts from its end, whatever time was set before. At double speed 0.25
    // seconds take it from 6 to 3, and after 0.5 it is at 0 and stops.
    door.play(-2);
    EXPECT_EQ(height(), 6);
    run(0.25);
    EXPECT_NEAR(height(), 3, 0.01f);
    run(0.5);
    EXPECT_EQ(height(), 0);
    EXPECT_FALSE(door.playing());
    for (auto [atEnd, y] : {std::pair{"Repeat", 1.5f}, {"TurnBack", 4.5f}}) {
        open(opens, std::string(R"("playAtOnce": true, "atEnd": ")") + atEnd + "\", ");
        // A quarter of a second past the end, Repeat is at 0.25 on its way up, 1.5 high, and
        // TurnBack at 0.75 on its way down, 4.5 high.
        run(1.25);
        EXPECT_NEAR(height(), y, 0.01f) << atEnd;
    }
}

TEST_F(TimelinesTest, ShowsItsCameras) {
    game.scene().create("gameplay", {.position = {0, 100, 0}}).add<VirtualCamera>();
    TimelineDirector& director =
        open(R"({"camera": "wide", "until": 1}, {"camera": "close", "at": 1, "until": 3, "blend": 1})",
             R"("timeline": "Real", )");
    game.runFrames(1);
    Scope frozen;
    game.clock.scale.hold(frozen, 0);
    director.play();
    auto height = [&] { return std::round(game.cameras.view().eye.position.y); };
    // At 0.5 the wide camera shows alone. At 1.5 the blend from 50 to 5 is half done, about 27.5,
    // and at 2.5 it is over. After the skip the view returns to the gameplay camera at 100.
    run(0.5);
    EXPECT_EQ(height(), 50) << "a cut";
    run(1);
    EXPECT_TRUE(game.cameras.blending());
    EXPECT_NEAR(height(), 27, 5) << "half way";
    run(1);
    EXPECT_EQ(height(), 5);
    director.skip();
    game.clock.scale.release(frozen);
    run(2);
    EXPECT_EQ(height(), 100);
}

/// Neither tenths of a second nor sixtieths are exact numbers.
TEST_F(TimelinesTest, FromItsFirstPictureOnACameraIsWhereItsKeysBegin) {
    // The same text makes the cues and the number of frames: 1.6 seconds are 96 frames. If the
    // camera came on before its first key took hold, the picture would be taken from x = 0, where
    // the template puts it.
    for (const std::string at : {"1.6", "3.2", "3.4"}) {
        open(R"({"camera": "wide", "until": )" + at + R"(}, {"camera": "close", "at": )" + at +
             R"(}, {"animate": "close", "position": [[)" + at + ", 40, 0, 0], [9, 40, 0, 0]]}",
             R"("timeline": "Real", )")
            .play();
        run(std::stod(at));
        EXPECT_EQ(game.cameras.view().eye.position.x, 40) << at;
        // Ends this scene, which would otherwise last until its key at 9, before the next one
        // shows its cameras.
        stage.director->skip();
    }
}

TEST_F(TimelinesTest, MistakesAreNamedWhenItIsMade) {
    // A key of three numbers where time and place need four, keys that go back in time, and a
    // field that does not exist. Each is logged once, although several frames are run.
    for (const char* wrong : {R"({"animate": "prop", "position": [[0, 1, 2]]})",
                              R"({"animate": "prop", "position": [[1, 0, 0, 0], [0, 0, 0, 0]]})",
                              R"({"animate": "prop", "field": "Recorder.none", "values": [[0, 1]]})"}) {
        open(wrong).play();
        run(0.1);
        EXPECT_EQ(takeLog().size(), 1u) << wrong;
    }
}
