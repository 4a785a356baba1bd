#pragma once

#include <exception>
#include <functional>
#include <string>

enum class LogLevel { Info, Warning, Error };

/// Where messages go: at first to the terminal. Tests, reports and the console install their own. May be called from
/// any thread.
extern std::function<void(LogLevel, const std::string& line)> logSink;

void logInfo(const std::string& line);
void logWarning(const std::string& line);
void logError(const std::string& place, const std::string& message);
/// Writes the exception that is being handled, as an error.
void logCurrentException(const std::string& place);

/// Runs game code so that an exception ends this call alone. `place` is only asked for when something went wrong.
template <class Place, class Call> void guarded(const Place& place, const Call& call) {
    try {
        call();
    } catch (...) {
        logCurrentException(place());
    }
}
