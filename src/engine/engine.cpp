#include "engine/engine.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "engine/interface/interface.h"
#include "engine/time/next_picture.h"

/// False when it failed.
static bool callSafely(const char* place, const std::function<void()>& function) {
    bool isDone = !function;
    if (function)
        guarded([&] { return place; },
                [&] {
                    function();
                    isDone = true;
                });
    return isDone;
}

static Engine* currentEngine = nullptr;
static Event<> pictureDrawn;

Wait nextPicture() { return pictureDrawn; }

Engine::Engine(const std::vector<std::string>& templateFolders)
    : templates(templateFolders), previous(std::exchange(currentEngine, this)) {}

/// The last hooks run while all scenes are still there, and this is still the running engine.
Engine::~Engine() {
    for (auto scene = scenes.all().rbegin(); scene != scenes.all().rend(); ++scene) (*scene)->unload();
    currentEngine = previous;
}

Engine& Engine::current() {
    if (!currentEngine) throw std::logic_error("no engine is running");
    return *currentEngine;
}

/// How many frames are due for a picture. Where each lasts one frame, or two, chance would decide how late the world is
/// seen, and now and then a picture had a frame too few and the next one too many. So the frames keep step with such
/// pictures, and come gently to where each of them shows almost the end of its last frame.
static double framesFor(double elapsedSeconds, double waitingFrames) {
    constexpr double mostDifference = 0.03, almostEnd = 0.9, gently = 0.05;
    const double frames = elapsedSeconds / Clock::frameSeconds, whole = std::max(1.0, std::round(frames));
    return std::abs(frames - whole) > mostDifference ? frames : whole + (almostEnd - waitingFrames) * gently;
}

void Engine::advance(double elapsedSeconds) {
    constexpr double mostFramesAtOnce = 6;  // after a hitch the game is late instead of busy catching up
    waitingFrames = std::min(waitingFrames + framesFor(elapsedSeconds, waitingFrames), mostFramesAtOnce);
    clock.watchSeconds += elapsedSeconds;
    bool ran = false;
    for (; waitingFrames >= 1 - Clock::rounding; waitingFrames -= 1) {
        if (ran) finishFrame();
        logic();
        ran = true;
    }
    picture(float(std::max(0.0, waitingFrames)));
    if (ran) finishFrame();
}

void Engine::runFrames(int count) {
    for (int i = 0; i < count; ++i) {
        clock.watchSeconds += Clock::frameSeconds;
        logic();
        picture(1);
        finishFrame();
    }
}

bool Engine::runUntil(const std::function<bool()>& condition, double limit) {
    for (double end = clock.realSeconds + limit; !condition(); runFrames(1))
        if (clock.realSeconds >= end) return false;
    return true;
}

void Engine::logic() {
    scenes.changeIfAsked();
    ++clock.frame;
    clock.realSeconds += Clock::frameSeconds;
    input.beginFrame(float(Clock::frameSeconds), cameras.size.y);

    float scale = clock.scale.lowest(clock.normalScale);
    if (scale == 1) scale -= float(waitingSteps);  // after slow motion, steps and frames fall together again
    clock.gameSecondsPassed = Clock::frameSeconds * scale;
    clock.gameSeconds += clock.gameSecondsPassed;
    clock.frameTime = float(Clock::frameSeconds);
    uint64_t before = clock.gameFrame;
    scenes.each(&Scene::startHooks);
    for (waitingSteps += scale; waitingSteps >= 1 - Clock::rounding; waitingSteps -= 1) {
        clock.gameFrameBefore = clock.gameFrame++;
        DrawTime::beginStep();
        scenes.each(&Scene::physicsStepHooks);
        physics.step(Clock::frameSeconds);
        scheduler.runPhysicsStep();
        scenes.each(&Scene::startHooks);  // of what the step has made
    }
    clock.gameFrameBefore = before;
    clock.frameTime = float(Clock::frameSeconds * scale);
    DrawTime::beginFrameHooks();
    scenes.each(&Scene::frameHooks);
    scheduler.runDue();
    followMotion();
    callSafely("sound", [this] { sound.step(); });
    callSafely("layout", layout);
}

/// How far things are drawn on their way to the last physics step. Nothing ever goes back, also when time slows down.
float Engine::stepPart(float sinceFrame) const {
    const float least = drawnStep == DrawTime::lastStep ? DrawTime::sinceStep : 0;
    return std::clamp(float(waitingSteps) + sinceFrame * clock.frameTime / float(Clock::frameSeconds), least, 1.f);
}

/// Late-frame hooks, cameras and effects see `drawn()` as it will be at the end of this frame. What follows that stays
/// beside it also in slow motion, when many frames pass between two steps.
void Engine::followMotion() {
    float drawn = std::exchange(DrawTime::sinceStep, stepPart(1));
    DrawTime::sinceFrame = 1;
    scenes.each(&Scene::lateFrameHooks);
    cameras.update();
    scenes.each(&Scene::destructionHooks);
    scenes.settleSleep();
    effects.density = drawing.quality.particles();
    callSafely("effects", [this] { effects.step(clock); });
    DrawTime::sinceStep = drawn;
}

void Engine::picture(float sinceFrame) {
    DrawTime::sinceStep = stepPart(sinceFrame);
    drawnStep = DrawTime::lastStep;
    DrawTime::sinceFrame = sinceFrame;
    DrawTime::drawing = true;
    isDrawn = callSafely("drawing", draw);
    DrawTime::drawing = false;
    pictureDrawn.raise();
}

void Engine::finishFrame() {
    scenes.each(&Scene::freeMemory);
    scheduler.runEndOfFrame();
    tellLog([this](const LogEntry& entry) { logged.raise(entry); });
}
