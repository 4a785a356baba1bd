#pragma once

#include <string>

/// The game's own messages. Players never see them: only a game for developers writes them.
class DebugUtils {
public:
    static void print(const std::string& text);
    static void printWarning(const std::string& text);
};
