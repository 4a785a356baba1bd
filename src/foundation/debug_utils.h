#pragma once

#include <string>

/// The same as `logInfo` and `logWarning`, but silent unless the game is for its developers.
/// Nothing in the game uses it at present.
class DebugUtils {
public:
    static void print(const std::string& text);
    static void printWarning(const std::string& text);
};
