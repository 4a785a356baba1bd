/*
 * Runs the Application with a window in memory and follows it from start to end: how it quits,
 * what it does on signals, when it keeps the screen awake and how SDL events become input. The
 * tests steer it from inside, through engine.draw or a component, because run() comes back just
 * when the engine is quitting. Where a real window would have started a part of SDL, the test
 * starts it and ends it again. PictureClock is tried alone, with made-up times.
 */
#include "engine/application/application.h"

#include <SDL.h>

#include <csignal>

#include "engine/application/picture_clock.h"
#include "tests/engine/recorder.h"

static const Window::Options inMemory{.title = "test", .size = {640, 360}, .place = Window::Place::Memory};

TEST(Application, RunsUntilTheGameQuitsAndLetsItFinish) {
    int frames = 0, pictures = 0;
    {
        Application application(inMemory);
        Recorder& a = application.engine.scene().create("a").add<Recorder>();
        a.inFrame = [&] { application.engine.quitting = ++frames >= 5; };
        application.engine.draw = [&] { ++pictures; };
        // Clears the record, and so does the take() after the run, so that the last line sees just
        // what the end of the Application brings about.
        Recorder::take();
        application.run();
        EXPECT_GE(frames, 5);
        EXPECT_GE(pictures, 1);
        Recorder::take();
    }
    EXPECT_EQ(Recorder::take(), "a.disable a.unload");
}

TEST(Application, QuitsWhenItIsToldToEndOrItsTerminalIsClosed) {
    SDL_InitSubSystem(SDL_INIT_EVENTS);  // as a window does
    // A process started with nohup inherits this signal as ignored. Setting the default first
    // makes the test independent of that, and the former handling is put back at the end.
    const auto former = std::signal(SIGHUP, SIG_DFL);
    for (int signal : {SIGTERM, SIGHUP}) {
        Application application(inMemory);
        int frames = 0;
        application.engine.draw = [&] {
            if (++frames == 3) std::raise(signal);
            // Ends the run if the signal does not; the count then reaches 30 and the expectation
            // fails. The |= keeps a quitting that was already set.
            application.engine.quitting |= frames == 30;
        };
        application.run();
        EXPECT_LT(frames, 30) << signal;
    }
    std::signal(SIGHUP, former);
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST(Application, TheScreenStaysBrightOnlyForAPlayerWhoWatchesABattle) {
    // Has to be set before the video part starts, and spares the test a real display.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    SDL_InitSubSystem(SDL_INIT_VIDEO);  // as a window does
    {
        Application application(inMemory);
        Engine& engine = application.engine;
        auto tell = [](Uint8 what) {
            SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = what}};
            SDL_PushEvent(&event);
        };
        std::string seen;
        auto look = [&] { seen += SDL_IsScreenSaverEnabled() ? "dark " : "bright "; };
        Scope battle;
        // Each picture looks first and then takes a step, so a word shows what the step before has
        // done: "dark" before the hold, "bright" after it, "dark" without focus, "bright" with it.
        // The next "dark" comes from the pause. The fifth picture is dark although the battle
        // still holds the screen awake, so being restored is not enough without the focus. The
        // sixth step quits, and no picture may follow it.
        const std::vector<std::function<void()>> steps{
            [&] { engine.display.awake.hold(battle); },    [&] { tell(SDL_WINDOWEVENT_FOCUS_LOST); },
            [&] { tell(SDL_WINDOWEVENT_FOCUS_GAINED); },   [&] { tell(SDL_WINDOWEVENT_MINIMIZED); },
            [&] { engine.display.awake.release(battle); }, [&] { engine.quitting = true; }};
        engine.pausing.subscribe(battle, [&] {
            // A pause that comes with quitting stays out of the record.
            if (engine.quitting) return;
            seen += "minimised: ";
            look();
            tell(SDL_WINDOWEVENT_RESTORED);
        });
        size_t step = 0;
        engine.draw = [&] {
            look();
            steps[step++]();
        };
        application.run();
        EXPECT_EQ(seen, "dark bright dark bright minimised: dark dark dark ");
    }
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
}

TEST(Application, TellsTheGameWhatTheDevicesDo) {
    Application application(inMemory);
    application.engine.draw = nullptr;
    Input& input = application.engine.input;
    Devices devices(application.window, input);
    SDL_Event key{}, button{}, finger{};
    key.type = SDL_KEYDOWN;
    button.type = SDL_MOUSEBUTTONDOWN;
    button.button.button = SDL_BUTTON_RIGHT;
    finger.type = SDL_FINGERDOWN;
    finger.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 4, .x = 0.5f, .y = 0.25f};
    // Several codes share a name with another key: the keypad's enter gives "enter", the back key
    // "escape" and the right shift "shift".
    for (SDL_Keycode code :
         {SDLK_w, SDLK_1, SDLK_KP_ENTER, SDLK_AC_BACK, SDLK_PAGEUP, SDLK_RSHIFT, SDLK_F12, SDLK_LEFT}) {
        key.key.keysym.sym = code;
        devices.handle(key);
    }
    devices.handle(button);
    devices.handle(finger);
    application.engine.runFrames(1);
    for (const char* name : {"w", "1", "enter", "escape", "pageup", "shift", "f12", "left", "right button"})
        EXPECT_TRUE(input.pressed(name)) << name;
    ASSERT_EQ(input.fingers.all().size(), 1u);
    // SDL gives fingers as parts of the window: 0.5 of 640 is 320 and 0.25 of 360 is 90.
    EXPECT_EQ(input.fingers.all()[0].position, Vector2(320, 90));
}

TEST(PictureClock, GivesAnEvenBeatAndLosesNoTime) {
    PictureClock clock;
    double measured = 0, given = 0;
    for (int i = 0; i < 600; ++i) {
        // The times go round through about 13.7, 16.7 and 19.7 ms, with a mean of 1/59.9 s.
        double trembling = 1 / 59.9 + (i % 3 - 1) * 0.003, seconds = clock.next(trembling, 60);
        measured += trembling;
        given += seconds;
        EXPECT_NEAR(seconds, 1 / 60.0, 0.0005);
    }
    // Always giving 1/60 s would not do: it falls short by about 0.000028 s each time, which makes
    // 0.0167 s after 600 pictures.
    EXPECT_NEAR(given, measured, 0.01);
    EXPECT_NEAR(clock.next(0.1, 60), 0.1, 0.002) << "a hitch is a hitch";
}
