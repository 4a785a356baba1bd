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

/// Shows a page in the player's browser; false when there is none.
bool openPage(const std::string& address);

}  // namespace device
