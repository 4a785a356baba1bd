#pragma once

#include <string>

/// The game's own messages. Players never see them: outside of development builds nothing is written.
class DebugUtils {
public:
    static void print(const std::string& text);
    static void printWarning(const std::string& text);
};
