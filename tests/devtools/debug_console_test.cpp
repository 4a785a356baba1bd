/*
 * Logs through the usual functions and reads back the files that a DebugConsoleGUI leaves in a
 * temporary folder. The fixture points to that folder before it creates the console, and written()
 * gives the text of one kind of file. One test looks at content and order, the other at settings
 * under which nothing is written.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <fstream>

#include "foundation/constants.h"
#include "tests/foundation/saves_fixture.h"

namespace debug_console_test {
using namespace testing;

struct DebugConsoleTest : SavesTest {
    DebugConsoleTest() {
        Constants::isEditorOrDebug = true;
        useFolder(folder);
        game.templates.add("console", R"({"components": {"DebugConsoleGUI": {}}})");
        // A slash cannot stand in a file name; written() expects an underscore in its place.
        game.scene().instantiate("console").name = "bridge/log";
        logSink = [](LogLevel, const std::string&) {};
    }
    ~DebugConsoleTest() override {
        useFolder({});
        std::filesystem::remove_all(folder);
    }
    /// Of the only file there.
    std::string written(const std::string& kind) {
        // Lines may still be on their way, so the frame and finish() come before the look at the
        // folder.
        game.runFrames(1);
        IOService::files().finish();
        if (!std::filesystem::exists(folder / "Logs" / kind)) return "";
        std::filesystem::directory_iterator files(folder / "Logs" / kind);
        EXPECT_THAT(files->path().filename().string(), MatchesRegex("bridge_log-[0-9]{8}_[0-9]{8}\\.txt"));
        std::ifstream in(files->path());
        return {std::istreambuf_iterator(in), {}};
    }
    // The process id keeps test processes apart that run side by side.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("orvik_console_" + std::to_string(getpid()));
};

TEST_F(DebugConsoleTest, WhatIsWrongStandsInTwoFilesInOrder) {
    logInfo("all is well");
    for (int i = 0; i < 100; ++i) logWarning("leak " + std::to_string(i));
    logError("the pump", "stopped");
    const std::string text = written("log"), traces = written("stacktrace");
    EXPECT_THAT(text, MatchesRegex("\\[Warning\\]\\[[0-9_]{17}\\]: leak 0\n(.|\n)*\\[Error\\].*: the pump: stopped\n"));
    // 100 warnings and one error; the info line is left out.
    EXPECT_EQ(std::ranges::count(text, '\n'), 101);
    EXPECT_LT(text.find("leak 41\n"), text.find("leak 42\n"));
    EXPECT_EQ(std::ranges::count(traces, '\n'), 101) << "also a line without a trace";
}

TEST_F(DebugConsoleTest, PlayersAndPhonesWriteNone) {
    for (bool* isOff : {&Constants::isEditorOrDebug, &Constants::isForceDebugMobile}) {
        *isOff = !*isOff;
        // The flag stays turned over until written() has run its frame.
        logWarning("leak");
        EXPECT_EQ(written("log"), "");
        *isOff = !*isOff;
    }
}

}  // namespace debug_console_test
