#pragma once

#include "engine/network/web.h"
#include "foundation/timing/routine_task.h"

/// The game's questions to the web: the time, the newest version, reports. Whoever asks gets an answer in any case;
/// without one its `error` says why.
class NetworkingService {
public:
    using Headers = std::map<std::string, std::string>;
    using OnComplete = std::function<void(const WebAnswer& answer)>;
    /// A question is small; what is posted may be a picture.
    static constexpr double timeoutSeconds = 30, postTimeoutSeconds = 120;

    static Routine Get(Owner& owner, const std::string& url, OnComplete onComplete, const Headers& headers = {});
    static Routine Post(Owner& owner, const std::string& url, const std::vector<WebRequest::Part>& form,
                        OnComplete onComplete, const Headers& headers = {});

    /// One task for each purpose: it takes the place of the one before with the same id, which never completes.
    static RoutineTask runSingleTask(Owner& owner, const std::string& id, RoutineTask::Steps steps);
};
