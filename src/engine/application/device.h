#pragma once

#include <string>

/// The machine that the game runs on.
namespace device {

struct Facts {
    /// "Desktop" or "Handheld".
    std::string kind, model, system, processor;
    int megabytes = 0;
};
const Facts& facts();

/// Asks the player for a right that the system guards; true at once where there is nothing to ask.
bool requestPermission(const std::string& name);

/// Tells the player something by the system's own means, for when the game itself can show nothing: in a message box,
/// if there is a screen, and in the terminal.
void showMessage(const std::string& title, const std::string& text);

/// Shows a page in the player's browser; false when there is none.
bool openPage(const std::string& address);

}  // namespace device
