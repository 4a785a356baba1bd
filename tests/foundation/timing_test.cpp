/*
 * Pins down the frame, and the part of it, in which each timing function runs its action, and how
 * tasks react to being held, stopped or orphaned. Work is started from a frame hook, and each run
 * appends a note to one string, which is compared with the expected timetable. The numbers fit
 * frames of 1/60 s: 0.05 s are three frames, or six at half speed.
 */
#include "foundation/timing/timing_extensions.h"
#include "tests/engine/recorder.h"

using namespace TimingExtensions;

/// Notes in which frame after the call something ran: "0" inside the call, "2u" with the frame's routines, "2e" at its
/// end.
struct TimingTest : EngineTest {
    TimingTest() {
        game.runFrames(1);
        game.draw = [this] { drawn = true; };
    }
    /// Calls it from a frame hook, as games do, and runs some frames.
    std::string timesOf(float scale, int frames, const std::function<void(Component&)>& call) {
        Recorder& caller = add("caller");
        game.clock.scale.set(caller, true, scale);
        game.runFrames(1);
        times.clear();
        caller.inFrame = [&] {
            caller.inFrame = {};
            // Taken inside the hook, so frame 0 is the one in which the call happens.
            start = game.clock.frame;
            inside = true;
            call(caller);
            inside = false;
        };
        for (int i = 0; i < frames; ++i) {
            // Reset before each frame and set by the draw hook, so a note can tell the routines,
            // which run before drawing, from the end of the frame.
            drawn = false;
            game.runFrames(1);
        }
        // Ends work that has no end of its own, such as updateUnscaled, which would otherwise
        // write into the times of the next case.
        caller.object().destroy();
        return times;
    }
    void note(const std::string& what = "") {
        times += (times.empty() ? "" : " ") + std::to_string(game.clock.frame - start) +
                 (inside  ? ""
                  : drawn ? "e"
                          : "u") +
                 what;
    }
    std::function<void()> action = [this] { note(); };
    std::function<void(float)> update = [this](float progress) {
        // Progress as a rounded percentage: one frame of 1/60 s out of 0.06 s is 0.278, noted as
        // ":28".
        note(":" + std::to_string(int(std::lround(progress * 100))));
    };
    std::function<void()> complete = [this] { note("!"); };

    std::string times;
    uint64_t start = 0;
    bool inside = false, drawn = false;
};

// A delay in game time stands still in a pause and doubles at half speed, while "real" ignores the
// scale. The task forms take their first step one frame after the call, so 0.05 s end in frame 4
// instead of 3. The repeating forms step twice in frame 1, at 1u and 1e, and then at the end of
// each frame. So 0.06 s give 28, 56 and 83 percent, and the fourth step completes without another
// update.
TEST_F(TimingTest, EachFormHasItsFrameInNormalTimePauseAndSlowMotion) {
    struct Case {
        const char* name;
        std::function<void(Component&)> call;
        const char *normal, *pause, *slow;
    };
    for (const Case& c : std::vector<Case>{
             {"post", [&](auto& c) { post(c, action); }, "0e", "0e", "0e"},
             {"postDelayed, none", [&](auto& c) { postDelayed(c, action); }, "0", "0", "0"},
             {"postDelayed", [&](auto& c) { postDelayed(c, action, 0.05f); }, "3u", "", "6u"},
             {"postDelayed, real", [&](auto& c) { postDelayed(c, action, 0.05f, true); }, "3u", "3u", "3u"},
             {"postTask", [&](auto& c) { postTask(c, action); }, "1e", "1e", "1e"},
             {"postTaskDelayed, none", [&](auto& c) { postTaskDelayed(c, action); }, "1u", "1u", "1u"},
             {"postTaskDelayed", [&](auto& c) { postTaskDelayed(c, action, 0.05f); }, "4u", "", "7u"},
             {"postTaskDelayed, real", [&](auto& c) { postTaskDelayed(c, action, 0.05f, true); }, "4u", "4u", "4u"},
             {"updateUnscaled", [&](auto& c) { updateUnscaled(c, action); }, "1u 1e 2e 3e 4e 5e 6e 7e",
              "1u 1e 2e 3e 4e 5e 6e 7e", "1u 1e 2e 3e 4e 5e 6e 7e"},
             {"updateOverTime", [&](auto& c) { updateOverTime(c, update, complete, 0.06f); }, "1u:28 1e:56 2e:83 3e!",
              "1u:0 1e:0 2e:0 3e:0 4e:0 5e:0 6e:0 7e:0", "1u:14 1e:28 2e:42 3e:56 4e:69 5e:83 6e:97 7e!"},
             {"updateOverTime, real", [&](auto& c) { updateOverTime(c, update, complete, 0.06f, true); },
              "1u:28 1e:56 2e:83 3e!", "1u:28 1e:56 2e:83 3e!", "1u:28 1e:56 2e:83 3e!"},
             {"updateOverTime, no duration", [&](auto& c) { updateOverTime(c, update, complete, 0); }, "1u!", "1u!",
              "1u!"},
             {"updateOverTime, told nobody", [&](auto& c) { updateOverTime(c, {}, {}, 0.06f); }, "", "", ""},
         }) {
        EXPECT_EQ(timesOf(1, 8, c.call), c.normal) << c.name;
        EXPECT_EQ(timesOf(0, 8, c.call), c.pause) << c.name << ", pause";
        EXPECT_EQ(timesOf(0.5f, 8, c.call), c.slow) << c.name << ", slow motion";
    }
}

