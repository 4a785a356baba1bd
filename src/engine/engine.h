#pragma once

#include <functional>
#include <memory>

#include "engine/application/display.h"
#include "engine/cameras/cameras.h"
#include "engine/drawing/drawing.h"
#include "engine/effects/effects.h"
#include "engine/input/input.h"
#include "engine/models/models.h"
#include "engine/physics/physics.h"
#include "engine/scene/scenes.h"
#include "engine/scene/templates.h"
#include "engine/sound/sound.h"
#include "engine/time/clock.h"
#include "engine/time/scheduler.h"

namespace ui {
class Interface;
}

/// All that a running game stands on: time, physics, scenes and what else components reach through `engine()`. It runs
/// them frame by frame, with or without a window.
///
/// Order of a frame: input; start hooks of what is new; physics steps, each with step hooks, motion, contacts; frame
/// hooks; routines and tweens that are due; late-frame hooks; cameras; destruction hooks; effects and sound; layout;
/// drawing; end-of-frame work.
class Engine {
public:
    /// Templates come from these folders and those inside them.
    explicit Engine(const std::vector<std::string>& templateFolders = {});
    ~Engine();
    /// The engine of the running game, for services that no scene owns. Components use their own `engine()`.
    static Engine& current();

    GameClock clock;
    Scheduler scheduler{clock};
    Templates templates;
    Models models;
    Physics physics;
    Cameras cameras{*this};
    Input input;
    /// What the player sees and touches besides the scene. A game without a screen has none.
    std::unique_ptr<ui::Interface> interface;
    Display display;
    Drawing drawing;
    fx::Effects effects;
    Sound sound{*this};
    Scenes scenes{*this};
    Scene& scene() { return scenes.current(); }

    std::function<void()> layout, draw;
    /// False when the last picture could not be drawn.
    bool isDrawn = true;
    /// Set to leave the game: the application ends after this frame, with all last hooks.
    bool quitting = false;
    /// The player turns to another program and may never come back, or ends this one. All is still there.
    Event<> pausing;
    /// The player turns to another window, or to another program on his phone. Unlike after `pausing`, the game may go
    /// on without him.
    Event<> leftUnattended;
    /// He has not come back yet.
    bool isUnattended = false;
    /// Each message of the log, whichever thread wrote it, at the end of the frame.
    Event<const LogEntry&> logged;

    /// For a real clock: runs the frames that are due after so many seconds, and draws once.
    void advance(double elapsedSeconds);
    /// For tests and fast time: runs frames back to back, each drawn once.
    void runFrames(int count);
    /// Runs frames until the condition holds; false when that took longer than so many seconds of the real clock, which
    /// runs on while the game stands still.
    bool runUntil(const std::function<bool()>& condition, double limit);

private:
    void logic();
    void followMotion();
    void picture(float sinceFrame);
    float stepPart(float sinceFrame) const;
    void finishFrame();

    Engine* previous;
    double waitingFrames = 0, waitingSteps = 0;
    uint32_t drawnStep = 0;
};
