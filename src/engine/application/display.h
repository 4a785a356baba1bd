#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/holds.h"
#include "engine/drawing/pixels.h"

/// The player's screen as the game wants it. Settings change it, and the application's window follows with the next
/// picture. Without a window it is only remembered.
struct Display {
    struct Mode {
        int width = 1280, height = 720;
        /// Pictures a second.
        int rate = 60;
        bool operator==(const Mode&) const = default;
    };
    /// What the screen can show, the largest first. Without a screen there is nothing.
    std::vector<Mode> modes;
    /// What the screen shows now.
    Mode current;

    /// Covers the screen, or stands on it as a window.
    bool fullScreen = false;
    /// What the player chose for the screen, or for the size of the window. Otherwise both stay as they are.
    std::optional<Mode> chosen;
    /// The most pictures a second that are drawn; 0 leaves it to the screen.
    int mostPictures = 0;
    /// While anybody holds this and the player watches, the screen does not go dark by itself.
    Holds awake;

    /// What draws, for reports: the name of the graphics card.
    std::string graphicsDevice;
    /// By which version of OpenGL it draws, for reports.
    std::string graphicsInterface;
    /// The last picture, to be asked at the end of a frame. Null without a window.
    std::function<Pixels()> picture;
};
