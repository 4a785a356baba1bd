#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// What the game loads lies in one folder, "resources", beside the program or above it. Everything in it is named by
/// its path from there, "Levels/Missions/e0m0/e0m0.json". Paths also come from missions, saves and dialogues, so one
/// that leads out of the folder counts as missing.
namespace resources {

const std::filesystem::path& folder();
/// Where a file lies; empty when there is none.
std::filesystem::path find(const std::string& path);
/// The content of a file, as it is; none when it is missing.
std::optional<std::string> read(const std::string& path);
/// The content of a file that must be there: throws and names the file when it is missing.
std::string require(const std::string& path);
/// All files with this ending below a folder, as paths, in alphabetical order.
std::vector<std::string> list(const std::string& path, const std::string& ending);
/// The names of the files with this ending that lie directly in a folder, without it, in alphabetical order. Throws and
/// names the folder when there is none: whoever picks from it would have nothing.
std::vector<std::string> names(const std::string& path, const std::string& ending);
bool hasFolder(const std::string& path);
/// The folders with the templates of the game.
std::vector<std::string> templateFolders();

}  // namespace resources