/// What happens to a task that waits for 0.05 s from its first step on, so that it is due in frame 4.
TEST_F(TimingTest, TasksCanBeHeldAndStoppedAndTellWhenTheyEnd) {
    struct Case {
        const char* name;
        std::map<int, std::function<void(Component&, RoutineTask&)>> acts;  // by frame
        const char* times;
    };
    auto pause = [](auto&, auto& task) { task.pause(); };
    auto resume = [](auto&, auto& task) { task.resume(); };
    auto stop = [](auto&, auto& task) { task.stop(); };
    auto hide = [](auto& c, auto&) { c.object().setActive(false); };
    auto destroy = [](auto& c, auto&) { c.object().destroy(); };
    // A stop takes effect at the task's next step: frame 1 if it has not begun, frame 4 if it is
    // waiting. The wait runs on while the task is held, so a short hold costs nothing and a longer
    // one delays the action until frame 6, when it is resumed. Held before its first step, it
    // begins in frame 3 and needs three more frames. An inactive owner changes nothing; a
    // destroyed one ends the task without even a notice.
    for (const Case& c : std::vector<Case>{{"left alone", {}, "4u 4u-ended"},
                                           {"stopped at once", {{0, stop}}, "1u-stopped"},
                                           {"stopped while it waits", {{2, stop}}, "4u-stopped"},
                                           {"stopped twice", {{2, stop}, {3, stop}}, "4u-stopped"},
                                           {"held while its wait runs out", {{2, pause}, {6, resume}}, "6u 6u-ended"},
                                           {"held for a moment", {{2, pause}, {3, resume}}, "4u 4u-ended"},
                                           {"held before its first step", {{0, pause}, {3, resume}}, "6u 6u-ended"},
                                           {"held and stopped", {{2, pause}, {6, stop}}, "6u-stopped"},
                                           {"its owner is inactive", {{2, hide}}, "4u 4u-ended"},
                                           {"its owner is gone", {{2, destroy}}, ""}}) {
        Recorder& caller = add("caller");
        // The case may destroy the caller, after which the reference must not be used; the handle
        // tells whether it is still there.
        Handle<SceneObject> alive = caller.object();
        // A separate object acts on the task, so the hook keeps running when the caller is hidden
        // or destroyed.
        Recorder& driver = add("driver");
        times.clear();
        // The hook first runs in the next frame, which is counted as 0.
        start = game.clock.frame + 1;
        RoutineTask task;
        for (int frame = 0; frame < 10; ++frame) {
            drawn = false;
            driver.inFrame = [&] {
                if (frame == 0) {
                    task = postTaskDelayed(caller, action, 0.05f);
                    // The scene owns this listener, not the caller, so the silence after the
                    // caller's end is not due to a lost subscription.
                    task.onFinished(game.scene(), [&](bool stopped) { note(stopped ? "-stopped" : "-ended"); });
                }
                if (c.acts.contains(frame)) c.acts.at(frame)(caller, task);
            };
            game.runFrames(1);
        }
        EXPECT_EQ(times, c.times) << c.name;
        EXPECT_FALSE(task.isRunning()) << c.name;
        driver.object().destroy();
        if (alive) alive->destroy();
    }
}

TEST_F(TimingTest, ATaskCanStopItselfInAnyStepAndBeWaitedFor) {
    Scope owner;
    // Step 1 falls among the frame's routines and step 3 at the end of a frame, so both kinds of
    // step are covered.
    for (int last : {1, 3}) {
        int steps = 0;
        RoutineTask task;
        std::string heard;
        // The action uses the variable that is assigned here. That works because the first step
        // comes a frame later, never inside the call.
        task = updateUnscaled(owner, [&] {
            if (++steps == last) task.stop();
        });
        struct Waits {
            // Everything comes in as parameters, which a coroutine keeps in its own frame. The
            // string is written later through the pointer, so it has to live until the task is
            // over. Awaiting gives false for a stopped task.
            static Routine listen(Owner&, RoutineTask task, std::string* heard) {
                *heard = co_await task ? "ended" : "stopped";
            }
        };
        Waits::listen(owner, task, &heard);
        game.runFrames(6);
        EXPECT_EQ(steps, last);
        EXPECT_EQ(heard, "stopped");
        EXPECT_FALSE(task.isRunning());
    }
}

// Three pieces of work fail: the posted one, the one without delay, which throws inside the call
// itself, and the task with an empty function. Each leaves one line in the log, no exception
// reaches the caller, and the task started last still runs.
TEST_F(TimingTest, AFailingActionEndsItsOwnWorkAlone) {
    Recorder& a = add("a");
    auto fail = [] { throw std::runtime_error("broken"); };
    post(a, fail);
    postDelayed(a, fail);
    postTask(a, {});
    int done = 0;
    postTask(a, [&] { ++done; });
    game.runFrames(3);
    EXPECT_EQ(done, 1);
    EXPECT_EQ(takeLog().size(), 3u);
}
