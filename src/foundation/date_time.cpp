/*
 * Writes moments as UTC text to the millisecond and reads them back.
 */
#include "foundation/date_time.h"

#include <cstdio>

namespace chrono = std::chrono;

std::string DateTime::toText(Time time) {
    // Rounds down even before 1970, so that the time of day is not negative.
    auto day = chrono::floor<chrono::days>(time);
    chrono::year_month_day date(day);
    chrono::hh_mm_ss clock(chrono::floor<chrono::milliseconds>(time - day));
    char text[64];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%03dZ", int(date.year()), unsigned(date.month()),
                  unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
                  int(clock.seconds().count()), int(clock.subseconds().count()));
    return text;
}

std::optional<DateTime::Time> DateTime::fromText(const std::string& text) {
    int y = 0, hour = 0, minute = 0;
    unsigned m = 0, d = 0;
    double second = 0;
    if (std::sscanf(text.c_str(), "%4d-%2u-%2uT%2d:%2d:%lfZ", &y, &m, &d, &hour, &minute, &second) != 6) return {};
    chrono::year_month_day date{chrono::year(y), chrono::month(m), chrono::day(d)};
    // Refuses days that no calendar has, such as 30 February.
    if (!date.ok()) return {};
    // Rounded, because a double can lie just below the millisecond that was written, and cutting
    // it off would lose one.
    auto sinceMidnight = chrono::hours(hour) + chrono::minutes(minute) +
                         chrono::round<chrono::milliseconds>(chrono::duration<double>(second));
    return chrono::sys_days(date) + sinceMidnight;
}
