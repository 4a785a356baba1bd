/*
 * Sends real requests over the loopback interface and checks what the web layer makes of the
 * answers: redirects, refusals, silence, oversized bodies, forms and the time from a service.
 * `ask` starts a request and lets the game run until its callback has delivered. Callbacks belong
 * to a scope or task and must stay quiet once that is gone or replaced. What went over the wire is
 * read back from the `LoopbackServer`, whose answers are set before they are asked for.
 */
#include <gmock/gmock.h>

#include "foundation/network/networking_service.h"
#include "foundation/network/permissions_service.h"
#include "foundation/network/time_api_service.h"
#include "tests/engine/recorder.h"
#include "tests/foundation/loopback_server.h"
#include "tests/other_threads.h"

namespace network_test {
using namespace testing;
using namespace std::string_literals;

struct NetworkTest : EngineTest {
    // `ASSERT_TRUE` leaves only this method when the wait fails, so callers run on; that is why
    // `ask` can fall back to an empty answer.
    void waitFor(const std::function<bool()>& condition) { ASSERT_TRUE(awaitOthers(game, condition)); }
    WebAnswer ask(const WebRequest& request) {
        std::optional<WebAnswer> answer;
        askWeb(owner, request, [&](const WebAnswer& a) { answer = a; });
        waitFor([&] { return answer.has_value(); });
        return answer.value_or(WebAnswer());
    }
    LoopbackServer server;
    Scope owner;
};

TEST_F(NetworkTest, EveryQuestionGetsAnAnswer) {
    server.answers = {{"fine", "HTTP/1.1 200 OK\r\nX-Name:  Ada \r\nContent-Length: 5\r\n\r\nhello"},
                      {"moved", "HTTP/1.1 302 Found\r\nLocation: /fine\r\nX-Old: 1\r\nContent-Length: 0\r\n\r\n"},
                      {"gone", "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\nlost"}};
    // Both paths must give the same: the redirect is followed, and nothing of its own headers,
    // such as X-Old, is left. Names come in lower case, values without the spaces around them.
    for (const char* path : {"fine", "moved"}) {
        WebAnswer answer = ask({.url = server.url + path, .headers{{"X-Key", "secret"}}});
        EXPECT_EQ(answer.error, "");
        EXPECT_EQ(answer.body, "hello");
        EXPECT_EQ(answer.headers, (std::map<std::string, std::string>{{"x-name", "Ada"}, {"content-length", "5"}}));
    }
    EXPECT_THAT(server.heard(), HasSubstr("X-Key: secret"));
    WebAnswer gone = ask({.url = server.url + "gone"});
    EXPECT_EQ(gone.status, 404);
    EXPECT_EQ(gone.body, "lost");
    EXPECT_NE(gone.error, "");
    // The server has no answer for this path and keeps the connection open, so it is the limit of
    // 0.05 s that ends the wait.
    EXPECT_NE(ask({.url = server.url + "silent", .limit = 0.05}).error, "");
    EXPECT_NE(ask({.url = "http://127.0.0.1:1/"}).error, "") << "nobody is there";
    EXPECT_NE(ask({.url = "file:///etc/passwd"}).error, "");
    server.answers["round"] = "HTTP/1.1 302 Found\r\nLocation: /round\r\nContent-Length: 0\r\n\r\n";
    server.forget();
    EXPECT_NE(ask({.url = server.url + "round"}).error, "");
    EXPECT_LT(server.heard().size(), 2000u) << "it does not go round for ever";
    const std::string length = std::to_string(100 << 20);
    // Promises 100 MiB and sends only 5, so the error has to come before the body is complete.
    server.answers["endless"] = "HTTP/1.1 200 OK\r\nContent-Length: " + length + "\r\n\r\n" + std::string(5 << 20, 'x');
    EXPECT_EQ(ask({.url = server.url + "endless"}).error, "the answer is too long");
}

TEST_F(NetworkTest, NothingIsSaidInTheClearThatLeavesThisMachine) {
    LoopbackServer elsewhere("127.0.0.2");
    elsewhere.answers = {{"secret", LoopbackServer::response("hello")}};
    server.answers = {
        {"moved", "HTTP/1.1 302 Found\r\nLocation: " + elsewhere.url + "secret\r\nContent-Length: 0\r\n\r\n"}};
    // One address is asked directly, the other through a redirect from a server that may be asked,
    // so the rule has to hold for each hop.
    for (const std::string& url : {elsewhere.url + "secret", server.url + "moved"})
        EXPECT_NE(ask({.url = url, .limit = 5}).error, "") << url;
    EXPECT_EQ(elsewhere.heard(), "");
}

TEST(Web, OnlyThisMachineIsAskedInTheClear) {
    // The case of the scheme does not matter, and an empty scheme is refused just as plain http
    // is.
    for (auto [scheme, address, isAllowed] : {std::tuple{"https", "192.0.2.1", true},
                                              {"HTTPS", "192.0.2.1", true},
                                              {"http", "192.0.2.1", false},
                                              {"HTTP", "192.0.2.1", false},
                                              {"", "192.0.2.1", false},
                                              {"http", "127.0.0.1", true},
                                              {"HTTP", "::1", true}})
        EXPECT_EQ(mayAsk(scheme, address), isAllowed) << scheme << " " << address;
}

TEST_F(NetworkTest, FormsCarryFiles) {
    server.answers = {{"cards", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"}};
    bool done = false;
    // The `s` suffix keeps the zero byte in the file; a plain literal would be cut off there and
    // arrive empty.
    NetworkingService::Post(owner, server.url + "cards", {{"name", "A bug"}, {"file", "\0\1"s, "log.txt"}},
                            [&](const WebAnswer& answer) { done = answer.error.empty(); });
    waitFor([&] { return done; });
    for (std::string part : {"name=\"name\"\r\n\r\nA bug"s, "filename=\"log.txt\""s, "\0\1"s})
        EXPECT_THAT(server.heard(), HasSubstr(part));
    server.forget();
    EXPECT_EQ(ask({.url = server.url + "cards", .form = std::vector<WebRequest::Part>()}).error, "");
    EXPECT_THAT(server.heard(), StartsWith("POST"));
    EXPECT_THAT(server.heard(), HasSubstr("Content-Length: 0\r\n"));
}

TEST_F(NetworkTest, NobodyIsToldWhoIsGoneOrWasReplaced) {
    server.answers = {{"fine", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"}};
    std::string told;
    auto ask = [&](const std::string& path, const std::string& name) {
        // Path and name are copied because they are parameters of a call that has returned by the
        // time the task runs; `told` lives as long as the test and is only referred to.
        return [&, path, name](Owner& task) {
            return NetworkingService::Get(task, server.url + path, [&, name](auto&) { told += name; });
        };
    };
    {
        Scope screen;
        askWeb(screen, {.url = server.url + "fine"}, [&](auto&) { told += "gone "; });
    }
    // Its path is never answered, so this task is still waiting when the next one of the same name
    // takes its place.
    NetworkingService::runSingleTask(owner, "version", ask("silent", "first "));
    game.runFrames(3);
    NetworkingService::runSingleTask(owner, "version", ask("fine", "second "));
    // Without a name nothing is started, so this answer cannot turn up in `told`.
    EXPECT_FALSE(NetworkingService::runSingleTask(owner, "", ask("fine", "nameless ")).isRunning());
    waitFor([&] { return !told.empty(); });
    EXPECT_EQ(told, "second ");
}

TEST_F(NetworkTest, TheTimeComesFromTheServiceOrFromItsRefusal) {
    TimeApiService::baseApiUrl = server.url;
    auto answer = [](const std::string& status, const std::string& body) {
        return "HTTP/1.1 " + status +
               "\r\nDate: Tue, 15 Nov 1994 08:12:31 GMT\r\nContent-Length: " + std::to_string(body.size()) +
               "\r\n\r\n" + body;
    };
    struct Case {
        std::string status, body, time;
        bool isError;
    };
    // Each answer carries a Date header. It gives the time only when the service refuses (503),
    // and the error is told along with it; a 200 with an unusable body gives an error and no time
    // at all.
    for (
        auto& [status, body, time, isError] :
        {Case{
             "200 OK",
             R"({"year":2026,"month":12,"day":26,"hour":6,"minute":48,"seconds":29,"milliSeconds":500,"dstActive":false})",
             "2026-12-26T06:48:29.500Z", false},
         {"503 Service Unavailable", "", "1994-11-15T08:12:31.000Z", true},
         {"200 OK", "<html>", "", true},
         {"200 OK", "{}", "", true}}) {
        server.answers["Time/current/zone?timeZone=UTC"] = answer(status, body);
        std::optional<std::string> told;
        TimeApiService::getCurrentTimestamp(owner, [&](std::optional<DateTime::Time> now, const std::string& error) {
            told = now ? DateTime::toText(*now) : "";
            EXPECT_EQ(!error.empty(), isError) << error;
        });
        waitFor([&] { return told.has_value(); });
        EXPECT_EQ(told, time);
    }
}

TEST(WebAnswer, KnowsNoTimeBeyondAllCalendars) {
    // The second date is well formed, but its year is too large, so it must give nothing instead
    // of a wrong time.
    for (auto [date, isKnown] : {std::pair{"Tue, 15 Nov 1994 08:12:31 GMT", true},
                                 {"Fri, 01 Jan 922337203 00:00:00 GMT", false},
                                 {"soon", false}})
        EXPECT_EQ((WebAnswer{.headers{{"date", date}}}.date().has_value()), isKnown) << date;
}

TEST(Permissions, AreAnsweredInAnyCase) {
    int answers = 0;
    // No frame runs between the call and the check, so the callback must come before the call
    // returns, once and with a yes.
    PermissionsService::requestAndroidPermission([&](bool isGranted) { answers += isGranted; });
    EXPECT_EQ(answers, 1);
}
}  // namespace network_test
