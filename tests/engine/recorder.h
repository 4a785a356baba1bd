/*
 * Gives tests a running engine and a component that notes each of its hook calls in a text shared
 * by all recorders, so one string shows the order of calls across objects. A test creates
 * recorders, may hang actions on the frame, step and destroy hooks, runs frames and takes the
 * text, which empties it. The fixture also collects logged errors and fails the test over those
 * that were not taken.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/engine.h"

/// Writes down which hook was called when: "a.create b.create a.enable …".
class Recorder : public Component {
public:
    static inline std::string calls;
    static std::string take() { return std::exchange(calls, ""); }
    void note(const std::string& what) const { calls += (calls.empty() ? "" : " ") + object().name + "." + what; }

    int value = 0;
    Handle<Recorder> other;
    std::map<std::string, std::vector<Handle<SceneObject>>> marks;
    Event<> happened;
    std::function<void()> inFrame, inStep, atEnd;

    void fields(Fields& f) override {
        f("value", value);
        f("other", other);
        f("marks", marks);
    }
    /// A copy, because it may replace itself.
    static void run(std::function<void()> action) {
        if (action) action();
    }
    void hear(int n) { note("heard" + std::to_string(n)); }

    void onCreate() override { note("create"); }
    void onEnable() override { note("enable"); }
    void onStart() override { note("start"); }
    void onPhysicsStep(float) override {
        note("step");
        run(inStep);
    }
    void onFrame(float) override {
        note("frame");
        run(inFrame);
    }
    void onLateFrame(float) override { note("late"); }
    void onDisable() override { note("disable"); }
    void onDestroy() override {
        // Tells an object's end together with its scene from a single destroy.
        note(scene().unloading() ? "unload" : "destroy");
        run(atEnd);
    }
    void onContactEnter(const Contact&) override { note("enter"); }
    void onContactStay(const Contact&) override { note("stay"); }
    void onContactExit(const Contact&) override { note("exit"); }
};

/// A running game. An error in the log that the test did not take fails it.
struct EngineTest : testing::Test {
    explicit EngineTest(const std::vector<std::string>& templateFolders = {}) : game(templateFolders) {
        // The text is static and outlives a test, so each one starts by emptying it.
        Recorder::take();
        tellLog([](const LogEntry&) {});  // what another test has left
        logSink = [this](LogLevel level, const std::string& line) {
            if (level >= LogLevel::Error) log.push_back(line);
        };
    }
    // Runs while the engine is still alive, as members are destroyed after this body.
    ~EngineTest() override { EXPECT_EQ(log, std::vector<std::string>{}); }
    Recorder& add(const std::string& name, const Placement& placement = {}) {
        return game.scene().create(name, placement).add<Recorder>();
    }
    // Hands over the errors and forgets them, so expected ones no longer fail the test.
    std::vector<std::string> takeLog() { return std::exchange(log, {}); }

    // Stands before the engine so that it is destroyed after it and can still receive lines while
    // the engine shuts down.
    std::vector<std::string> log;
    Engine game;
};
