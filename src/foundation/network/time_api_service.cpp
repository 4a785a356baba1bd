/*
 * Asks a time service for the present time in a zone and turns its JSON into a DateTime. Whatever
 * goes wrong on the way, from the request to an impossible date, reaches the callback as an error
 * text.
 */
#include "foundation/network/time_api_service.h"

#include "engine/data/json.h"

struct TimeDto {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, seconds = 0, milliSeconds = 0;
    void fields(Fields& f) {
        f("year", year);
        f("month", month);
        f("day", day);
        f("hour", hour);
        f("minute", minute);
        f("seconds", seconds);
        f("milliSeconds", milliSeconds);
    }
    DateTime::Time dateTime() const {
        // Milliseconds become a fraction: 12 seconds and 500 milliseconds are 12.5.
        auto time = DateTime::of(year, month, day, hour, minute, seconds + milliSeconds / 1000.0);
        // The exception is caught in getCurrentTimestamp, together with those from reading the
        // JSON.
        return time ? *time : throw std::runtime_error("this is no date");
    }
};

Routine TimeApiService::getCurrentTimestamp(Owner& owner, OnComplete onComplete, const std::string& timeZone) {
    // The callback is copied into the lambda, since the answer comes after this function has
    // returned.
    auto read = [onComplete](const WebAnswer& answer) {
        if (!answer.error.empty()) return onComplete(answer.date(), answer.error);
        std::optional<DateTime::Time> now;
        std::string error;
        try {
            now = fromJson<TimeDto>(answer.body, "time service", JsonSource::Game).dateTime();
        } catch (const std::exception& e) {
            error = e.what();
        }
        onComplete(now, error);
    };
    return NetworkingService::Get(owner, baseApiUrl + "Time/current/zone?timeZone=" + timeZone, read);
}
