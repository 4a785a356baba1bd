/*
 * Builds web requests with common headers and a time limit and hands them to askWeb, which gets
 * the owner and the callback. Apart from that, it keeps a table of running tasks by id.
 */
#include "foundation/network/networking_service.h"

#include "engine/base/log.h"

static WebRequest request(const std::string& url, const NetworkingService::Headers& headers) {
    WebRequest request{.url = url, .headers = headers};
    // emplace adds nothing when the caller has already given this header.
    request.headers.emplace("User-Agent", "Orvik");  // some servers talk to nobody without a name
    return request;
}

Routine NetworkingService::Get(Owner& owner, const std::string& url, OnComplete onComplete, const Headers& headers) {
    WebRequest get = request(url, headers);
    get.limit = timeoutSeconds;
    return askWeb(owner, std::move(get), std::move(onComplete));
}

Routine NetworkingService::Post(Owner& owner, const std::string& url, const std::vector<WebRequest::Part>& form,
                                OnComplete onComplete, const Headers& headers) {
    WebRequest post = request(url, headers);
    post.form = form;
    post.limit = postTimeoutSeconds;
    return askWeb(owner, std::move(post), std::move(onComplete));
}

RoutineTask NetworkingService::runSingleTask(Owner& owner, const std::string& id, RoutineTask::Steps steps) {
    // Shared by all owners for as long as the program runs, so equal ids from two owners replace
    // each other.
    static std::map<std::string, RoutineTask> tasks;
    if (id.empty()) {
        logInfo("NetworkingService runSingleTask - invalid id!");
        return {};
    }
    // For a new id this creates an empty task, and stopping that comes first all the same.
    tasks[id].stop();
    return tasks[id] = RoutineTask(owner, std::move(steps));
}
