#pragma once

#include <chrono>
#include <optional>
#include <string>

/// Moments in the real world, always in UTC. Saves hold them as "2026-12-26T06:48:29.500Z".
namespace DateTime {

using Time = std::chrono::system_clock::time_point;

inline Time now() { return std::chrono::system_clock::now(); }
std::string toText(Time time);
/// None when it is no such text.
std::optional<Time> fromText(const std::string& text);

}  // namespace DateTime
