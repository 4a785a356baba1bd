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
        using namespace std::chrono;
        year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                            std::chrono::day(unsigned(day))};
        if (!date.ok()) throw std::runtime_error("this is no date");
        return sys_days(date) + hours(hour) + minutes(minute) + std::chrono::seconds(seconds) +
               milliseconds(milliSeconds);
    }
};

Routine TimeApiService::getCurrentTimestamp(Owner& owner, OnComplete onComplete, const std::string& timeZone) {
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
