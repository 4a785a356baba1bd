#pragma once

#include <exception>
#include <functional>
#include <string>

/// An exception is an error that ended a call of the game's code.
enum class LogLevel { Info, Warning, Error, Exception };

struct LogEntry {
    LogLevel level;
    std::string text;
    // Of an exception:
    /// The exception's own words. Before them, the `text` names the place: this ship, that handler.
    std::string message = {};
    /// The calls that led to it, the innermost first, one a line.
    std::string trace = {};
};

/// Where messages go at once, from any thread: at first to the terminal. Tests and tools install their own.
extern std::function<void(LogLevel, const std::string& line)> logSink;
/// From now on only errors go to the sink: for players, and for tools that print figures.
void logOnlyErrors();

void logInfo(const std::string& line);
void logWarning(const std::string& line);
void logError(const std::string& place, const std::string& message);
/// Writes the exception that is being handled.
void logCurrentException(const std::string& place);

/// For the frame loop: tells what was logged since the last time, by whatever thread. What is logged meanwhile is not
/// told to anybody, so that a listener which fails does not hear of it for ever.
void tellLog(const std::function<void(const LogEntry&)>& listener);

/// Runs game code so that an exception ends this call alone. `place` is only asked for when something went wrong.
template <class Place, class Call> void guarded(const Place& place, const Call& call) {
    try {
        call();
    } catch (...) {
        logCurrentException(place());
    }
}
