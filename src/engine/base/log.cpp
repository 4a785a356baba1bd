#include "engine/base/log.h"

#include <cstdio>

std::function<void(LogLevel, const std::string&)> logSink = [](LogLevel level, const std::string& line) {
    std::fprintf(level == LogLevel::Info ? stdout : stderr, "%s\n", line.c_str());
};

void logInfo(const std::string& line) { logSink(LogLevel::Info, line); }
void logWarning(const std::string& line) { logSink(LogLevel::Warning, line); }
void logError(const std::string& place, const std::string& message) {
    logSink(LogLevel::Error, place + ": " + message);
}

void logCurrentException(const std::string& place) {
    try {
        throw;
    } catch (const std::exception& e) {
        logError(place, e.what());
    } catch (...) {
        logError(place, "unknown exception");
    }
}
