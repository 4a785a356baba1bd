/*
 * Finds the folder of resources and answers questions about the files in it. The first use of
 * folder() searches for it, and the other functions build their paths on that result. Content goes
 * through one chain: require calls read, read calls find, and an empty path from find becomes an
 * empty optional and at last an exception.
 */
#include "engine/files/resources.h"

#include <SDL_filesystem.h>
#include <SDL_stdinc.h>

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace fs = std::filesystem;

static fs::path findFolder() {
    char* base = SDL_GetBasePath();
    fs::path start = base ? fs::path(base) : fs::current_path();
    SDL_free(base);
    // SDL's path ends with a separator, so the first step up only removes that. The loop ends at
    // the root, which has no relative part and is not searched itself.
    for (fs::path above = start; above.has_relative_path(); above = above.parent_path())
        if (fs::is_directory(above / "resources")) return above / "resources";
    throw std::runtime_error("there is no folder 'resources' at or above " + start.string());
}

const fs::path& resources::folder() {
    // Searched once. If the search throws, nothing is kept and the next call searches again.
    static const fs::path found = findFolder();
    return found;
}

fs::path resources::find(const std::string& path) {
    fs::path inside = fs::path(path).lexically_normal();
    // Normalizing comes first, so that ".." shows at the front if it leads out: "Maps/../../a"
    // becomes "../a" and is refused, while "Maps/../a" becomes "a" and may stay.
    bool leadsOut = inside.is_absolute() || (!inside.empty() && *inside.begin() == "..");
    return !leadsOut && fs::is_regular_file(folder() / inside) ? folder() / inside : fs::path();
}

std::optional<std::string> resources::read(const std::string& path) {
    fs::path file = find(path);
    if (file.empty()) return {};
    std::string content(fs::file_size(file), '\0');
    // Binary, so that Windows does not change line ends and the bytes read match the size of the
    // file.
    std::ifstream(file, std::ios::binary).read(content.data(), std::streamsize(content.size()));
    return content;
}

std::string resources::require(const std::string& path) {
    if (auto content = read(path)) return *std::move(content);
    throw std::runtime_error("there is no " + path + " among the resources");
}

std::vector<std::string> resources::list(const std::string& path, const std::string& ending) {
    std::vector<std::string> found;
    // A missing folder is an empty list here, unlike in names().
    if (!fs::is_directory(folder() / path)) return found;
    for (auto& entry : fs::recursive_directory_iterator(folder() / path))
        if (entry.is_regular_file() && entry.path().filename().string().ends_with(ending))
            found.push_back(entry.path().lexically_relative(folder()).generic_string());
    // The file system gives entries in no certain order; sorting makes the list the same on every
    // machine.
    std::ranges::sort(found);
    return found;
}

bool resources::hasFolder(const std::string& path) { return fs::is_directory(folder() / path); }

std::vector<std::string> resources::names(const std::string& path, const std::string& ending) {
    if (!hasFolder(path)) throw std::runtime_error("there is no folder " + path + " among the resources");
    std::vector<std::string> found;
    for (auto& entry : fs::directory_iterator(folder() / path)) {
        std::string name = entry.path().filename().string();
        // Folders inside are not entered. With the ending ".json", "e0m0.json" is listed as
        // "e0m0".
        if (entry.is_regular_file() && name.ends_with(ending))
            found.push_back(name.substr(0, name.size() - ending.size()));
    }
    std::ranges::sort(found);
    return found;
}

std::vector<std::string> resources::templateFolders() {
    std::vector<std::string> folders;
    for (const char* name : {"Components", "Prefabs", "Scenes", "Maps"})
        if (fs::is_directory(folder() / name)) folders.push_back(folder() / name);
    return folders;
}
