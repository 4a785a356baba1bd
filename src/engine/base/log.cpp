/*
 * Passes each entry to the sink on the thread that logs it, then queues it under a mutex until the
 * frame loop collects the queue with tellLog. The sink is called outside the lock, so calls from
 * several threads may overlap.
 */
#include "engine/base/log.h"

#include <cstdio>
#include <deque>
#include <mutex>
#include <utility>

#include "engine/base/trace.h"

std::function<void(LogLevel, const std::string&)> logSink = [](LogLevel level, const std::string& line) {
    std::FILE* const out = level == LogLevel::Info ? stdout : stderr;
    std::fprintf(out, "%s\n", line.c_str());
    std::fflush(out);  // also in a file nothing is missing after a crash
};

void logOnlyErrors() {
    // Wraps the sink of this moment; one installed later replaces the filter as well. The queue
    // still receives entries of lower levels.
    logSink = [usual = logSink](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Error) usual(level, line);
    };
}

/// A program without a frame loop tells nobody; of what it logs, the last entries wait.
static constexpr size_t mostUntold = 1000;
static std::mutex untoldMutex;
static std::deque<LogEntry> untold;
static thread_local bool isTelling = false;

static void write(LogEntry entry) {
    logSink(entry.level, entry.text);
    if (isTelling) return;
    std::lock_guard lock(untoldMutex);
    untold.push_back(std::move(entry));
    if (untold.size() > mostUntold) untold.pop_front();
}

void logInfo(const std::string& line) { write({LogLevel::Info, line}); }
void logWarning(const std::string& line) { write({LogLevel::Warning, line}); }
void logError(const std::string& place, const std::string& message) {
    write({LogLevel::Error, place + ": " + message});
}

void logCurrentException(const std::string& place) {
    std::string message = "unknown exception";
    try {
        // A rethrow bypasses __cxa_throw, so the calls recorded at the first throw are still there
        // for takeTrace.
        throw;
    } catch (const std::exception& e) {
        message = e.what();
    } catch (...) {}
    write({LogLevel::Exception, place + ": " + message, message, takeTrace()});
}

void tellLog(const std::function<void(const LogEntry&)>& listener) {
    std::deque<LogEntry> entries;
    {
        // Only the swap is locked, so other threads can log while listeners run.
        std::lock_guard lock(untoldMutex);
        entries.swap(untold);
    }
    isTelling = true;
    for (const LogEntry& entry : entries) listener(entry);
    isTelling = false;
}
