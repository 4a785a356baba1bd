#pragma once

#include <nlohmann/json.hpp>

#include "engine/data/json.h"

/// The inside of json.h, for the few files that handle JSON themselves. Never loop over the `items()` of a temporary.
using Json = nlohmann::ordered_json;

/// Wrong data: where, and what about it.
struct DataError : std::runtime_error {
    std::string place, problem;
    DataError(const std::string& place, const std::string& problem)
        : runtime_error(place.empty() ? problem : place + ": " + problem), place(place), problem(problem) {}
};

/// How deep lists and objects may stand in each other in what the game reads from the disk or from a server. Whatever
/// follows them down would run out of stack.
inline constexpr int deepestJson = 64;
/// How many fields an object may have in what the game reads. Each new one is compared with all before it.
inline constexpr int largestObject = 1000;
/// How many entries of a list the game reads. No game comes to more.
inline constexpr size_t longestList = 10'000;

/// Files may hold // comments, because people write them.
inline Json parseJson(const std::string& text) { return Json::parse(text, nullptr, true, true); }

void readValue(const ValueType& type, void* value, const Json& json);
void readFields(const Fields& fields, void* object, const Json& json, const HandlePaths* paths);
Json writeFields(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths);
