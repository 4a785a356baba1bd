#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "foundation/network/networking_service.h"
#include "foundation/network/permissions_service.h"
#include "foundation/network/time_api_service.h"
#include "tests/engine/recorder.h"

namespace network_test {
using namespace testing;
using namespace std::string_literals;

/// Answers on this machine alone, by the path: what `answers` holds for it, and nothing at all for others.
class Server {
public:
    std::map<std::string, std::string> answers;

    Server() {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr{htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 8);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
        thread = std::thread([this] { serve(); });
    }
    ~Server() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
        for (int open : silent) close(open);
    }

    std::string url;
    /// All that was asked, to be read when the answers are there.
    std::string heard;

private:
    void serve() {
        for (int client; (client = accept(listener, nullptr, nullptr)) >= 0;) {
            std::string request;
            char bytes[4096];
            bool isForm = false, isWhole = false;
            for (ssize_t count; !isWhole && (count = recv(client, bytes, sizeof bytes, 0)) > 0;) {
                request.append(bytes, size_t(count));
                isForm = request.starts_with("POST");
                isWhole = request.ends_with(isForm ? "--\r\n" : "\r\n\r\n");
            }
            heard += request;
            size_t path = request.find('/') + 1;
            auto answer = answers.find(request.substr(path, request.find(' ', path) - path));
            if (answer == answers.end()) {
                silent.push_back(client);
                continue;
            }
            send(client, answer->second.data(), answer->second.size(), MSG_NOSIGNAL);
            close(client);
        }
    }

    int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::vector<int> silent;
    std::thread thread;
};

struct NetworkTest : EngineTest {
    /// Frames go by until the condition holds.
    void waitFor(const std::function<bool()>& condition) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            game.runFrames(1);
            std::this_thread::yield();
        }
        ASSERT_TRUE(condition());
    }
    WebAnswer ask(const WebRequest& request) {
        std::optional<WebAnswer> answer;
        askWeb(owner, request, [&](const WebAnswer& a) { answer = a; });
        waitFor([&] { return answer.has_value(); });
        return answer.value_or(WebAnswer());
    }
    Server server;
    Scope owner;
};

TEST_F(NetworkTest, EveryQuestionGetsAnAnswer) {
    server.answers = {{"fine", "HTTP/1.1 200 OK\r\nX-Name:  Ada \r\nContent-Length: 5\r\n\r\nhello"},
                      {"moved", "HTTP/1.1 302 Found\r\nLocation: /fine\r\nX-Old: 1\r\nContent-Length: 0\r\n\r\n"},
                      {"gone", "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\nlost"}};
    for (const char* path : {"fine", "moved"}) {
        WebAnswer answer = ask({.url = server.url + path, .headers{{"X-Key", "secret"}}});
        EXPECT_EQ(answer.error, "");
        EXPECT_EQ(answer.body, "hello");
        EXPECT_EQ(answer.headers, (std::map<std::string, std::string>{{"x-name", "Ada"}, {"content-length", "5"}}));
    }
    EXPECT_THAT(server.heard, HasSubstr("X-Key: secret"));
    WebAnswer gone = ask({.url = server.url + "gone"});
    EXPECT_EQ(gone.status, 404);
    EXPECT_EQ(gone.body, "lost");
    EXPECT_NE(gone.error, "");
    EXPECT_NE(ask({.url = server.url + "silent", .limit = 0.05}).error, "");
    EXPECT_NE(ask({.url = "http://127.0.0.1:1/"}).error, "") << "nobody is there";
    EXPECT_NE(ask({.url = "file:///etc/passwd"}).error, "");
    const std::string length = std::to_string(100 << 20);
    server.answers["endless"] = "HTTP/1.1 200 OK\r\nContent-Length: " + length + "\r\n\r\n" + std::string(5 << 20, 'x');
    EXPECT_EQ(ask({.url = server.url + "endless"}).error, "the answer is too long");
}

TEST_F(NetworkTest, FormsCarryFiles) {
    server.answers = {{"cards", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"}};
    bool done = false;
    NetworkingService::Post(owner, server.url + "cards", {{"name", "A bug"}, {"file", "\0\1"s, "log.txt"}},
                            [&](const WebAnswer& answer) { done = answer.error.empty(); });
    waitFor([&] { return done; });
    for (std::string part : {"name=\"name\"\r\n\r\nA bug"s, "filename=\"log.txt\""s, "\0\1"s})
        EXPECT_THAT(server.heard, HasSubstr(part));
}

TEST_F(NetworkTest, NobodyIsToldWhoIsGoneOrWasReplaced) {
    server.answers = {{"fine", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"}};
    std::string told;
    auto ask = [&](const std::string& path, const std::string& name) {
        return [&, path, name](Owner& task) {
            return NetworkingService::Get(task, server.url + path, [&, name](auto&) { told += name; });
        };
    };
    {
        Scope screen;
        askWeb(screen, {.url = server.url + "fine"}, [&](auto&) { told += "gone "; });
    }
    NetworkingService::runSingleTask(owner, "version", ask("silent", "first "));
    game.runFrames(3);
    NetworkingService::runSingleTask(owner, "version", ask("fine", "second "));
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

TEST(Permissions, AreAnsweredInAnyCase) {
    int answers = 0;
    PermissionsService::requestAndroidPermission([&](bool isGranted) { answers += isGranted; });
    EXPECT_EQ(answers, 1);
}
}  // namespace network_test
