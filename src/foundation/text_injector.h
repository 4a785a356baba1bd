#pragma once

#include <string>

/// Finishes the texts of the game: what stands for something else in them is filled in, and what explains itself is
/// marked.
class TextInjector {
public:
    /// {$playerShipName} becomes the name of the ship that the player flies, {$key_support} the key of that (keys.h),
    /// {$OrangePrimary} and its like become colours; links are converted and styled.
    static std::string getInjectedText(const std::string& text);
    /// <link id='ice'>, as older texts have it, becomes <link=ice>.
    static std::string convertInteractiveLinks(const std::string& text);
    /// What can be tapped to have it explained is underlined, and has a colour of its own.
    static std::string styleInteractiveLinks(const std::string& text);
};
