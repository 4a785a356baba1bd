#pragma once

#include <filesystem>

/// The whole life of one player, lived by the bot: from the first start with an empty folder over the prologue, every
/// mission of the story, the hangar and the skirmishes to the last boss. It goes through the screens that a player goes
/// through, and starts the game anew for each stage, in a process of its own.
namespace Career {

/// Prints a line for each stage. False when one of them hung, crashed or logged an error, could not be won however
/// often it was tried, or when a start did not find all that the one before had left. The folder is made where it is
/// missing, and emptied of an earlier career.
bool live(const std::filesystem::path& saves);

}  // namespace Career
