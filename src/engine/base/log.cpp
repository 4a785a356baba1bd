#include "engine/base/log.h"

#include <cstdio>

std::function<void(const std::string&)> logSink = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };

void logError(const std::string& place, const std::string& message) { logSink(place + ": " + message); }

void logCurrentException(const std::string& place) {
    try {
        throw;
    } catch (const std::exception& e) {
        logError(place, e.what());
    } catch (...) {
        logError(place, "unknown exception");
    }
}
