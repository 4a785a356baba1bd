#pragma once

#include "engine/data/date_time.h"
#include "foundation/network/networking_service.h"

/// Asks a public time service, because a player's clock may be wrong and fuel comes back with time.
class TimeApiService {
public:
    static inline std::string baseApiUrl = "https://timeapi.io/api/";

    /// After an error there may still be a time: that of the server which refused.
    using OnComplete = std::function<void(std::optional<DateTime::Time> now, const std::string& error)>;
    /// What time it is in a zone of the IANA time-zone database, "UTC".
    static Routine getCurrentTimestamp(Owner& owner, OnComplete onComplete, const std::string& timeZone = "UTC");
};
