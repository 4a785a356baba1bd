#pragma once

#include <chrono>
#include <optional>
#include <string>

/// Moments in the real world, always in UTC. Texts hold them as "2026-12-26T06:48:29.500Z".
namespace DateTime {

using Time = std::chrono::sys_time<std::chrono::milliseconds>;

Time now();
/// None when there is no such day or no such time of day, here and below. Years go from 1 to 9999.
std::optional<Time> of(int year, int month, int day, int hour, int minute, double second);
std::string toText(Time time);
std::optional<Time> fromText(const std::string& text);
/// For names of files, and on the clock of this machine: day, month, year, time to a hundredth of a second,
/// "26122024_19453012".
std::string toStamp(Time time);

}  // namespace DateTime

/// A moment in a record. One that is not known is the beginning of 1970, and compact saves leave it out.
struct Timestamp {
    DateTime::Time time{};

    void read(const std::string& json);
    std::string written() const;
};
