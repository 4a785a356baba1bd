/*
 * Tests how the game talks to its publisher: bug reports written by players, error reports sent on
 * their own, and the check for a newer version. A loopback server plays both services; tests set
 * its answers by path and then look at what it has heard. ReportsTest writes a key file that
 * points to this server and has to be loaded before anything is sent. Because requests run on
 * other threads, results are awaited with waitFor instead of counting frames.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "engine/base/log.h"
#include "foundation/build_version.h"
#include "foundation/constants.h"
#include "foundation/network/trello_api_service.h"
#include "foundation/network/version_api_service.h"
#include "foundation/service_keys.h"
#include "menus/reports/bug_report_ui_controller.h"
#include "menus/reports/log_reporter_service.h"
#include "menus/reports/version_service.h"
#include "tests/foundation/loopback_server.h"
#include "tests/menus/menu_fixture.h"
#include "tests/other_threads.h"

namespace reports_test {
using namespace testing;

/// A game whose publisher has a board and a list of versions, on this machine.
struct ReportsTest : MenuTest {
    ReportsTest() {
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete when readFrom opens it. The & in the key is there to test the escaping.
        std::ofstream(keys) << R"({"trello_url": ")" << server.url
                            << R"(", "trello_api_key": "k&y", "trello_api_token": "t",
            "trello_board_id": "b1", "trello_bug_list_id": "bugs", "trello_exception_list_id": "errors",
            "github_url": ")"
                            << server.url << R"(", "github_repository": "us/orvik"})";
        ServiceKeys::readFrom(keys);
        // The answers for a smooth run: the board is found among the member's boards, then its
        // lists, then the cards. Tests replace single entries to break one step.
        server.answers = {{"1/members/me", LoopbackServer::response(R"({"boards": [{"id": "b0"}, {"id": "b1"}]})")},
                          {"1/boards/b1", LoopbackServer::response(R"({"lists": [{"id": "bugs"}, {"id": "errors"}]})")},
                          {"1/lists/errors/cards", LoopbackServer::response("[]")},
                          {"1/cards/", LoopbackServer::response("{}")}};
    }
    ~ReportsTest() override {
        std::filesystem::remove(keys);
        // Reading a file that is gone clears the keys, so later tests do not talk to a server that
        // no longer exists.
        ServiceKeys::readFrom(keys);
    }
    void waitFor(const std::function<bool()>& condition) { ASSERT_TRUE(awaitOthers(menuGame, condition)); }
    int timesHeard(const std::string& text) const {
        const std::string heard = server.heard();
        int times = 0;
        // The step of one moves past the last find; without it the same place would be found
        // forever.
        for (size_t at = 0; (at = heard.find(text, at)) != std::string::npos; ++at) ++times;
        return times;
    }
    const std::filesystem::path keys =
        std::filesystem::temp_directory_path() / ("orvik_keys_" + std::to_string(getpid()) + ".json");
    LoopbackServer server;
};

struct BugReportTest : ReportsTest {
    BugReportTest() { open(); }
    // Hides the open of MenuTest: here it puts up the form itself, in whatever scene is there.
    void open() {
        menuGame.scene().create("form").add<BugReportUIController>();
        menuGame.runFrames(30);
    }
    BugReportModel& form() { return the<BugReportUIController>().model; }
    void fillAndSend() {
        form().summary = "It sank";
        form().reproduceSteps = "Steer left";
        tap("send");
    }
};

TEST_F(BugReportTest, ArrivesAsACardAndTheFormGoes) {
    // An empty form is refused before anything goes out, so the server has heard nothing.
    tap("send");
    EXPECT_EQ(form().alert, "msg_bug_report_invalid");
    EXPECT_EQ(server.heard(), "");
    fillAndSend();
    waitFor([&] { return form().alert == "msg_bug_report_success"; });
    // The & of the key arrives as %26. Unescaped, it would end the parameter after the k.
    EXPECT_THAT(server.heard(), HasSubstr("1/members/me?key=k%26y&token=t&boards=all"));
    EXPECT_THAT(server.heard(),
                HasSubstr("name=\"name\"\r\n\r\n(" + std::string(BuildVersion::number) + ") It sank\r\n"));
    // A field left empty keeps its heading, so that each card has the same layout.
    EXPECT_THAT(server.heard(),
                HasSubstr("###Steps to Reproduce\nSteer left\n___\n###Expected Behavior\n\n___\n###System"));
    EXPECT_THAT(server.heard(), HasSubstr("name=\"idList\"\r\n\r\nbugs\r\n"));
    EXPECT_THAT(server.heard(), HasSubstr("name=\"due\"\r\n\r\nnull\r\n"));
    EXPECT_THAT(server.heard(), Not(HasSubstr("fileSource")));
    // The message of success stays for a moment, then the form closes by itself.
    menuGame.runFrames(180);
    EXPECT_EQ(find<BugReportUIController>(), nullptr);
}

TEST_F(BugReportTest, WhatDidNotArriveIsKept) {
    const auto working = server.answers;
    // Each round breaks a later step: an unreadable reply, no boards, a board without the list for
    // bugs, and a refused card.
    for (auto [path, answer] : {std::pair<std::string, std::string>{"1/members/me", "nonsense"},
                                {"1/members/me", R"({"boards": []})"},
                                {"1/boards/b1", R"({"lists": [{"id": "errors"}]})"},
                                {"1/cards/", ""}}) {
        server.answers = working;
        server.answers[path] = LoopbackServer::response(answer, answer.empty() ? "401 Unauthorized" : "200 OK");
        fillAndSend();
        // While sending goes on, the message of the last round must be gone. Otherwise the wait
        // below would take the old failure for the new one.
        EXPECT_TRUE(form().alert.empty() || !form().isSending) << "nobody knows yet how it goes this time";
        waitFor([&] { return form().alert == "msg_bug_report_failed"; });
        EXPECT_FALSE(form().isSending);
        // The text must survive a failure, so that the player can send it again without typing.
        EXPECT_EQ(form().summary, "It sank") << path << answer;
    }
    EXPECT_EQ(timesHeard("POST /1/cards/"), 1) << "only the last one came that far";
}

TEST_F(BugReportTest, CanBeGivenUpWhileTheServerIsSilent) {
    // With no answers set the request stays open. Another send is refused meanwhile, but the way
    // back is free.
    server.answers.clear();
    fillAndSend();
    EXPECT_TRUE(form().isSending);
    EXPECT_FALSE(tap("send"));
    EXPECT_TRUE(tap("back"));
    EXPECT_EQ(find<BugReportUIController>(), nullptr);
}

struct ErrorReportTest : ReportsTest {
    ErrorReportTest() {
        // Reports go out for players alone; the test with a developer's build below hears nothing.
        Constants::isEditorOrDebug = false;
        // In the lasting scene, so that the reporter stays when scenes change.
        menuGame.scenes.lasting().create("reports").add<LogReporterService>();
        logSink = [](LogLevel, const std::string&) {};
    }
    static void fail(const std::string& what, const std::string& where = "the pump") {
        // Thrown and caught, since an error that is merely logged makes no report.
        guarded([&] { return where; }, [&] { throw std::runtime_error(what); });
    }
};

TEST_F(ErrorReportTest, AnErrorInEveryFrameAndShipMakesOneCard) {
    for (int i = 0; i < 300; ++i) {
        // The place differs each time but the message does not, so 300 failures must count as one
        // error.
        fail("leaks", "the pump of ship " + std::to_string(i));
        menuGame.runFrames(1);
    }
    waitFor([&] { return timesHeard("POST /1/cards/") == 1; });
    // Long enough for a second card to show up, if one were on its way.
    menuGame.runFrames(60 * 20);
    EXPECT_EQ(timesHeard("POST /1/cards/"), 1);
    EXPECT_THAT(server.heard(), HasSubstr(") leaks: "));
    EXPECT_THAT(server.heard(), HasSubstr("###Stack Trace\n```\n"));
}

TEST_F(ErrorReportTest, AKnownErrorGetsAComment) {
    // Filled in the first round, where a developer's build sends nothing. The second round then
    // meets a server that already has a card of this name.
    std::string name;
    menuGame.logged.subscribe(menuGame.scene(),
                              [&](const LogEntry& entry) { name = LogReporterService::getCardName(entry); });
    for (bool isDeveloper : {true, false}) {
        Constants::isEditorOrDebug = isDeveloper;
        // The same call fails in both rounds, because the name contains the first two calls of the
        // trace and has to come out the same.
        fail("leaks");
        menuGame.runFrames(1);
        if (!isDeveloper) break;
        std::string escaped;
        // Quotes and backslashes in a function's name would break the JSON of the answer.
        for (char letter : name)
            escaped += letter == '"' || letter == '\\' ? std::string("\\") + letter : std::string(1, letter);
        server.answers["1/lists/errors/cards"] =
            LoopbackServer::response(R"([{"id": "c7", "name": ")" + escaped + R"("}])");
        server.answers["1/cards/c7/actions/comments"] = LoopbackServer::response("{}");
    }
    waitFor([&] { return timesHeard("POST /1/cards/c7/actions/comments") == 1; });
    // The text is ###Stack Trace, a line break and three backticks, escaped for a URL.
    EXPECT_THAT(server.heard(), HasSubstr("&text=%23%23%23Stack%20Trace%0A%60%60%60%0A"));
    // The space after the path matters: it matches a new card but not the comment, whose path goes
    // on.
    EXPECT_EQ(timesHeard("POST /1/cards/ "), 0);
}

TEST_F(ErrorReportTest, DevelopersAndPlainErrorsAreNotReported) {
    logError("the pump", "drips");
    menuGame.runFrames(10);
    Constants::isEditorOrDebug = true;
    fail("leaks");
    menuGame.runFrames(60);
    EXPECT_EQ(server.heard(), "");
}

TEST(ErrorReport, ACardIsNamedAfterTheFirstTwoCalls) {
    const std::string version = "(" + std::string(BuildVersion::number) + ") ";
    // At most two lines of the trace are used. A line break after the first is enough for the
    // comma, even if nothing follows.
    for (auto [trace, name] : {std::pair{"", "pump leaks: "},
                               {"a", "pump leaks: a"},
                               {"a\n", "pump leaks: a, "},
                               {"a\nb\nc", "pump leaks: a, b"}})
        EXPECT_EQ(LogReporterService::getCardName({LogLevel::Exception, "", "pump leaks", trace}), version + name);
}

TEST(Versions, AreComparedPartByPart) {
    auto v = [](const char* text) { return Version::read(text); };
    // Two to four parts are allowed, made of digits alone, so a leading v, a suffix, a gap or a
    // space makes the text no version.
    for (const char* wrong : {"v1.2", "1", "1.2-beta", "1..2", "1.2.", "", "-1.2", "1.2.3.4.5", "1. 2"})
        EXPECT_FALSE(v(wrong)) << wrong;
    // A missing part ranks below a 0. Parts compare as numbers, so 10 comes after 9 although the
    // text would sort before it.
    EXPECT_LT(v("1.2"), v("1.2.0"));
    EXPECT_LT(v("1.9.9"), v("1.10"));
    EXPECT_EQ(v("1.2.0"), v("1.2.0"));
}

struct VersionCheckTest : ReportsTest {
    VersionCheckTest() { menuGame.scenes.lasting().create("version").add<VersionService>(); }
    /// The key of the pop-up that the player gets; empty when there is none.
    std::string ask(const std::string& answer) {
        server.answers["repos/us/orvik/tags"] = answer;
        server.forget();
        VersionApiService::getLatestVersion(
            menuGame.scene(), [&](std::optional<Version> newest, const std::string& error) {
                // An empty optional is less than any version, so a list without tags counts as up
                // to date.
                result = !error.empty() ? "error" : newest > Version::read("1.2") ? "newer" : "up to date";
            });
        // Wipes the result of the last question. The callback must come later than this line,
        // during the wait, or its answer would be lost.
        result.clear();
        waitFor([&] { return !result.empty(); });
        return result;
    }
    std::string result;
};

TEST_F(VersionCheckTest, TellsWhetherThereIsANewerOne) {
    auto tags = [](const std::string& names) { return LoopbackServer::response("[" + names + "]"); };
    // The tag v1.3.0 would be newer but is not readable as a version, so 1.2 is the highest and
    // equals the own one.
    EXPECT_EQ(ask(tags(R"({"name": "1.1", "commit": {"sha": "x"}}, {"name": "v1.3.0"}, {"name": "1.2"})")),
              "up to date");
    // 1.2.0 has one part more than 1.2 and therefore ranks above it.
    EXPECT_EQ(ask(tags(R"({"name": "1.1"}, {"name": "1.2.0"})")), "newer");
    EXPECT_EQ(ask(tags("")), "up to date");
    EXPECT_EQ(ask(LoopbackServer::response("{}")), "error");
    EXPECT_EQ(ask(LoopbackServer::response("gone", "404 Not Found")), "error");
    EXPECT_THAT(server.heard(), HasSubstr("Accept: application/vnd.github+json"));
    EXPECT_THAT(server.heard(), Not(HasSubstr("Authorization")));
}

TEST_F(VersionCheckTest, TheMenuNeverWaitsForIt) {
    open("MenuScene");
    // The request is out and stays unanswered, as no answer is set for it. The buttons have to
    // work all the same.
    waitFor([&] { return !server.heard().empty(); });
    EXPECT_TRUE(tap("start")) << "the server is silent";
    EXPECT_TRUE(tap("play"));
    auto isTold = [this] { return menuGame.interface->find("version_check_title_progress") != nullptr; };
    EXPECT_TRUE(isTold());
    open("HangarScene");
    // The note about the running check belongs to the menu and must not follow the player into the
    // hangar.
    EXPECT_FALSE(isTold());
}

TEST_F(VersionCheckTest, ANewerVersionIsToldInTheMenu) {
    server.answers["repos/us/orvik/tags"] = LoopbackServer::response(R"([{"name": "99.0"}])");
    open("MenuScene");
    bool isTold = false;
    // Stays true once the pop-up was answered, so asking the condition again taps nothing else.
    waitFor([&] { return isTold = isTold || menuGame.interface->tap("answer"); });
    menuGame.runFrames(60);
    EXPECT_TRUE(tap("start"));
}

TEST_F(VersionCheckTest, ARefusalIsToldOnceInARun) {
    server.answers["repos/us/orvik/tags"] = LoopbackServer::response("", "500 Oops");
    open("MenuScene");
    bool isTold = false;
    waitFor([&] { return isTold = isTold || menuGame.interface->tap("answer"); });
    // A second visit to the menu in the same run must neither ask the server again nor show the
    // message again.
    open("MenuScene");
    menuGame.runFrames(120);
    EXPECT_EQ(timesHeard("GET /repos/us/orvik/tags"), 1);
}

TEST_F(ReportsTest, WithoutKeysNothingIsAskedOrOffered) {
    // The constructor has already loaded the keys, so they are taken away again before the menu
    // opens. Without them the button for bug reports cannot be tapped.
    std::filesystem::remove(keys);
    ServiceKeys::readFrom(keys);
    open("MenuScene");
    tap("start");
    EXPECT_FALSE(tap("bugReport"));
    EXPECT_EQ(server.heard(), "");
}

}  // namespace reports_test
