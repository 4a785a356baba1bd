/*
 * Converts moments between a count of milliseconds, the parts of a calendar date, and texts. `of`
 * decides what is a valid moment; `fromText` only takes a text apart and leaves the ranges to it.
 * Timestamp puts the same texts between quotes, and falls back to the beginning of 1970 when it
 * cannot read one.
 */
#include "engine/data/date_time.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>

namespace chrono = std::chrono;

DateTime::Time DateTime::now() { return chrono::floor<chrono::milliseconds>(chrono::system_clock::now()); }

std::optional<DateTime::Time> DateTime::of(int year, int month, int day, int hour, int minute, double second) {
    auto isIn = [](auto value, auto first, auto end) { return value >= first && value < end; };  // not for "nan"
    if (!isIn(year, 1, 10'000) || !isIn(month, 1, 13) || !isIn(day, 1, 32)) return {};
    if (!isIn(hour, 0, 24) || !isIn(minute, 0, 60) || !isIn(second, 0.0, 60.0)) return {};
    chrono::year_month_day date{chrono::year(year), chrono::month(unsigned(month)), chrono::day(unsigned(day))};
    // The ranges above let 31 April and 29 February 2023 through; this does not.
    if (!date.ok()) return {};
    // 59.9996 seconds round to 60000 milliseconds, and are held at 59999.
    return chrono::sys_days(date) + chrono::hours(hour) + chrono::minutes(minute) +
           chrono::milliseconds(std::min(std::lround(second * 1000), 59'999L));  // never into the next minute
}

std::string DateTime::toText(Time time) {
    // Rounds down, also before 1970: one millisecond before it lies on 1969-12-31, and the time of
    // day is 23:59:59.999 instead of negative.
    auto day = chrono::floor<chrono::days>(time);
    chrono::year_month_day date(day);
    chrono::hh_mm_ss clock(time - day);
    char text[64];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%03dZ", int(date.year()), unsigned(date.month()),
                  unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
                  int(clock.seconds().count()), int(clock.subseconds().count()));
    return text;
}

std::string DateTime::toStamp(Time time) {
    const std::time_t second = chrono::system_clock::to_time_t(time);
    char text[32];
    const size_t length = std::strftime(text, sizeof text, "%d%m%Y_%H%M%S", std::localtime(&second));
    // 537 milliseconds give "53": the last digit is cut off, not rounded.
    std::snprintf(text + length, sizeof text - length, "%02d", int(time.time_since_epoch().count() % 1000 / 10));
    return text;
}

std::optional<DateTime::Time> DateTime::fromText(const std::string& text) {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, end = 0;
    double second = 0;
    // `end` is set only when everything up to the "Z" has matched, and must then equal the size,
    // so nothing may follow. The pattern is lenient otherwise: "2026-1-5T6:4:9Z" is read too.
    std::sscanf(text.c_str(), "%4d-%2d-%2dT%2d:%2d:%lfZ%n", &year, &month, &day, &hour, &minute, &second, &end);
    return end > 0 && size_t(end) == text.size() ? of(year, month, day, hour, minute, second) : std::nullopt;
}

void Timestamp::read(const std::string& json) {
    bool isText = json.size() > 2 && json.front() == '"';
    time = isText ? DateTime::fromText(json.substr(1, json.size() - 2)).value_or(DateTime::Time()) : DateTime::Time();
}

std::string Timestamp::written() const { return '"' + DateTime::toText(time) + '"'; }
