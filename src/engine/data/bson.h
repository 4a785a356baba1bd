#pragma once

#include "engine/data/json_values.h"

/// The published binary form of JSON, for an object. JSON has no date-times and writes them as texts; here a text that
/// is one becomes a date-time, and a date-time is read as that same text.
std::string writeBson(const Json& object);
/// Throws when the bytes are anything else, or objects stand in each other deeper than `deepestJson`.
Json readBson(const std::string& bytes);
