/*
 * Runs a small HTTP responder on a thread of its own: it takes a free port, publishes it in `url`,
 * then handles one connection after another, keeping each raw request and sending back the stored
 * bytes for its path. A path without an answer leaves its connection open until the destructor, so
 * the client meets silence instead of a refusal. The mutex guards `asked` alone; `answers` is read
 * by the thread without a lock.
 */
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// Answers on this machine alone, by the path, with or without its query: what `answers` holds for it, and nothing at
/// all for others. Answers are changed while nothing is asked.
class LoopbackServer {
public:
    std::map<std::string, std::string> answers;

    /// Also 127.0.0.2 is this machine, but the game cannot know.
    explicit LoopbackServer(const std::string& host = "127.0.0.1") {
        // The port stays 0, so the system picks a free one, which `getsockname` reads back for
        // `url`.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr{inet_addr(host.c_str())}};
        socklen_t size = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 8);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://" + host + ":" + std::to_string(ntohs(address.sin_port)) + "/";
        thread = std::thread([this] { serve(); });
    }
    ~LoopbackServer() {
        // The thread sits in `accept`; the shutdown makes that fail, so `serve` ends and `join`
        // can return.
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
        for (int open : silent) close(open);
    }

    static std::string response(const std::string& body, const std::string& status = "200 OK") {
        return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    }

    std::string url;
    /// All that was asked since the last `forget`.
    std::string heard() const {
        std::lock_guard lock(mutex);
        return asked;
    }
    void forget() {
        std::lock_guard lock(mutex);
        asked.clear();
    }

private:
    void serve() {
        for (int client; (client = accept(listener, nullptr, nullptr)) >= 0;) {
            std::string request;
            char bytes[4096];
            bool isWhole = false;
            for (ssize_t count; !isWhole && (count = recv(client, bytes, sizeof bytes, 0)) > 0;) {
                request.append(bytes, size_t(count));
                const bool isForm = request.find("multipart/form-data") != request.npos;
                // A form ends with its closing boundary, two dashes and a line break; other
                // requests end with the blank line after the headers.
                isWhole = request.ends_with(isForm ? "--\r\n" : "\r\n\r\n");
            }
            {
                std::lock_guard lock(mutex);
                asked += request;
            }
            // For "GET /a?b=1 HTTP/1.1" the first lookup is "a?b=1"; the second stops at the
            // question mark too and looks for "a".
            size_t path = request.find('/') + 1;
            auto answer = answers.find(request.substr(path, request.find(' ', path) - path));
            if (answer == answers.end())
                answer = answers.find(request.substr(path, request.find_first_of(" ?", path) - path));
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
    mutable std::mutex mutex;
    std::string asked;
    std::thread thread;
};
