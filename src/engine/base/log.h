#pragma once

#include <exception>
#include <functional>
#include <string>

/// Where messages go; tests and tools may install their own.
extern std::function<void(const std::string&)> logSink;
void logError(const std::string& place, const std::string& message);
/// Writes the exception that is being handled.
void logCurrentException(const std::string& place);

/// Runs game code so that an exception ends this call alone. `place` is only asked for when something went wrong.
template <class Place, class Call> void guarded(const Place& place, const Call& call) {
    try {
        call();
    } catch (...) {
        logCurrentException(place());
    }
}
